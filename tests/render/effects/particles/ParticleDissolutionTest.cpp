/*
 * Checks the dissolution amount that ParticleDissolutionBehaviour writes into the custom data of a
 * particle system, one value per particle. Each system is cloned from a template whose mode is set
 * by field name, then frames are run so that particles exist, and the custom data is compared with
 * the life and alpha of the particles. Missing parts are expected to be logged once and not in
 * each frame.
 */
#include "render/effects/particles/ParticleDissolutionBehaviour.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class ParticleDissolutionTest : public SceneFixture {
protected:
    /// A clone of a system whose particles live for a second with an alpha of 0.6. The mode is set as templates set it.
    static ParticleSystem& Spawn(int32_t mode, int32_t maxParticles = 100) {
        Node* original = Node::CreateTemplate();
        ParticleSystem& system = ParticleSystem::AddTo(*original);
        system.GetRenderer()->SetSharedMaterial(Make<Material>());
        MainModule& main = system.EditSettings().main;
        main.startLifetime = 1;
        main.startColor.colorMax.a = 0.6f;
        main.maxParticles = maxParticles;
        const Type& type = *Types::Find("LightQz.RenderSystem.SpeEffect.ParticleDissolutionBehaviour");
        // The cast to void yields the address of the complete object, from which the field is
        // found whatever base class pointer Add returns.
        type.FindField("mConrtolMode")->Set(dynamic_cast<void*>(original->Add(type)), mode);
        return *Clone(original)->Get<ParticleSystem>();
    }
};

TEST_F(ParticleDissolutionTest, TheAmountFollowsLifeAlphaOrBoth) {
    for (const int32_t mode : {0, 1, 2}) {
        ParticleSystem& system = Spawn(mode);
        Frames(40);
        EXPECT_TRUE(system.GetRenderer()->streamsCustomData);
        std::vector<Particle> particles(system.ParticleCount());
        ASSERT_GT(system.GetParticles(particles), 5);
        for (std::size_t i = 0; i < particles.size(); ++i) {
            // The lifetime is 1 s, so the remaining seconds are also the remaining share of life.
            // With 0.5 s left, mode 0 gives 0.5, mode 1 gives 1 - 0.6 = 0.4 and mode 2 gives 1 -
            // 0.6 * 0.5 = 0.7.
            const float wanted = 1 - (mode != 0 ? 0.6f : 1) * (mode != 1 ? particles[i].remainingLifetime : 1);
            EXPECT_NEAR(system.CustomData()[i].x, wanted, 1e-5f) << mode;
        }
        auto* dissolution = system.GetNode().Get<ParticleDissolutionBehaviour>();
        const Allocations allocations;
        // The direct call leaves the work of the frame loop out of the count.
        dissolution->LateUpdate();
        EXPECT_EQ(allocations.Count(), 0);
    }
}

TEST_F(ParticleDissolutionTest, ParticlesBeyondTheMaximumAtTheStartStayIntact) {
    ParticleSystem& system = Spawn(1, 2);
    // The component starts in this frame and sees a maximum of 2, so raising it afterwards leaves
    // the third particle at 0.
    Frames();
    system.EditSettings().main.maxParticles = 100;
    Frames(40);
    EXPECT_GT(system.CustomData()[1].x, 0);
    EXPECT_EQ(system.CustomData()[2].x, 0);
}

TEST_F(ParticleDissolutionTest, AMissingSystemOrMaterialIsLoggedOnce) {
    Node::Create()->Add<ParticleDissolutionBehaviour>();
    Spawn(0).GetRenderer()->SetSharedMaterial(nullptr);
    ParticleSystem& doomed = Spawn(0);
    Frames(10);
    // Just the system is destroyed and its node stays, so the behaviour runs on without it and
    // must not add a third message.
    Destroy(&doomed);
    Frames();
    ASSERT_EQ(log.Lines().size(), 2U);
    EXPECT_TRUE(log.Contains("找不到 ParticleSystem！"));
    EXPECT_TRUE(log.Contains("还没有设置材质！"));
}

}  // namespace
