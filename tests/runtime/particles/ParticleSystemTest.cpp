/*
 * Runs whole particle systems for chosen times and checks how many particles live and where, how
 * fast and in which colour. Most expectations are closed-form results, such as emission times and
 * parabolas, so they hold for any division of the time into frames. Later tests cover the control
 * flow: play, pause, stop, activation, time scale and cloning. Live returns the particles in the
 * order of their emission, which the tests that compare by index rely on.
 */
#include <set>

#include "runtime/core/Json.h"
#include "tests/runtime/particles/ParticleFixture.h"

namespace runtime {
namespace {

using ParticleSystemTest = ParticleFixture;

TEST_F(ParticleSystemTest, TheResultDoesNotDependOnTheFrameRate) {
    for (const int frames : {1, 7, 200}) {
        NewSystem();
        Edit().main.startDelay = 0.5f;
        Edit().main.startSpeed = 2;
        Edit().main.gravityModifier = 1;
        Edit().emission.rateOverTime = 10;
        // After the delay, 1.05 seconds remain. That is midway between the tenth and the eleventh
        // particle, so rounding cannot change the count.
        Frames(frames, 1.55 / frames);
        const std::vector<Particle> live = Live();
        ASSERT_EQ(live.size(), 10u) << frames;
        for (std::size_t i = 0; i < live.size(); ++i) {
            // The first particle appears 0.1 seconds after the delay, at 0.6, and is 0.95 seconds
            // old at 1.55.
            const float age = 0.95f - 0.1f * float(i);
            EXPECT_NEAR(live[i].remainingLifetime, 5 - age, 0.001f);
            EXPECT_THAT(live[i].position, IsNear(Vec3{0, -9.81f / 2 * age * age, 2 * age}));
        }
    }
}

TEST_F(ParticleSystemTest, CountsFollowTheEmissionSettings) {
    // A burst has 30 particles unless set otherwise. In the first case, bursts at 0, 0.7, 1, 1.7
    // and 2 seconds give 150. A cycle count of 0 repeats without end: 1, 1.4, 1.8 and 2.2 give
    // 120. Prewarming runs one duration in advance and ignores the delay, so a burst before the
    // start joins those at 0, 1 and 2; without looping it has no effect. Half the simulation speed
    // makes 12.5 particles, of which 12 are complete.
    const struct {
        const char* settings;
        int32_t count;  // after 2.5 seconds
    } cases[] = {
        {R"({"main": {"duration": 1}, "emission": {"bursts": [{"time": 0}, {"time": 0.7}]}})", 150},
        {R"({"main": {"duration": 1, "loop": false}, "emission": {"bursts": [{"time": 0}, {"time": 1.5}]}})", 30},
        {R"({"main": {"duration": 0, "loop": false}, "emission": {"bursts": [{"time": 0}]}})", 30},
        {R"({"emission": {"bursts": [{"cycleCount": 3, "repeatInterval": 0.3}]}})", 90},
        {R"({"emission": {"bursts": [{"cycleCount": 3, "repeatInterval": 0}]}})", 90},
        {R"({"emission": {"bursts": [{"time": 1, "cycleCount": 0, "repeatInterval": 0.4}]}})", 120},
        {R"({"main": {"duration": 1, "startDelay": {"constantMax": 1}}, "emission": {"bursts": [{}]}})", 60},
        {R"({"main": {"duration": 1, "prewarm": true, "startDelay": {"constantMax": 9}}, "emission": {"bursts": [{}]}})",
         120},
        {R"({"main": {"duration": 1, "prewarm": true, "loop": false}, "emission": {"bursts": [{}]}})", 30},
        {R"({"main": {"maxParticles": 7}, "emission": {"rateOverTime": {"constantMax": 100}}})", 7},
        {R"({"main": {"simulationSpeed": 0.5}, "emission": {"rateOverTime": {"constantMax": 10}}})", 12},
        {R"({"main": {"startLifetime": {"constantMax": 1}}, "emission": {"rateOverTime": {"constantMax": 11}}})", 11},
        {R"({"main": {"startLifetime": {"constantMax": 0}}, "emission": {"bursts": [{}]}})", 0},
        // The rate rises from 0 to 20 in half of the duration.
        {R"({"emission": {"rateOverTime": {"mode": "Curve", "multiplier": 40.8, "curveMax": {"keys": [
            {"time": 0, "value": 0, "outTangent": 1}, {"time": 1, "value": 1, "inTangent": 1}]}}}})",
         25},
    };
    for (const auto& one : cases) {
        // One long frame has to pass the same bursts, loops and deaths as 125 short ones.
        for (const int frames : {1, 125}) {
            NewSystem();
            FromJson(one.settings, Edit());
            Frames(frames, 2.5 / frames);
            EXPECT_EQ(system->ParticleCount(), one.count) << one.settings << frames;
        }
    }
}

TEST_F(ParticleSystemTest, BurstSizesCoverTheirRange) {
    // A burst falls in the middle of each frame of 0.02 seconds, at 0.01, 0.03 and so on, without
    // end.
    Edit().emission.bursts = {{0.01f, 1, 3, 0, 0.02f}};
    std::set<int32_t> sizes;
    for (int i = 0; i < 50; ++i) {
        // Clear removes the particles but does not rewind the system, so the count below is the
        // size of one new burst.
        system->Clear();
        Frames(1);
        sizes.insert(system->ParticleCount());
    }
    EXPECT_THAT(sizes, testing::ElementsAre(1, 2, 3));
}

TEST_F(ParticleSystemTest, AVeryLongFrameEndsInTheSteadyState) {
    Edit().main.duration = 1;
    Edit().main.startLifetime = 2;
    Edit().emission.rateOverTime = 100;
    Frames(1, 3600.5);
    // 100 particles per second that live for 2 seconds make 200. About 360000 others are born and
    // die within the frame; the tolerance of 1 allows for one at the edge of its life.
    EXPECT_NEAR(system->ParticleCount(), 200, 1);
}

TEST_F(ParticleSystemTest, AMovingEmitterLeavesAnEvenTrailOnlyInWorldSpace) {
    for (const ParticleSpace space : {ParticleSpace::World, ParticleSpace::Local}) {
        NewSystem();
        Edit().main.simulationSpace = space;
        Edit().emission.rateOverDistance = 1;
        node->Transform().SetPosition({100, 0, 0});  // Placing it before the first frame is no movement.
        Frames(1);
        // The path of 4.5 units passes four whole ones, at 101 to 104. In local space the
        // particles go along with the node and stay at its origin.
        node->Transform().SetPosition({104.5f, 0, 0});
        Frames(1, 0.12);
        ASSERT_EQ(system->ParticleCount(), 4);
        for (int i = 0; i < 4; ++i) {
            EXPECT_THAT(Live()[i].position, IsNear(Vec3{space == ParticleSpace::World ? 101.0f + float(i) : 0, 0, 0}));
        }
    }
}

TEST_F(ParticleSystemTest, GravityAndAddedVelocityRespectTheirSpaces) {
    for (const ParticleSpace simulation : {ParticleSpace::Local, ParticleSpace::World}) {
        for (const ParticleSpace velocity : {ParticleSpace::Local, ParticleSpace::World}) {
            NewSystem();
            node->Transform().SetLocalEuler({0, 0, 90});
            Edit().main.simulationSpace = simulation;
            Edit().main.gravityModifier = 2 / 9.81f;
            // After 1 of 5 seconds the ramp has reached 6, so the added velocity has moved the
            // particle by 6 / 2 = 3. Gravity of 2 has moved it by 1.
            Edit().velocityOverLifetime = {true, velocity, Ramp(0, 30), 0, 0};
            Burst();
            Frames(50);
            // The node is turned by 90 degrees about z, so its local x points up in the world,
            // where 3 up and 1 down leave 2. Gravity pulls down in the world in all four
            // combinations.
            const Vec3 wanted = velocity == ParticleSpace::World ? Vec3{3, -1, 0} : Vec3{0, 2, 0};
            EXPECT_THAT(renderer->WorldBounds().center, IsNear(wanted));
        }
    }
}

TEST_F(ParticleSystemTest, TheSpeedLimitDampsTheExcess) {
    const auto velocityAfter = [this](LimitVelocityModule limit, int frames) {
        NewSystem();
        node->Transform().SetLocalEuler({0, 45, 0});
        Edit().main.simulationSpace = ParticleSpace::World;
        Edit().main.startSpeed = 9;
        Edit().limitVelocity = limit;
        Burst();
        Frames(frames, 0.1 / frames);
        return Live().at(0).velocity;
    };
    // The excess over the limit is 9 - 1 = 8, and the damping of 0.5 halves it every 1/30 second.
    // Three halvings in 0.1 seconds leave 1 above the limit, whether in 3 frames or 30.
    EXPECT_NEAR(Length(velocityAfter({true, false, 1, 0.5f}, 3)), 2, 0.01f);
    EXPECT_NEAR(Length(velocityAfter({true, false, 1, 0.5f}, 30)), 2, 0.01f);
    EXPECT_NEAR(Length(velocityAfter({true, false, 20, 1}, 3)), 9, 0.01f);
    // Here the limit applies to each axis. The velocity points 45 degrees between x and z with
    // about 6.4 on both, and full damping cuts each to 1.
    EXPECT_THAT(velocityAfter({true, true, 1, 1}, 3), IsNear(Vec3{1, 0, 1}));
}

TEST_F(ParticleSystemTest, ColoursOverLifeMultiplyTheStartColour) {
    Edit().main.startLifetime = 1;
    Edit().main.startColor.colorMax = {0.5f, 1, 1, 1};
    Edit().colorOverLifetime.enabled = true;
    Edit().colorOverLifetime.color.mode = MinMaxGradient::Mode::Gradient;
    Edit().colorOverLifetime.color.gradientMax.SetColorKeys({{0, kWhite}, {1, kBlack}});
    Edit().colorOverLifetime.color.gradientMax.SetAlphaKeys({{0, 0}, {0.4f, 1}});
    Burst(20);
    Frames(10);
    // At 0.2 of the life, the gradient gives 0.8 for the colour and 0.2 / 0.4 = 0.5 for alpha. The
    // red of 0.5 at the start makes 0.4.
    EXPECT_THAT(Vec4(Live()[0].color), IsNear(Vec4{0.4f, 0.8f, 0.8f, 0.5f}));

    // With a fixed gradient, a random colour is always one of the keys, and each particle keeps its own.
    Edit().colorOverLifetime.color.mode = MinMaxGradient::Mode::RandomColor;
    Edit().colorOverLifetime.color.gradientMax.mode = Gradient::Mode::Fixed;
    Edit().colorOverLifetime.color.gradientMax.SetColorKeys({{0.5f, kWhite}, {1, kBlack}});
    Frames(1);
    const std::vector<Particle> before = Live();
    // All the frames together take 0.62 seconds of a life of 1, so no particle dies and the
    // indices still match.
    Frames(20);
    std::set<float> greens;
    for (std::size_t i = 0; i < before.size(); ++i) {
        EXPECT_EQ(Live()[i].color, before[i].color);
        // The start colour has a green of 1, so green shows the key itself: 1 for white and 0 for
        // black.
        greens.insert(before[i].color.g);
    }
    EXPECT_THAT(greens, testing::ElementsAre(0, 1));
}

TEST_F(ParticleSystemTest, CustomDataStaysWithItsParticle) {
    Edit().main.startLifetime = Between(0.1f, 1);
    Burst(100);
    for (int i = 0; i < 100; ++i) {
        // The start lifetime serves as a mark that can be compared with the particle itself after
        // others have died.
        system->CustomData()[i].x = Live()[i].startLifetime;
    }
    // Replaces the first burst, which has already fired, with a single particle at 0.45 seconds.
    // By 0.5 seconds, roughly half of the 100 have died and the survivors have moved up.
    Edit().emission.bursts = {{0.45f, 1, 1}};
    Frames(25);
    const std::vector<Particle> live = Live();
    ASSERT_THAT(live.size(), testing::AllOf(testing::Gt(20u), testing::Lt(80u), system->CustomData().size()));
    for (std::size_t i = 0; i + 1 < live.size(); ++i) {
        EXPECT_EQ(system->CustomData()[i].x, live[i].startLifetime);
    }
    // The newcomer is last and must start with zeros, not with the data of a dead particle.
    EXPECT_EQ(system->CustomData().back(), Vec4());
}

TEST_F(ParticleSystemTest, PlayPauseAndStopReachTheSystemsBelow) {
    Edit().main.startLifetime = 1;
    Edit().emission.bursts = {{0, 1, 1}};
    // The node in between has no system of its own, so the calls have to reach past it.
    ParticleSystem& below = ParticleSystem::AddTo(*Node::Create("Sparks", Node::Create("Between", node.Get())));
    below.EditSettings() = system->Settings();
    Frames(10);

    system->Pause();
    Frames(100);
    EXPECT_TRUE(below.IsPaused());
    // The 10 frames before the pause used 0.2 of the 1 second; the 100 frames during it used
    // nothing.
    EXPECT_NEAR(Live().at(0).remainingLifetime, 0.8f, 0.001f);
    system->Play();  // It resumes, and a second call does nothing.
    system->Play();
    Frames(1);
    // A restart by the second call would have fired the burst at time 0 again and made two.
    EXPECT_EQ(below.ParticleCount(), 1);

    system->Stop();
    system->Play();  // It restarts beside the live particles.
    Frames(1);
    EXPECT_EQ(below.ParticleCount(), 2);

    system->Stop();
    // Stopping ends the emission, but the system counts as playing until its last particle has
    // died.
    EXPECT_TRUE(below.IsPlaying());
    Frames(300);
    EXPECT_FALSE(below.IsPlaying());
    EXPECT_EQ(below.ParticleCount(), 0);
}

TEST_F(ParticleSystemTest, EnablingRestartsOnlyWithPlayOnAwake) {
    for (const bool playOnAwake : {true, false}) {
        Burst(3);
        Edit().main.playOnAwake = playOnAwake;
        node->SetActive(false);
        EXPECT_EQ(system->ParticleCount(), 0);
        // The pause must not survive the activation: with playOnAwake, the burst fires again on
        // the next frame.
        system->Pause();
        node->SetActive(true);
        Frames(1);
        EXPECT_EQ(system->ParticleCount(), playOnAwake ? 3 : 0);
    }
}

TEST_F(ParticleSystemTest, OnlyUnscaledSystemsRunWhileTimeStands) {
    Time::SetScale(0);
    Burst();
    // The frame has no length for this system, so the burst at time 0 stays due and fires once
    // unscaled time is used.
    EXPECT_EQ(system->ParticleCount(), 0);
    Edit().main.useUnscaledTime = true;
    Frames(1);
    EXPECT_EQ(system->ParticleCount(), 1);
    // The scale is global and would stop the tests that run later in this process.
    Time::SetScale(1);
}

TEST_F(ParticleSystemTest, AClonePlaysAfreshAndRepeatsAFixedSeed) {
    for (const bool automatic : {false, true}) {
        NewSystem();
        FromJson(R"({"settings": {"shape": {"enabled": true}}})", *system);
        Edit().main.useAutoRandomSeed = automatic;
        renderer->renderMode = ParticleRenderer::Mode::Stretch;
        Burst();
        // The original stands still from here on, while the copy has to play although its source
        // is paused.
        system->Pause();
        ParticleSystem* copy = Clone(node.Get())->Get<ParticleSystem>();
        EXPECT_EQ(copy->ParticleCount(), 0);
        EXPECT_EQ(copy->GetRenderer()->renderMode, ParticleRenderer::Mode::Stretch);
        Frames(1);
        Particle particle;
        ASSERT_EQ(copy->GetParticles({&particle, 1}), 1);
        // Both particles have a start speed of 0, so they stay where they were emitted, and the
        // positions differ exactly when the seeds do.
        EXPECT_EQ(particle.position != Live()[0].position, automatic);
    }
}

}  // namespace
}  // namespace runtime
