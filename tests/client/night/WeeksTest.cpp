// The clocks of a client that has been running for 60 days, compared with those of a fresh one.

#include <gmock/gmock.h>

#include <functional>

#include "lua_api/engine/model/ModelSinMotion.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "tests/client/world/WorldFixture.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/SkeletonWriter.h"
#include "ui/input/touch/TouchFingerSteps.h"

namespace {

using namespace runtime;

constexpr double kWeeks = 60 * 86400.0;  // It is a multiple of all periods.

AnimationClip* SlidingClip(WrapMode mode) {
    auto* clip = Make<AnimationClip>();
    clip->SetName("slide");
    clip->wrapMode = mode;
    clip->SetCurve("", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, 0, 1, 100));
    return clip;
}

using Reader = std::function<double()>;

Reader PositionOf(Node& node) {
    return [&node] { return Length(node.Transform().LocalPosition()); };
}

/// Returns the change of the clock since the last call.
Reader StepOf(const Reader& clock) {
    return [clock, last = 0.0]() mutable {
        const double now = clock();
        return now - std::exchange(last, now);
    };
}

Reader PlayClip(Node& node, WrapMode mode) {
    auto* player = node.Add<ClipPlayer>();
    player->AddClip(SlidingClip(mode), "slide");
    player->Play("slide");
    return PositionOf(node);
}

Reader PlayState(Node& node) {
    auto* controller = Make<AnimatorController>();
    controller->layers = {{{{"slide", SlidingClip(WrapMode::Loop), 1, {}, {}}}}};
    node.Add<Animator>()->SetController(controller);
    return PositionOf(node);
}

Reader PlaySkeleton(Node& node) {
    auto* asset = Make<SkeletonDataAsset>();
    asset->SeletonJSON().Settext(std::string(kSkeletonSource));
    asset->atlasAssets = {Make<SkeletonAtlasAsset>()};
    asset->atlasAssets[0]->text = kSkeletonAtlas;
    auto* skeleton = node.Add<SkeletonAnimation>();
    skeleton->skeletonDataAsset = asset;
    skeleton->State().SetAnimation(0, "run", true);
    return [skeleton] { return skeleton->Bones()[1].rotation; };
}

Reader Float(Node& node) {
    auto* motion = node.Add<luaBridge::ModelSinMotion>();
    motion->amplitude = 100;
    motion->period = 2;
    return PositionOf(node);
}

/// The duration of a touch that begins anew in every tenth frame.
Reader Touch(Node&) {
    return [finger = LightQz::TouchFingerSteps(), frame = 0]() mutable {
        if (frame++ % 10 == 0) {
            finger.Begin();
        }
        finger.Click();
        return finger.m_totalPrecessTime;
    };
}

TEST(WeeksTest, NothingThatKeepsTimeLosesItInWeeks) {
    class World : public SceneFixture {
    public:
        using SceneFixture::Frames;
        void TestBody() override {}
    } world;
    const std::pair<const char*, Reader (*)(Node&)> cases[] = {
        {"loop", [](Node& node) { return PlayClip(node, WrapMode::Loop); }},
        {"ping-pong", [](Node& node) { return PlayClip(node, WrapMode::PingPong); }},
        {"state", &PlayState},
        {"skeleton", &PlaySkeleton},
        {"sine", &Float},
        {"touch", &Touch},
        {"scripts", [](Node&) { return StepOf(&LightQz::GlobalConfig::Time); }},
        {"shaders", [](Node&) { return StepOf([] { return Time::ForShaders(Time::Now()); }); }},
    };
    std::vector<Reader> readers;
    for (const auto& [name, start] : cases) {
        readers.push_back(start(*Node::Create(name)));
    }
    world.Frames(1, 0.01);  // No frame falls on the end of a pass.
    const auto record = [&] {
        std::vector<std::vector<double>> values(readers.size());
        for (int frame = 0; frame < 100; ++frame) {
            world.Frames();
            LightQz::GlobalConfig::_UpdateTime();
            for (std::size_t i = 0; i < readers.size(); ++i) {
                values[i].push_back(readers[i]());
            }
        }
        return values;
    };
    record();
    const auto fresh = record();
    world.Frames(1, kWeeks);
    record();
    const auto old = record();
    for (std::size_t i = 0; i < readers.size(); ++i) {
        EXPECT_THAT(old[i], testing::Pointwise(testing::DoubleNear(0.01), fresh[i])) << cases[i].first;
    }
    LightQz::GlobalConfig::ResetClock();
}

class WeeksInClientTest : public WorldFixture {};

TEST_F(WeeksInClientTest, OnDay60TheHeroWalksEvenlyAndATapIsOne) {
    Time::Advance(kWeeks);
    Bake();
    PlayToTheWorld();
    const Vec2 pad = ScreenPoint(PartNode("HudView.view", "pad"));
    WorldFixture::Touch(TouchPhase::Began, pad);
    WorldFixture::Touch(TouchPhase::Moved, pad + Vec2{80, 0});
    const Reader clock = StepOf([] { return Eval<double>("luaBridge.EngineBridge.EngineBridgeManager.GetTime()"); });
    const Reader hero = StepOf([] { return WorldFixture::PositionOf("World.hero").x; });
    int frame = 0;
    RunUntil([&] {
        const double seconds = clock(), metres = hero();
        if (frame > 1) {  // The first call comes before the first frame.
            EXPECT_NEAR(seconds, 0.02, 1e-4);
            EXPECT_NEAR(metres, 4.2 * 0.02, 0.005);
        }
        return frame++ == 20;
    });
    WorldFixture::Touch(TouchPhase::Ended, pad + Vec2{80, 0});
    TapGround(35.4f, 33.8f);
    EXPECT_TRUE(Eval<bool>("World.hero.walking"));
}

}  // namespace
