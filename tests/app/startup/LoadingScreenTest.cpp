#include "app/startup/FirstMeet.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "app/startup/screen/SafeAreaPanel.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenImage.h"
#include "runtime/screen/ScreenText.h"
#include "tests/support/HostFixture.h"
#include "tests/support/MovieWriter.h"

namespace ZUroz {
namespace {

class LoadingScreenTest : public HostFixture {
protected:
    ~LoadingScreenTest() override { runtime::GraphicsDevice::Install(nullptr); }

    static FirstLoadingView& View() { return *FirstMeet::Instance().loadingview; }
    static runtime::ScreenImage& Background() {
        return *View().img_bg->GetNode().Child("bg_new")->Get<runtime::ScreenImage>();
    }
    void ShipImage(const std::string& path, int32_t width, int32_t height) const {
        runtime::Files::Write(shipped + path, runtime::EncodePng(runtime::Image(width, height)));
    }
    /// Clicks at a position relative to the centre of the screen.
    static void ClickAt(float x, float y) {
        const runtime::Vec2 centre = runtime::GraphicsDevice::Current().ScreenSize() / 2;
        runtime::Input::ReportMouse(centre + runtime::Vec2{x, y});
        runtime::Input::ReportKey(runtime::Key::Mouse0, true);
        runtime::Input::ReportKey(runtime::Key::Mouse0, false);
        Frames(2);
    }
};

TEST_F(LoadingScreenTest, TheFakeProgressClimbsAndStopsWhereItsTimeEnds) {
    FirstMeet::Instance().ShowLoading("Wait", false, 6);
    Frames(1, 3);
    EXPECT_EQ(View().lab_prog->text, "50%");
    Frames(1, 2.999);
    EXPECT_EQ(View().lab_prog->text, "99%");
    Frames(1, 1);
    EXPECT_EQ(View().lab_prog->text, "99%");

    FirstMeet::Instance().ShowLoading("Done", true);
    Frames();
    EXPECT_EQ(View().lab_prog->text, "100%");
    EXPECT_EQ(View().bar_loading->Transform().LocalScale().x, 1);
}

TEST_F(LoadingScreenTest, TheTagChoosesTheStyle) {
    const auto barShown = [](int32_t tag) {
        StartConfig::tag = tag;
        FirstMeet::Instance().ShowLoading("Wait", true);
        return View().bar_loading->ActiveAndEnabled();
    };
    EXPECT_TRUE(barShown(0));
    EXPECT_TRUE(barShown(3)) << "The package has no spinner.";
    ShipImage("/Resources/eff_loading/tex_eff_loading_01_02.png", 2, 2);
    EXPECT_FALSE(barShown(3));
    const runtime::Node& spinner = *View().GetNode().Child("eff_loading");
    Frames();
    const float angle = spinner.Transform().LocalEuler().z;
    Frames(5);
    EXPECT_NEAR(spinner.Transform().LocalEuler().z - angle, 18, 0.01);
    EXPECT_TRUE(barShown(0));
    EXPECT_FALSE(spinner.Active());
    EXPECT_FALSE(barShown(2));
    EXPECT_TRUE(View().lab_desc->ActiveAndEnabled());
}

TEST_F(LoadingScreenTest, HidingWaitsForOnePassOfTheMovieUnlessItIsMissingOrDamaged) {
    StartConfig::tag = 2;
    const std::string path = shipped + "/movie/loading.mp4";
    const auto framesUntilHidden = [] {
        FirstMeet::Unload();
        FirstMeet::Instance().ShowLoading("Wait", true);
        FirstMeet::Instance().HideView(0);
        int frames = 0;
        FramesUntil([&frames] { return ++frames, !FirstMeet::Instance().GetNode().Active(); });
        EXPECT_EQ(View().GetNode().Child("movie"), nullptr);
        return frames;
    };
    EXPECT_LE(framesUntilHidden(), 3);
    runtime::Files::WriteText(path, "no movie");
    framesUntilHidden();
    EXPECT_TRUE(log.Contains("cannot be played"));
    MovieWriter{.frames = 25}.Write(path);
    EXPECT_GE(framesUntilHidden(), 50);
    EXPECT_TRUE(log.Contains("play video: " + path));

    FirstMeet::Unload();
    FirstMeet::Instance().ShowLoading("Wait", true);
    EXPECT_FALSE(View().lab_desc->ActiveAndEnabled());
    StartConfig::tag = 0;
    FirstMeet::Instance().ShowLoading("Wait", true);
    EXPECT_TRUE(View().lab_desc->ActiveAndEnabled());
    EXPECT_FALSE(View().GetNode().Child("bgmask")->Active());
}

TEST_F(LoadingScreenTest, TheSpecialBackgroundFallsBackToTheDefaultAndThenToTheBuiltInOne) {
    View();
    FramesUntil([] { return View().img_bg->Enabled(); });
    EXPECT_FALSE(Background().Enabled());

    for (const auto& [name, width] : {std::pair{"default", 4}, {"01", 8}}) {
        ShipImage(std::string("/firstloading/tex_first_loading_") + name + ".jpg", width, 4);
        FirstMeet::Unload();
        FramesUntil([] { return Background().Enabled(); });
        EXPECT_EQ(Background().texture->Width(), width);
    }
}

TEST_F(LoadingScreenTest, TheLoginBackgroundIsCopiedOnce) {
    const std::string copy = writable + "/tex_replace_loginbg.jpg";
    ShipImage("/loginview/tex_replace_loginbg.jpg", 4, 4);
    View();
    FramesUntil([&] { return runtime::Files::Exists(copy); });
    EXPECT_EQ(runtime::Files::Read(copy).at(0), 0xFF) << "The copy is a JPEG file.";

    runtime::Files::WriteText(copy, "replaced");
    Restart();
    FramesUntil([] { return View().img_bg->Enabled(); });
    EXPECT_EQ(runtime::Files::ReadText(copy), "replaced");
}

TEST_F(LoadingScreenTest, HidingWaitsAndUnloadingTakesTheDialogAlong) {
    const runtime::Ref<runtime::Node> node = &FirstMeet::Instance().GetNode();
    FirstMeet::Instance().HideView(0.5f);
    Frames(20);
    EXPECT_TRUE(node->Active());
    Frames(10);
    EXPECT_FALSE(node->Active());

    FirstMeet::UnPackErrorAlert();
    FirstMeet::Unload();
    EXPECT_FALSE(node);
    EXPECT_TRUE(FirstMeet::IsDestory);
    EXPECT_EQ(FirstAlert::Instance, nullptr);
    FirstMeet::Instance();
    EXPECT_FALSE(FirstMeet::IsDestory);
}

TEST_F(LoadingScreenTest, FiveFramesWithATouchUploadTheLogUntilServerSelection) {
    View();
    Frames(1, 4);
    runtime::Input::ReportKey(runtime::Key::Mouse0, true);
    Frames(4);
    EXPECT_FALSE(log.Contains("UpdateLoadClientCLog"));
    Frames();
    EXPECT_TRUE(log.Contains("UpdateLoadClientCLog"));
    log.Clear();
    Global::SetHasEnterSelectServer(true);
    Frames(10);
    EXPECT_FALSE(log.Contains("UpdateLoadClientCLog"));
}

TEST_F(LoadingScreenTest, TheDialogsButtonsAreWhereThePlayerClicks) {
    runtime::GraphicsDevice::Install(std::make_unique<runtime::RecordingDevice>());
    std::string answers;
    const FirstAlertCallback ok = [&] { answers += "ok "; }, cancel = [&] { answers += "cancel "; };
    for (const float x : {139.0f, -139.0f}) {
        FirstAlert::Show("Both", ok, cancel);
        ClickAt(0, -100);
        ClickAt(x, -100);
    }
    FirstAlert::Show("Replaced", cancel);
    FirstAlert::Show("Alone", ok);
    ClickAt(-139, -100);
    ClickAt(0, -100);
    ClickAt(0, -100);
    EXPECT_EQ(answers, "ok cancel ok ");

    FirstMeet::UnPackErrorAlert();
    ClickAt(-139, -100);
    EXPECT_EQ(FirstMeet::FindFailure(), "Failure to extract. Please restart the game!");
}

TEST_F(LoadingScreenTest, TheCountdownPressesOkOnce) {
    int pressed = 0;
    const auto show = [&] {
        FirstAlert::Show(
            "Soon", [&] { ++pressed; }, {}, "Notice", "Go", "", 3);
    };
    Frames();
    show();
    EXPECT_EQ(FirstAlert::Instance->lab_ok_text->text, "Go（3）");
    EXPECT_EQ(FirstMeet::FindFailure(), std::nullopt);
    Frames(29, 0.1);
    EXPECT_EQ(FirstAlert::Instance->lab_ok_text->text, "Go（1）");
    Frames(3, 0.1);
    EXPECT_EQ(pressed, 1);

    show();
    FirstAlert::Instance->OnOkBtnClick();
    Frames(50, 0.1);
    EXPECT_EQ(pressed, 2);
}

TEST_F(LoadingScreenTest, TheSafeAreaPanelScalesItsBackgroundOnlyOnLargeScreens) {
    runtime::Node* node = runtime::Node::Create("Panel");
    node->SetActive(false);
    auto* target = node->Add<runtime::ScreenImage>();
    auto* background = runtime::Node::Create("bg", node)->Add<runtime::ScreenImage>();
    node->Add<SafeAreaPanel>()->bg = background;
    node->SetActive(true);
    for (const auto& [width, height, scale] : {std::tuple{2560, 1440, 2.0f}, {1280, 720, 1.0f}}) {
        runtime::GraphicsDevice::Install(std::make_unique<runtime::RecordingDevice>(width, height));
        Frames();
        EXPECT_EQ(background->Transform().LocalScale().x, scale);
        EXPECT_EQ(target->stretch, (runtime::Vec2{1, 1}));
    }
}

}  // namespace
}  // namespace ZUroz
