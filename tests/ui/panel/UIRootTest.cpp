/*
 * Checks how a UIRoot derives its virtual height from the screen, which broadcasts reach a
 * receiver in the scene, and how UIScale chooses a font step. The UIRoot tests share the fixture's
 * root and step frames so that changed settings take effect, while the UIScale test needs no
 * scene.
 */
#include "tests/ui/panel/PanelFixture.h"
#include "ui/core/panel/UIScale.h"

namespace {

using UIRootTest = PanelFixture;

TEST_F(UIRootTest, ScalesItsNodeToTheVirtualHeight) {
    using enum UIEnum::eScaling;
    const struct {
        UIEnum::eScaling style;
        bool fitWidth, fitHeight;
        int screenWidth, screenHeight, height;
        // In every landscape row this is height / screenHeight, as in 1536 / 1600 = 0.96. The
        // portrait row differs: its height is 1536 * 1920 / 1080, rounded to 2731, but its
        // adjustment is 1536 / 1920 = 0.8.
        float adjustment;
    } cases[] = {
        {eFlexible, false, true, 1920, 1080, 1080, 1},
        {eFlexible, false, true, 2560, 1600, 1536, 0.96f},
        {eFlexible, false, true, 480, 270, 320, 320 / 270.0f},
        {eFlexible, false, true, 1080, 1920, 2731, 0.8f},
        {eConstrainedOnMobiles, false, true, 1920, 1080, 720, 720 / 1080.0f},
        {eConstrained, true, true, 1024, 768, 960, 1.25f},
        {eConstrained, true, true, 2000, 1000, 720, 0.72f},
        {eConstrained, false, false, 1024, 768, 720, 0.9375f},
        {eConstrained, false, false, 2000, 1000, 640, 0.64f},
        {eConstrained, true, false, 1024, 768, 960, 1.25f},
    };
    UIRoot* uiRoot = root->Get<UIRoot>();
    uiRoot->shrinkPortraitUI = true;
    for (const auto& c : cases) {
        Screen::SetResolution(c.screenWidth, c.screenHeight, false);
        uiRoot->scalingStyle = c.style;
        uiRoot->fitWidth = c.fitWidth;
        uiRoot->fitHeight = c.fitHeight;
        Frames();
        EXPECT_EQ(uiRoot->activeHeight(), c.height);
        EXPECT_FLOAT_EQ(UIRoot::GetPixelSizeAdjustmentForSceneNode(&camera->GetNode()), c.adjustment);
        EXPECT_EQ(root->Transform().LocalScale().y, 2 / static_cast<float>(c.height));
    }
}

class BroadcastReceiver : public Behaviour {
public:
    void OnNews(int32_t number) { received.push_back(number); }
    // Messages are sent by string, so the name given here must match the one the test broadcasts.
    static void Describe(TypeInfo<BroadcastReceiver>& type) {
        type.Name("BroadcastReceiver").Base<Behaviour>().Message("OnNews", &BroadcastReceiver::OnNews);
    }
    std::vector<int32_t> received;
};

TEST_F(UIRootTest, BroadcastsToEnabledRootsAndRefusesAnEmptyParameter) {
    const auto* receiver = Add<BroadcastReceiver>();
    UIRoot::BroadcastParam("OnNews", 1);
    UIRoot::BroadcastParam("OnNews", {});
    EXPECT_TRUE(log.Contains("SendMessage is bugged"));
    root->Get<UIRoot>()->SetEnabled(false);
    UIRoot::BroadcastParam("OnNews", 2);
    EXPECT_THAT(receiver->received, ElementsAre(1));
}

TEST(UIScaleTest, PicksOrInterpolatesSteps) {
    UIScale scale;
    EXPECT_EQ(scale.UpdateAbsSize(1), nullptr);
    scale.AddFontInfo(std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{10, 20, 7}));
    scale.AddFontInfo(std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{20, 30, 8, 0, false}));
    scale.AddFontInfo(std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{30, 90, 9}));
    // Size 15 lies halfway between the first two steps and gives 20 + (30 - 20) / 2 = 25. Size 25
    // stays at 30 because the second step's last argument is false, and size 5 takes the first
    // step unchanged.
    for (const auto& [size, fontSize] : {std::pair{5.0f, 20.0f}, {15, 25}, {25, 30}, {30, 90}}) {
        EXPECT_EQ(scale.UpdateAbsSize(size)->fFontSize, fontSize);
    }
    EXPECT_EQ(scale.UpdateAbsSize(15)->iFontSize, 7);
}

}  // namespace
