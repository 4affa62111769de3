#include "tests/support/FixedFont.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/field/UIColorPicker.h"
#include "ui/controls/popup/UITooltip.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/text/UILabel.h"

namespace {

using namespace LightQz;
using TooltipAndPickerTest = UIInputFixture;

TEST_F(TooltipAndPickerTest, TheTooltipFadesInOnTheScreenAndOutWithItsNode) {
    auto* tooltip = Add<UITooltip>();
    UILabel* label = (tooltip->text = Add<UILabel>(&tooltip->GetNode())).Get();
    label->SetbitmapFont(MakeFixedFont());
    label->SetfontSize(20);
    label->SetoverflowMethod(UIEnum::eOverflow::eResizeFreely);
    tooltip->uiCamera = camera;
    MoveMouse({390, -295});
    EXPECT_EQ(label->GetAlpha(), 0);

    UICamera::ShowTooltip(AddTarget());
    UITooltip::Show("a tip");
    Frames();
    EXPECT_NEAR(label->GetAlpha(), 0.2 * 0.2, 1e-4);
    Pause();
    EXPECT_EQ(tooltip->Transform().LocalPosition().x, 350);
    EXPECT_EQ(tooltip->Transform().LocalPosition().y, -280);

    tooltip->background = Add<UISprite>(&tooltip->GetNode());
    label->Transform().SetLocalPosition({10, -5, 0});
    UITooltip::Show("a tip");
    EXPECT_EQ(tooltip->background->GetLocalSize(), (runtime::Vec2{70, 30}));
    EXPECT_EQ(tooltip->Transform().LocalPosition().x, 330);

    runtime::Destroy(UICamera::tooltipObject());
    Pause();
    EXPECT_FALSE(UITooltip::isVisible());
    EXPECT_EQ(label->GetAlpha(), 0);
}

TEST_F(TooltipAndPickerTest, ThePickerFollowsThePointer) {
    runtime::Node& node = Add<UITexture>()->GetNode();
    node.Get<UITexture>()->SetDimensions(70, 20);
    AddCollider(node);
    auto* picker = node.Add<UIColorPicker>();
    picker->selectionWidget = AddQuad();
    picker->value = {0, 0.99f, 0.99f, 0.5f};
    Frames(2);
    EXPECT_EQ(picker->value.a, 0.5f);
    EXPECT_NEAR(picker->selectionWidget->Transform().LocalPosition().x, -5, 1.1);

    Tap({-15, 0});
    EXPECT_NEAR(picker->value.r + picker->value.b, 0, 0.01);
    EXPECT_NEAR(picker->value.g, 1, 0.01);
    picker->OnPan({0, 3});
    EXPECT_EQ(picker->value, runtime::kWhite);
    EXPECT_NEAR(picker->selectionWidget->Transform().LocalPosition().y, 10, 0.01);
}

}  // namespace
