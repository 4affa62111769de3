#include "components/collision/Collider2DQuick.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/button/UIButtonScale.h"
#include "ui/core/UIWidget.h"

namespace luaBridge {

namespace {

using LightQz::UIButton;
using LightQz::UIButtonColor;
using LightQz::UIButtonScale;

const auto kUIButtonBridge = WidgetBridge<UIButton>("UIButtonBridge")
                                 // Whether the button looks pressed while a drag from elsewhere passes over it.
                                 .Property("dragHighlight", &UIButton::dragHighlight)
                                 .Property("normalSprite", &UIButton::normalSprite, &UIButton::SetnormalSprite)
                                 .Property("hoverSprite", &UIButton::hoverSprite)
                                 .Property("pressedSprite", &UIButton::pressedSprite)
                                 .Property("disabledSprite", &UIButton::disabledSprite)
                                 // Whether the widget takes the size of each sprite.
                                 .Property("pixelSnap", &UIButton::pixelSnap)
                                 .GetSet("IsEnabled", &UIButton::GetIsEnabled, &UIButton::SetIsEnabled)
                                 .Function("OnDragOver", &UIButton::OnDragOver)
                                 .Function("OnDragOut", &UIButton::OnDragOut)
                                 .Function("OnClick", &UIButton::OnClick)
                                 // (state, immediate): an `eState`. Without the flag, the colour changes gradually.
                                 .Function("SetState", &UIButton::SetState);

/// Resizes the tinted widget and the button's collider. A button without a target stays as it is.
void ResizeButton(UIButtonColor& button, int32_t width, int32_t height) {
    if (!button.tweenTarget) {
        return;
    }
    if (auto* widget = button.tweenTarget->Get<LightQz::UIWidget>()) {
        widget->Setwidth(width);
        widget->Setheight(height);
    }
    if (auto* collider = button.GetNode().Get<LightQz::BoxCollider2DQuick>()) {
        collider->size = {static_cast<float>(width), static_cast<float>(height)};
    }
}

const auto kUIButtonColorBridge = WidgetBridge<UIButtonColor>("UIButtonColorBridge")
                                      .GetSet("IsEnabled", &UIButtonColor::GetIsEnabled, &UIButtonColor::SetIsEnabled)
                                      .Function("ResetDefaultColor", &UIButtonColor::ResetDefaultColor)
                                      .Function("CacheDefaultColor", &UIButtonColor::CacheDefaultColor)
                                      // (state, immediate)
                                      .Function("SetState", &UIButtonColor::SetState)
                                      // (instant)
                                      .Function("UpdateColor", &UIButtonColor::UpdateColor)
                                      // (width, height)
                                      .Function("SetSize", &ResizeButton);

// Despite their names, the two vectors are scales.
const auto kUIButtonScaleBridge = WidgetBridge<UIButtonScale>("UIButtonScaleBridge")
                                      .GetSet("HoverPos", &UIButtonScale::hover)
                                      .GetSet("PressedPos", &UIButtonScale::pressed)
                                      // In seconds.
                                      .GetSet("Duration", &UIButtonScale::duration);

}  // namespace

}  // namespace luaBridge
