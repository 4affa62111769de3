/*
 * Checks components that change what a sprite shows over time: animations over atlas entries and
 * over runtime sprites, a moving fill, a scrolling atlas entry, and timeline clips that drive an
 * animation and a tween. The fixture supplies one atlas and one sprite. The tests pass time with
 * Steps or Frames and read back names, indices, amounts or texture coordinates.
 */
#include <gmock/gmock.h>

#include "runtime/animation/TimelinePlayer.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/UIFixture.h"
#include "ui/controls/animation/UI2DSpriteAnimation.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/animation/SpriteFill.h"
#include "ui/facade/animation/SpriteUV.h"
#include "ui/facade/animation/UITimelineClips.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;

class SpriteAnimationTest : public UIFixture {
protected:
    UISprite* AddSprite(const std::string& name) {
        auto* added = Add<UISprite>();
        added->Setatlas(atlas);
        added->SetspriteName(name);
        return added;
    }
    /// Starts an animation of the three "run_" sprites that takes one step in each `Steps`.
    UISpriteAnimation* AddRun() {
        auto* animation = sprite->GetNode().Add<UISpriteAnimation>();
        animation->SetnamePrefix("run_");
        animation->SetframesPerSecond(8);
        animation->ResetToBeginning();
        return animation;
    }
    std::vector<std::string> Steps(int count) {
        std::vector<std::string> shown;
        for (int i = 0; i < count; ++i) {
            // Matches the 8 frames per second of AddRun, so one frame of time is exactly one step.
            Frames(1, 0.125);
            shown.push_back(sprite->spriteName());
        }
        return shown;
    }

    // The entries are out of order and differ in size, so that sorting and resizing show. This
    // member has to stay above `sprite`, whose initializer uses it.
    UIAtlas* const atlas =
        MakeAtlas({MakeSpriteData("run_2", {0, 0, 20, 20}), MakeSpriteData("idle", {32, 0, 8, 8}),
                   MakeSpriteData("run_10", {0, 32, 30, 30}), MakeSpriteData("run_1", {0, 64, 10, 10})});
    UISprite* const sprite = AddSprite("idle");
};

TEST_F(SpriteAnimationTest, FramesOfTheAtlasPlayInAlphabeticalOrder) {
    UISpriteAnimation* animation = AddRun();
    EXPECT_TRUE(sprite->isSpriteAnimation);
    // Sorted as text the order is run_1, run_10, run_2, and the first is already current when the
    // steps begin.
    EXPECT_THAT(Steps(4), ElementsAre("run_10", "run_2", "run_1", "run_10"));
    EXPECT_EQ(sprite->width(), 30);
    animation->SetpixelSnap(false);
    Steps(1);
    // The sprite now shows run_2, which is 20 wide, but without the pixel snap it keeps the 30 of
    // run_10.
    EXPECT_EQ(sprite->width(), 30);
    animation->SetnamePrefix("");
    EXPECT_EQ(animation->frames(), 4);
}

TEST_F(SpriteAnimationTest, WithoutALoopTheLastFrameStays) {
    UISpriteAnimation* animation = AddRun();
    animation->Setloop(false);
    EXPECT_THAT(Steps(4), ElementsAre("run_10", "run_2", "run_2", "run_2"));
    EXPECT_FALSE(animation->isPlaying());
    // Playing after the end starts over at run_1, so the next step shows run_10.
    animation->Play();
    EXPECT_THAT(Steps(1), ElementsAre("run_10"));

    animation->ResetToBeginning();
    // A single frame of time now covers an enormous number of steps, and the animation still has
    // to stop at its last frame.
    animation->SetframesPerSecond(INT32_MAX);
    EXPECT_THAT(Steps(1), ElementsAre("run_2"));
    EXPECT_FALSE(animation->isPlaying());
}

TEST_F(SpriteAnimationTest, AnIndexOutsideTheListLeadsToTheFirstFrame) {
    UISpriteAnimation* animation = AddRun();
    // 3 is just past the three frames, and INT32_MAX would overflow if it were simply incremented.
    // The step before moves the sprite off run_1, so that seeing run_1 afterwards proves the
    // correction.
    for (const int32_t index : {3, INT32_MAX, -1, INT32_MIN}) {
        Steps(1);
        animation->frameIndex = index;
        EXPECT_THAT(Steps(1), ElementsAre("run_1")) << index;
    }
}

TEST_F(SpriteAnimationTest, ALongFrameCountsAsOneSecond) {
    auto* animation = Add<UISpriteAnimation>();
    animation->useClientData = true;
    animation->clientSpritePrefix = "fx";
    animation->clientLoopEndIndex = 999;
    Frames(1, 0.1);
    EXPECT_EQ(animation->frameIndex, 3);
    Frames(1, 5);
    // 0.1 seconds gave 3 frames, so the rate is 30 per second. Five seconds count as one and add
    // 30 rather than 150.
    EXPECT_EQ(animation->frameIndex, 33);
}

TEST_F(SpriteAnimationTest, RuntimeSpritesPlayBackwardAndRestart) {
    auto* widget = Add<UI2DSprite>();
    auto* renderer = widget->GetNode().Add<runtime::SpriteRenderer>();
    auto* animation = widget->GetNode().Add<UI2DSpriteAnimation>();
    for (int i = 0; i < 3; ++i) {
        animation->frames.emplace_back(runtime::Make<runtime::Sprite>());
    }
    // A negative rate plays backward. Index 7 lies outside the three frames; after one step it is
    // 1, then 0, and then the loop wraps to 2.
    animation->SetframesPerSecond(-10);
    animation->frameIndex = 7;
    // Steps just passes time here; the names it returns belong to the fixture's own sprite.
    Steps(1);
    EXPECT_EQ(animation->frameIndex, 1);
    Steps(2);
    EXPECT_EQ(renderer->Sprite(), animation->frames[2].Get());
    Frames();
    EXPECT_EQ(widget->sprite2D(), animation->frames[2].Get());

    animation->loop = false;
    Steps(5);
    EXPECT_EQ(animation->frameIndex, 0);
    EXPECT_FALSE(animation->isPlaying());
    animation->Play();
    EXPECT_EQ(animation->frameIndex, 2);

    animation->frames.clear();
    animation->ResetToBeginning();
    Steps(1);
    EXPECT_FALSE(animation->isPlaying());
}

TEST_F(SpriteAnimationTest, AFillRunsToItsEndAndStops) {
    // The direction follows from start and end, whatever the sign of the speed. From 1 to 0 at 0.3
    // per frame takes four frames, with the last step cut short at the end. A sliced sprite is not
    // filled and keeps its amount of 1.
    const struct {
        UIEnum::eUISpriteType type;
        float start, end, speed, expected;
    } cases[] = {{UIEnum::eUISpriteType::eFilled, 1, 0, 0.3f, 0},
                 {UIEnum::eUISpriteType::eFilled, 1, 0.5f, 0.3f, 0.5f},
                 {UIEnum::eUISpriteType::eFilled, 0.2f, 0.8f, -0.25f, 0.8f},
                 {UIEnum::eUISpriteType::eFilled, 0.2f, 0.9f, -5, 0.9f},
                 {UIEnum::eUISpriteType::eSliced, 0.5f, 0, 0.3f, 1}};
    for (const auto& [type, start, end, speed, expected] : cases) {
        UISprite* target = AddSprite("idle");
        target->SetSpriteType(type);
        auto* fill = target->GetNode().Add<ZUroz::SpriteFill>();
        fill->V_StartAmount = start;
        fill->V_EndAmount = end;
        fill->V_ChangeSpeed = speed;
        Frames(5);
        EXPECT_EQ(target->fillAmount(), expected);
        // A fill that has ended must leave later changes of the amount alone.
        target->SetfillAmount(0.6f);
        Frames();
        EXPECT_EQ(target->fillAmount(), 0.6f);
    }
}

TEST_F(SpriteAnimationTest, ScrollingAnEntryMovesEverySpriteThatShowsIt) {
    const UISprite* twin = AddSprite("idle");
    sprite->GetNode().Add<ZUroz::SpriteUV>()->V_XMoveSpeed = 4;
    Frames(8);
    // Eight frames of 4 take x from 32 to 64. The atlas entry itself moves, which is why the twin
    // ends up with the same texture coordinates.
    EXPECT_EQ(atlas->GetSprite("idle")->x, 64);
    EXPECT_EQ(atlas->GetSprite("idle")->y, 8);
    EXPECT_EQ(sprite->geometry.uvs.at(0).x, 0.5f);
    EXPECT_EQ(twin->geometry.uvs, sprite->geometry.uvs);
}

TEST_F(SpriteAnimationTest, ATimelinePlaysATweenAndASpriteAnimation) {
    auto* animation = sprite->GetNode().Add<UISpriteAnimation>();
    animation->ExactType().FindField("mPrefix")->Set(animation, std::string("run_"));
    animation->SetframesPerSecond(8);
    animation->Pause();
    animation->SetEnabled(false);
    auto* tween = Add<TweenPosition>();
    tween->to = {100, 0, 0};
    tween->duration = 0.2f;
    // The tween already stands at its end, so a value below 100 later proves that the timeline
    // started it over.
    tween->SettweenFactor(1);
    tween->SetEnabled(false);

    runtime::Bundle* bundle = runtime::Bundle::FromBytes(BundleWriter()
                                                             .Add("intro", runtime::AssetKind::Timeline, R"({"clips": [
        {"start": 0.2, "length": 0.25, "clip": {"type": "ZUroz.UI.UISpriteAnimAsset", "fields": {"anim": "run"}}},
        {"start": 0.2, "length": 1, "clip": {"type": "ZUroz.UI.TweenPosAsset", "fields": {"tp": "move"}}},
        [0, 1, {"type": "ZUroz.UI.TweenPosAsset"}], [0, 1, {"type": "ZUroz.UI.UISpriteAnimAsset"}]]})")
                                                             .Bytes());
    const runtime::ScopeExit cleanUp(&runtime::Bundle::Reset);
    auto* player = Add<runtime::TimelinePlayer>();
    player->timeline = bundle->Load<runtime::Timeline>("intro");
    // These names match the fields of the first two clips. The last two clips name no target and
    // must pass without a log line.
    player->references = {{"move", tween}, {"run", animation}};
    player->Play();

    // The steps end at 0.125 and 0.25 and the clips begin at 0.2, so the first step still shows
    // idle. The sprite clip ends at 0.45, between the steps at 0.375 and 0.5, which leaves run_2
    // standing.
    EXPECT_THAT(Steps(2), ElementsAre("idle", "run_10"));
    EXPECT_LT(tween->value().x, 100);
    EXPECT_THAT(Steps(3), ElementsAre("run_2", "run_2", "run_2"));
    EXPECT_EQ(tween->value().x, 100);
    EXPECT_FALSE(animation->isPlaying());
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

}  // namespace
