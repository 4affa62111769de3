/*
 * Checks progress bars, sliders and scroll bars: how a value is stepped, clamped and announced,
 * how it cuts the foreground and places the thumb, and how touches, pans and keys turn into a
 * value. AddBar builds the parts and records announcements and releases. Positions count from the
 * centre of a bar 400 pixels long, so x gives the value (x + 200) / 400.
 */
#include <gmock/gmock.h>

#include "runtime/core/Scope.h"
#include "runtime/platform/Settings.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/controls/toggle/UISavedOption.h"
#include "ui/core/image/UISprite.h"

namespace {

using namespace LightQz;
using runtime::Vec3;
using runtime::Vec4;
using testing::ElementsAre;
using testing::FloatNear;
using UIEnum::eFillDirection;

class UISliderTest : public UIInputFixture {
protected:
    /// A bar of 400 by 40 pixels at the centre, with a thumb of 40 by 40. It starts in the next frame.
    template <class Bar>
    Bar* AddBar(float value) {
        Bar* bar = Add<Bar>();
        const auto addPart = [&](int width, int depth) {
            QuadWidget* part = AddQuad(&bar->GetNode(), {}, depth);
            part->SetDimensions(width, 40);
            return part;
        };
        background = addPart(400, 0);
        foreground = addPart(400, 1);
        thumb = &addPart(40, 2)->Transform();
        AddCollider(background->GetNode());
        bar->SetbackgroundWidget(background);
        bar->SetforegroundWidget(foreground);
        bar->thumb = thumb;
        // Set before the callback is attached, so the first announcement comes from the start of
        // the bar.
        bar->SetValue(value);
        EventDelegate::SetCallback(bar->onChange,
                                   [this](int32_t) { announced.push_back(UIProgressBar::current->Value()); });
        bar->RegistonDragFinished([this](int32_t) { ++releases; });
        return bar;
    }

    QuadWidget *background = nullptr, *foreground = nullptr;
    runtime::Transform* thumb = nullptr;
    std::vector<float> announced;
    int releases = 0;
};

TEST_F(UISliderTest, AnnouncesOnlyRealChangesOfTheSteppedValue) {
    auto* bar = AddBar<UIProgressBar>(0.3f);
    bar->numberOfSteps = 5;
    Frames();
    bar->Start();
    bar->SetValue(0.26f);
    bar->SetValue(0.375f);
    bar->Set(0.625f, true);  // A half rounds to the even step.
    bar->Set(0.75f, false);
    bar->SetValue(7);
    bar->numberOfSteps = 0;
    bar->SetValueForce(1.5f, true);
    bar->GetNode().SetActive(false);
    bar->SetValue(0);
    // Five steps lie 0.25 apart: 0.3 snaps to 0.25, 0.26 changes nothing, and 0.375 is step 1.5,
    // which rounds to 2 and gives 0.5. The silent 0.75 is missing, 7 is clamped to 1, the forced
    // 1.5 passes unclamped, and the inactive bar stays quiet.
    EXPECT_THAT(announced, ElementsAre(0.25f, 0.5f, 1, 1.5f));
}

TEST_F(UISliderTest, CutsTheForegroundAndMovesTheThumbInEachDirection) {
    auto* bar = AddBar<UIProgressBar>(0.25f);
    Frames();
    // A scale of zero cannot be inverted, so the thumb has to be placed in local coordinates
    // rather than converted back from world ones.
    bar->Transform().SetLocalScale({});  // Such as that of a window which grows when it opens.
    const std::tuple<eFillDirection, Vec4, Vec3> cases[] = {
        {eFillDirection::eRightToLeft, {0.75f, 0, 1, 1}, {100, 0, 0}},
        {eFillDirection::eBottomToTop, {0, 0, 1, 0.25f}, {0, -10, 0}},
        {eFillDirection::eTopToBottom, {0, 0.75f, 1, 1}, {0, 10, 0}},
        {eFillDirection::eLeftToRight, {0, 0, 0.25f, 1}, {-100, 0, 0}},
    };
    // A quarter of 400 pixels is 100, so the thumb stands at -200 + 100 from the left or 200 - 100
    // from the right. Vertically a quarter of 40 is 10, counted from -20 or 20.
    for (const auto& [direction, region, position] : cases) {
        bar->SetfillDirection(direction);
        EXPECT_EQ(foreground->drawRegion(), region);
        EXPECT_EQ(thumb->LocalPosition(), position);
    }
    bar->SetValue(0);
    EXPECT_FALSE(foreground->Enabled());
    bar->SetValue(0.001f);
    EXPECT_TRUE(foreground->Enabled());

    auto* filled = Add<UISprite>(&bar->GetNode());
    filled->SetSpriteType(UIEnum::eUISpriteType::eFilled);
    filled->SetfillDirection(UIEnum::eUISpriteFillDirection::eHorizontal);
    bar->SetfillDirection(eFillDirection::eTopToBottom);
    bar->SetforegroundWidget(filled);
    Frames();
    // A filled sprite takes the value as its fill amount; the bar turns its fill direction to
    // match and inverts it for top to bottom.
    EXPECT_EQ(filled->fillDirection(), UIEnum::eUISpriteFillDirection::eVertical);
    EXPECT_TRUE(filled->invert());
    EXPECT_EQ(filled->fillAmount(), 0.001f);
}

TEST_F(UISliderTest, TheBackgroundJumpsAndTheThumbKeepsItsDistanceToTheFinger) {
    auto* slider = AddBar<UISlider>(0.5f);
    AddCollider(thumb->GetNode());
    Frames(2);
    Tap({-100, 0});
    EXPECT_NEAR(slider->Value(), 0.25f, 1e-3);
    EXPECT_EQ(releases, 1);

    Pause();
    // The finger lands 12 pixels to the right of the thumb's centre, and that distance is kept: at
    // 112 the centre is at 100, which is 0.75.
    Touch(Phase::Began, {-88, 0});
    EXPECT_NEAR(slider->Value(), 0.25f, 1e-3);
    Touch(Phase::Moved, {112, 0});
    EXPECT_NEAR(slider->Value(), 0.75f, 1e-3);
    // The finger has left the bar, yet the drag goes on: the value stops at 1 and the release is
    // still reported.
    Touch(Phase::Moved, {390, 200});
    Touch(Phase::Ended, {390, 200});
    EXPECT_EQ(slider->Value(), 1);
    EXPECT_EQ(releases, 2);

    Pause();
    slider->Setalpha(0);
    Tap({-100, 0});
    EXPECT_EQ(slider->Value(), 1);
}

TEST_F(UISliderTest, ADraggedValueIsSavedWhenTheDragEnds) {
    const runtime::ScopeExit cleanUp([] { runtime::Settings::Clear(); });
    auto* slider = AddBar<UISlider>(0.5f);
    slider->GetNode().Add<UISavedOption>()->keyName = "volume";
    const auto saved = [] { return runtime::Settings::Float("volume", -1); };
    Frames(2);
    // Deactivation in the middle of a drag has to save the value just as a release does. That pass
    // leaves the slider inactive, so it comes last.
    for (const bool released : {true, false}) {
        slider->SetValue(0.125f);
        EXPECT_EQ(saved(), 0.125f);
        Touch(Phase::Began, {});
        Touch(Phase::Moved, {100, 0});
        EXPECT_EQ(saved(), 0.125f);
        if (released) {
            Touch(Phase::Ended, {100, 0});
        } else {
            slider->GetNode().SetActive(false);
        }
        EXPECT_NEAR(saved(), 0.75f, 1e-3);
        Pause();
    }
}

TEST_F(UISliderTest, PansOnlyWithAnEnabledCollider) {
    auto* slider = AddBar<UISlider>(0.5f);
    slider->SetfillDirection(eFillDirection::eTopToBottom);
    // The collider that AddBar puts on the background is not enough for a pan; it works once the
    // foreground has one. A vertical bar then takes the y of 0.25 and ignores the x.
    slider->OnPan({1, 0.25f});
    EXPECT_EQ(slider->Value(), 0.5f);
    AddCollider(foreground->GetNode());
    slider->OnPan({1, 0.25f});
    EXPECT_EQ(slider->Value(), 0.25f);
}

TEST_F(UISliderTest, AHandlerMayDestroyTheSliderDuringADrag) {
    auto* slider = AddBar<UISlider>(0.5f);
    Frames(2);
    EventDelegate::SetCallback(slider->onChange, [](int32_t) { runtime::Destroy(&UIProgressBar::current->GetNode()); });
    Touch(Phase::Began, {-100, 0});
    Touch(Phase::Moved, {100, 0});
    Touch(Phase::Ended, {100, 0});
    // The slider is gone before the finger lifts, so no release is reported, and `current` must
    // not keep pointing to it.
    EXPECT_EQ(releases, 0);
    EXPECT_EQ(UIProgressBar::current, nullptr);
}

TEST_F(UISliderTest, AScrollBarMovesItsForegroundAlongTheTrack) {
    auto* bar = AddBar<UIScrollBar>(0);
    AddCollider(foreground->GetNode());
    Frames(2);
    Tap({100, 0});
    EXPECT_EQ(bar->Value(), 0);  // The bar fills the track.

    bar->SetbarSize(0.5f);
    EXPECT_EQ(foreground->drawRegion(), (Vec4{0, 0, 0.5f, 1}));
    Pause();
    Touch(Phase::Began, {-150, 0});
    Touch(Phase::Moved, {0, 0});
    Touch(Phase::Ended, {0, 0});
    // With a size of 0.5 the foreground can travel 200 of the 400 pixels, so a drag of 150 gives
    // 0.75. It then spans -50 to 150, and the thumb sits in its middle at 50.
    EXPECT_THAT(announced, ElementsAre(0, 0, FloatNear(0.75f, 1e-3)));
    EXPECT_EQ(thumb->LocalPosition().x, 50);

    bar->SetValue(0);
    bar->SetfillDirection(eFillDirection::eTopToBottom);
    EXPECT_EQ(foreground->drawRegion(), (Vec4{0, 0.5f, 1, 1}));
}

TEST_F(UISliderTest, OlderDataIsConvertedAtTheStart) {
    constexpr int horizontal = 0, vertical = 1;
    using Data = std::map<std::string, runtime::Value>;
    const auto convert = [](auto* bar, const Data& data) {
        for (const auto& [field, value] : data) {
            // The fields are written by name through reflection before the first frame, in which
            // the bar starts and converts them.
            bar->ExactType().FindField(field)->Set(bar, value);
        }
        Frames();
        return std::pair(bar->Value(), bar->fillDirection());
    };
    EXPECT_EQ(convert(Add<UISlider>(), Data{{"rawValue", 0.25f}, {"direction", vertical}}),
              std::pair(0.25f, eFillDirection::eBottomToTop));
    EXPECT_EQ(convert(Add<UISlider>(), Data{{"mInverted", true}, {"direction", horizontal}}),
              std::pair(1.0f, eFillDirection::eRightToLeft));
    // Vertical older data means bottom to top for a slider but top to bottom for a scroll bar.
    EXPECT_EQ(convert(Add<UIScrollBar>(), Data{{"mScroll", 0.75f}, {"mDir", vertical}}),
              std::pair(0.75f, eFillDirection::eTopToBottom));
}

TEST_F(UISliderTest, ThePanAxisOfTheControllerMovesIt) {
    auto* slider = AddBar<UISlider>(0.5f);
    AddCollider(foreground->GetNode());
    AddCollider(slider->GetNode());
    slider->GetNode().Add<UIKeyNavigation>()->startsSelected = true;
    Frames();
    // With the usual axis name cleared, the horizontal key reaches the slider as a pan alone.
    eventCamera->horizontalAxisName.clear();
    eventCamera->horizontalPanAxisName = "Horizontal";
    SetKey('d', true);
    Frames(4);
    EXPECT_NEAR(slider->Value(), 0.6f, 0.021f);
}

}  // namespace
