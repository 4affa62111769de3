// Whole frames with ten ribbon trails or ten lightning bolts, against hand-written loops that compute the same arrays.

#include <array>

#include "bench/Ratio.h"
#include "kernel/config/GlobalConfig.h"
#include "render/effects/trails/LightingBoltBehaviour.h"
#include "render/effects/trails/TrailBehaviour.h"
#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kEffects = 10, kSteps = 100, kPairs = 41, kLines = 10;

/// Tells the compiler that the memory is read.
void MarkAsRead(const void* memory) {
    asm volatile("" : : "r"(memory) : "memory");
}

/// Returns enabled effects with a material, after `setUp` has changed their settings.
template <class T, class SetUp>
std::vector<T*> MakeEffects(SetUp setUp) {
    std::vector<T*> effects;
    for (int i = 0; i < kEffects; ++i) {
        Node* node = Node::Create();
        node->SetActive(false);
        T* effect = effects.emplace_back(node->Add<T>());
        effect->material = Make<Material>(Shader::Find("lightqz/other/trail_add"));
        setUp(*effect);
        node->SetActive(true);
    }
    return effects;
}

/// Advances the time far enough for every effect to do a full update, and returns a point on a zigzag path.
Vec3 NextStep() {
    static int step = 0;
    Time::Advance(0.05);
    GlobalConfig::_UpdateTime();
    ++step;
    return {0.5f * static_cast<float>(std::abs(step % 200 - 100)), 0.1f * static_cast<float>(step % 3), 0};
}

/// Width and colour come from data, so this loop has to evaluate the curve and the gradient too.
struct PlainTrail {
    PlainTrail() { gradient.SetColorKeys({{0, kWhite}, {1, kBlack}}); }
    void Update(Vec3 point) {
        std::shift_left(points.begin(), points.end(), 1);
        std::shift_left(across.begin(), across.end(), 1);
        across.back() = Normalize(Cross({0, 0, 1}, point - points.back()));
        points.back() = point;
        for (int i = 0; i < kPairs; ++i) {
            const float life = 1 - static_cast<float>(i) / kPairs;
            const float halfWidth = 0.5f * width.At(life);
            normals[2 * i] = normals[2 * i + 1] = points[i];
            tangents[2 * i] = tangents[2 * i + 1] = {across[i].x, across[i].y, across[i].z, halfWidth};
            colors[2 * i] = colors[2 * i + 1] = gradient.At(life);
        }
        MarkAsRead(this);
    }
    AnimationCurve width = AnimationCurve::EaseInOut(0, 1, 1, 0);
    Gradient gradient;
    std::array<Vec3, kPairs> points, across;
    std::array<Vec3, 2 * kPairs> normals;
    std::array<Vec4, 2 * kPairs> tangents;
    std::array<Color, 2 * kPairs> colors;
};

struct PlainBolt {
    float Next() {
        seed = seed * 6364136223846793005 + 1;
        return static_cast<float>(seed >> 40) / (1 << 24);
    }
    void Update(Vec3 direction) {
        for (int i = 0; i < kLines; ++i) {
            rotations[i] = Trs({}, AngleAxis(360 * Next(), direction), {1, 1, 1});
            infos[i] = {20, 1, Next(), Next()};
            vertical[i] = {1, -1, 2, 1 + 9 * Next()};
            sideways[i].x = 2 * Next() - 1;
        }
        MarkAsRead(this);
    }
    uint64_t seed = 1;
    std::array<Mat4, kLines> rotations;
    std::array<Vec4, kLines> infos, vertical, sideways;
};

/// Times `kSteps` frames of the effects, which `move` moves, and as many updates of their hand-written twins.
template <class Plain, class T, class Move>
bool Compare(const char* what, const std::vector<T*>& effects, Move move) {
    std::vector<Plain> plains(kEffects);
    const auto frames = [&] {
        for (int i = 0; i < kSteps; ++i) {
            const Vec3 point = NextStep();
            for (T* effect : effects) {
                move(*effect, point);
            }
            FrameLoop::Frame();
        }
    };
    const bool within = WithinRatio(what, 3, frames, [&] {
        for (int i = 0; i < kSteps; ++i) {
            const Vec3 point = NextStep();
            for (Plain& plain : plains) {
                plain.Update(point);
            }
        }
    });
    FrameLoop::Reset();
    return within;
}

bool CompareTrails() {
    const auto trails = MakeEffects<TrailBehaviour>([](TrailBehaviour& trail) {
        trail.segementNum = kPairs - 1;
        trail.Time = 10;
        trail.AutoResetDistance = 100;  // The path goes on while the hand-written loop runs.
        trail.width = PlainTrail().width;
        trail.colors = PlainTrail().gradient;
    });
    return Compare<PlainTrail>("100 frames of 10 trails of 40 segments", trails,
                               [](TrailBehaviour& trail, Vec3 point) { trail.Transform().SetPosition(point); });
}

bool CompareBolts() {
    const auto bolts = MakeEffects<LightingBoltBehaviour>([](LightingBoltBehaviour& bolt) {
        bolt.segementNum.assign(kLines, 20);
        bolt.uvSpeed = bolt.height = bolt.randomY = bolt.randomXZ = std::vector(kLines, 1.0f);
        bolt.randomWidth = bolt.randomCenterPos = std::vector(kLines, Vec2{0, 1});
        bolt.randomRotate.assign(kLines, {0, 360});
    });
    return Compare<PlainBolt>("100 frames of 10 bolts of 10 lines", bolts,
                              [](LightingBoltBehaviour& bolt, Vec3 point) { bolt.destPos = point; });
}

}  // namespace

int main() {
    Time::Freeze(1);
    const bool trails = CompareTrails();
    return CompareBolts() && trails ? 0 : 1;
}
