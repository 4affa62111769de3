/*
 * Draws a single motionless particle and measures how much of the screen it covers. The clock is
 * frozen and the tests call the camera directly instead of running frames, so the particle stays
 * as SetUp left it while its custom data or its clipping changes.
 */
#include "runtime/core/Clock.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

/// One white particle that fills the screen.
class GlParticlesTest : public GlFixture {
protected:
    void SetUp() override {
        Time::Freeze();
        camera = Node::Create("Camera")->Add<Camera>();
        camera->Transform().SetLocalPosition({0, 0, -5});
        camera->orthographic = true;
        camera->orthographicSize = 0.5f;
        camera->background = kBlack;
        system = &ParticleSystem::AddTo(*Node::Create("Effect"));
        ParticleSettings& settings = system->EditSettings();
        // Without speed, shape or a steady rate, the burst at time 0 leaves one particle resting
        // at the origin. The camera shows a height of 1, which the particle fills once
        // maxParticleSize allows it the whole view.
        settings.main.startSpeed = settings.emission.rateOverTime = 0;
        settings.emission.bursts = {{0, 1, 1}};
        settings.shape.enabled = false;
        material = Make<Material>(Shader::Find("lightqz/particle/particle_add_color"));
        system->GetRenderer()->SetSharedMaterial(material);
        system->GetRenderer()->maxParticleSize = 1;
        for (int i = 0; i < 2; ++i) {
            Time::Advance(0.02);
            FrameLoop::Frame();
        }
    }
    void TearDown() override {
        GlFixture::TearDown();
        Time::Thaw();
    }
    /// The fraction of the pixels whose red is above the limit.
    static float Covered(uint8_t limit = 127) {
        const Image image = GraphicsDevice::Current().Read(nullptr, 0, 0, kSize, kSize);
        int count = 0;
        for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
            count += image.pixels[i] > limit ? 1 : 0;
        }
        return float(count) / (kSize * kSize);
    }

    Camera* camera = nullptr;
    ParticleSystem* system = nullptr;
    Material* material = nullptr;
};

TEST_F(GlParticlesTest, TheCustomValueDissolvesOnlyParticlesThatStreamIt) {
    const auto render = [this](bool streams, float amount) {
        system->GetRenderer()->streamsCustomData = streams;
        system->CustomData()[0].x = amount;
        camera->Render();
    };
    render(true, 0);
    EXPECT_EQ(Covered(250), 1);
    render(true, 0.5f);
    // Both limits must give about half. A particle that merely faded would have no pixel above 250
    // and nearly all above 5, so this tells dissolving from fading.
    EXPECT_NEAR(Covered(250), 0.5f, 0.3f);
    EXPECT_NEAR(Covered(5), 0.5f, 0.3f);
    render(true, 1);
    EXPECT_EQ(Covered(0), 0);

    // Another mesh with the same material may use the z of its uvs for anything.
    Mesh* square = Square();
    square->SetUvs(0, std::vector<Vec4>(4, {0, 0, 1, 0}), 4);
    Draw(material, square);
    EXPECT_EQ(Covered(250), 1);

    render(false, 1);
    EXPECT_EQ(Covered(250), 1);
}

TEST_F(GlParticlesTest, APanelClipsParticlesInWorldSpace) {
    system->Transform().SetLocalPosition({10, 0, 0});
    camera->Transform().SetLocalPosition({10, 0, -5});
    material->Values().SetVector(Shader::Id("_ClipRange0"), {10, 0.25f, 11, -1});
    camera->Render();
    // The view spans x from 9.5 to 10.5 and y from -0.5 to 0.5. The range keeps x above 10 and y
    // below 0.25, which is half times three quarters. Taken in the particle's own space, it would
    // hide everything.
    EXPECT_EQ(Covered(), 0.5f * 0.75f);
    EXPECT_EQ(Seen(kSize - 1, 0).r, 1);
}

}  // namespace
}  // namespace runtime
