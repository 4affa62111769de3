/*
 * Plays the sample's opening from the click on "enter" to the point where the player has control,
 * and checks the picture, skipping and a lost connection. `PlayToTheOpening` bakes and starts the
 * client, so a test sets its `options` before that call. `RunTo` then moves through the cut, and
 * `ExpectTheGameToGoOn` is the shared ending for a cut that was watched or skipped.
 */
#include <gmock/gmock.h>

#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "tests/client/world/WorldFixture.h"
#include "ui/text/UILabel.h"

namespace {

using LightQz::CutScenesSingleton;
using runtime::Vec3;

class OpeningTest : public WorldFixture {
protected:
    void PlayToTheOpening() {
        Bake();
        PlayToLoginScreen();
        ClickPart("LoginView.view", "enter");
        RunUntilLua("Opening.letterbox");
    }
    /// Plays in long frames.
    void RunTo(float time) {
        // Each check pushes the clock 0.48 further, so the cut can stop a little past `time`. A
        // cut that has ended also satisfies the condition, which lets `RunTo(20)` play to the end.
        // The extra frames let the picture catch up.
        RunUntil([time] {
            runtime::Time::Advance(0.48);
            const LightQz::CutScenes* cut = CutScenesSingleton::Inst->CurrentCutScene();
            return cut == nullptr || cut->CurrentTime() >= time;
        });
        RunFrames(4);
    }
    static Vec3 HeroBody() { return Display("World.hero").GetNode()->Transform().Position(); }
    static Vec3 Eye() { return runtime::Camera::Main()->GetNode().Transform().Position(); }

    // The cut has to hand over without a jump: the hero stands at (32, 0, 28) and the eye is
    // within 0.1 of the game camera's place. The tap proves that input works again, since the hero
    // must walk to (34, 0, 29).
    void ExpectTheGameToGoOn() {
        RunUntilLua("HudView.view");
        RunFrames(6);
        EXPECT_EQ(runtime::Node::Find("cutSceneUILayer"), nullptr);
        EXPECT_LT(Length(HeroBody() - Vec3{32, 0, 28}), 0.01f);
        EXPECT_LT(Length(Eye() - Vec3{32, 4.01f, 19}), 0.1f) << "The cut must end where the game's camera is.";
        TapGround(34, 29);
        RunUntil([] { return Length(HeroBody() - Vec3{34, 0, 29}) < 0.2f; });
        EXPECT_THAT(Errors(), testing::IsEmpty());
    }
};

TEST_F(OpeningTest, ShowsTheLakeTheHeroAndTheSubtitlesBetweenBlackBars) {
    options.openGl = true;
    options.width = 640;
    options.height = 360;
    PlayToTheOpening();
    EXPECT_GT(Eye().z, 44);
    RunTo(5);
    // The hero's place in the game is x = 32, so a smaller x means he is still on his way.
    EXPECT_LT(HeroBody().x, 30);

    RunTo(9);
    EXPECT_THAT(runtime::Node::Find("line")->Get<LightQz::UILabel>()->text(), testing::HasSubstr("Welcome!"));
    EXPECT_GT(CountPixels(WorldPoint({32, 0.9f, 28}), 20, IsCoatBlue), 50);
    // Bright means a channel sum above 100, so (40, 40, 40) counts with 120. The upper bar must
    // have no such pixel, while the lower one must contain some from the subtitle.
    const auto isBright = [](int red, int green, int blue) { return red + green + blue > 100; };
    EXPECT_EQ(CountPixels({560, 20}, 15, isBright), 0);
    EXPECT_GT(CountPixels({320, 339}, 15, isBright), 30);

    RunTo(20);
    ExpectTheGameToGoOn();
}

TEST_F(OpeningTest, CanBeSkippedAndStaysDarkUntilTheSceneryIsThere) {
    options.openGl = true;
    options.width = 320, options.height = 180;
    PlayToTheOpening();
    RunTo(6);
    ClickPart("Opening.letterbox", "skip");
    // No frame runs between the click and this check, so skipping has to end the chain at once.
    EXPECT_FALSE(CutScenesSingleton::Inst->HasChain());
    const auto countBright = [this] {
        return CountPixels({160, 90}, 80, [](int red, int green, int blue) { return red + green + blue > 30; });
    };
    const auto countScenery = [] { return runtime::Node::Find("SceneModels")->ChildCount(); };
    EXPECT_EQ(countBright(), 0);
    Click(160, 120);  // The second half of a double click.
    RunUntil([&] { return countBright() > 0; });
    // The number of models at the first light must be the same 100 frames later. If the screen lit
    // up too early, scenery would still be added and the counts would differ.
    const int scenery = countScenery();
    RunFrames(100);
    EXPECT_EQ(countScenery(), scenery);
    EXPECT_GT(countBright(), 10000);
    ExpectTheGameToGoOn();
}

TEST_F(OpeningTest, NobodyWalksIntoItsPictureAfterALostConnection) {
    PlayToTheOpening();
    sample.gameServer.HangUp();
    RunUntilLua("not LoginManager.world");
    RunUntilLua("LoginManager.world");
    // The 100 frames after the reconnection give players time to appear wrongly. The table must
    // stay empty while the opening plays, and fill only after the skip.
    RunFrames(100);
    EXPECT_TRUE(Eval<bool>("Opening.playing and next(World.players) == nil"));
    ClickPart("Opening.letterbox", "skip");
    RunUntilLua("World.players[3]");
}

}  // namespace
