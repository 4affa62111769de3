// A frame with 50,000 live particles that have colour and size over their life, without the work of the device. The
// floor is a loop written for this one effect: it reuses dead particles in place, blends two colours and two sizes, and
// writes only the positions and colours of the quads.

#include "bench/Ratio.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/particles/ParticleSystem.h"

using namespace runtime;

namespace {

constexpr int kParticles = 50000;
constexpr float kFrameTime = 1.0f / 60;
constexpr Color kFirstColor{1, 1, 0, 1}, kLastColor{1, 0, 0, 0};

// The constructor takes the upper bound. The mode and the lower bound are set afterwards to turn
// the single constant into a range.
MinMaxCurve Between(float least, float most) {
    MinMaxCurve curve(most);
    curve.mode = MinMaxCurve::Mode::TwoConstants;
    curve.constantMin = least;
    return curve;
}

ParticleSystem& NewFountain() {
    ParticleSystem& system = ParticleSystem::AddTo(*Node::Create("Fountain"));
    system.GetRenderer()->SetSharedMaterial(Make<Material>(Shader::Find("lightqz/particle/particle_add_color")));
    ParticleSettings& settings = system.EditSettings();
    settings.main.maxParticles = 2 * kParticles;  // The count varies from frame to frame, as it does in real effects.
    settings.main.startLifetime = Between(1, 3);
    settings.main.gravityModifier = 1;
    // 25,000 new particles a second with a mean lifetime of 2 seconds keep about 50,000 alive,
    // which is the number the hand-written loop holds.
    settings.emission.rateOverTime = kParticles / 2;
    settings.colorOverLifetime.enabled = true;
    MinMaxGradient& color = settings.colorOverLifetime.color;
    color.mode = MinMaxGradient::Mode::Gradient;
    color.gradientMax.SetColorKeys({{0, kFirstColor}, {1, kLastColor}});
    // The alpha keys repeat the alpha of kFirstColor and kLastColor, 1 and 0, so both sides fade
    // between the same ends.
    color.gradientMax.SetAlphaKeys({{0, 1}, {1, 0}});
    settings.sizeOverLifetime.enabled = true;
    settings.sizeOverLifetime.values.all.mode = MinMaxCurve::Mode::Curve;
    settings.sizeOverLifetime.values.all.curveMax = AnimationCurve::EaseInOut(0, 1, 1, 0.2f);
    return system;
}

// The floor keeps a fixed number of drops and writes into buffers that are allocated once, so a
// frame allocates nothing.
class HandWrittenFountain {
public:
    HandWrittenFountain() {
        for (Drop& drop : drops_) {
            drop = NewDrop();
            // Each drop starts at a random point of its life. With all ages at 0, none would be
            // replaced in the first 60 frames, because a lifetime is at least one second.
            drop.age = drop.lifetime * Random::Next();
        }
    }

    void Frame(Vec3 right, Vec3 up) {
        Vec3* positions = positions_.data();
        Color* colors = colors_.data();
        for (Drop& drop : drops_) {
            drop.age += kFrameTime;
            // A dead drop is replaced in its own slot, so the count never changes. The new one has
            // age 0 and a lifetime of at least 1, which keeps the division below valid, and it
            // already moves in this frame.
            if (drop.age >= drop.lifetime) {
                drop = NewDrop();
            }
            drop.velocity.y -= 9.81f * kFrameTime;
            drop.position += drop.velocity * kFrameTime;
            const float life = drop.age / drop.lifetime;
            // Half the edge of the quad: 0.5 for a new drop and 0.1 at the end of its life, so the
            // edge shrinks from 1 to 0.2 like the size curve in NewFountain.
            const float half = 0.5f - 0.4f * life;
            // The two half diagonals of a quad that faces the camera. Subtracting and adding them
            // in turn gives the corners in order around the quad: lower left, upper left, upper
            // right, lower right.
            const Vec3 center = drop.position, rising = (right + up) * half, falling = (right - up) * half;
            *positions++ = center - rising;
            *positions++ = center - falling;
            *positions++ = center + rising;
            *positions++ = center + falling;
            // fill_n returns the position after the last colour written, so the pointer moves on
            // by four, in step with the positions.
            colors = std::fill_n(colors, 4, kFirstColor + (kLastColor - kFirstColor) * life);
        }
        // This emits no instruction, but the compiler must assume that the buffers are read here
        // and so cannot drop the writes.
        asm volatile("" : : "r"(positions), "r"(colors) : "memory");
    }

private:
    struct Drop {
        Vec3 position, velocity;
        float age = 0, lifetime = 0;
    };

    static Drop NewDrop() {
        return {{}, {Random::Range(-2.0f, 2.0f), Random::Range(-2.0f, 2.0f), 5}, 0, Random::Range(1.0f, 3.0f)};
    }

    std::vector<Drop> drops_ = std::vector<Drop>(kParticles);
    // Four corners for each drop. Frame writes exactly this many without checking a bound.
    std::vector<Vec3> positions_ = std::vector<Vec3>(kParticles * 4);
    std::vector<Color> colors_ = std::vector<Color>(kParticles * 4);
};

}  // namespace

int main() {
    // With the clock frozen, only Advance moves the time, so each frame is one sixtieth of a
    // second however long it takes to compute.
    Time::Freeze();
    Camera* camera = Node::Create("Camera")->Add<Camera>();
    camera->Transform().SetLocalPosition({10, 5, -30});
    camera->Transform().LookAt({});
    const ParticleSystem& system = NewFountain();
    // A device asks for the valid triangles when it uploads a mesh.
    struct CheckingDevice final : GraphicsDevice {
        std::string Name() const override { return "checking"; }
        Vec2 ScreenSize() const override { return {1280, 720}; }
        void Begin(const View&) override {}
        void Clear(bool, bool, Color) override {}
        // Asking for the triangles puts that work into the measured frame, and a mesh without any
        // is not counted as a draw call.
        void Draw(const DrawCall& call) override { stats_.drawCalls += call.mesh->TrianglesToDraw().empty() ? 0 : 1; }
        Image Read(RenderTexture*, int32_t, int32_t, int32_t, int32_t) override { return {}; }
    };
    GraphicsDevice::Install(std::make_unique<CheckingDevice>());
    const auto frame = [] {
        Time::Advance(kFrameTime);
        FrameLoop::Frame();
    };
    // 200 frames are 3.3 seconds, longer than the longest lifetime of 3, so particles die as fast
    // as they are born when the measuring starts.
    for (int i = 0; i < 200; ++i) {
        frame();
    }
    std::printf("%d live particles in %d draw call\n", system.ParticleCount(),
                GraphicsDevice::Current().LastFrame().drawCalls);

    HandWrittenFountain byHand;
    // The camera's axes are fetched in each turn, as the quads of the floor are built from them.
    const bool within = WithinRatio("50,000 particles with colour and size over life", 3, frame,
                                    [&] { byHand.Frame(camera->Transform().Right(), camera->Transform().Up()); });
    return within ? 0 : 1;
}
