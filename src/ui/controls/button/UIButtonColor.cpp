/*
 * Input events and enabling become one of four states, and each state has a colour and a grey flag
 * for the target. The events go through React, which refuses them while the button is disabled,
 * and then through SetState to UpdateColor, which starts a colour tween or sets the widget
 * directly. Initialisation is lazy: the entry points call CacheDefaultColor before they use the
 * target or its normal colour. A grey state held by a script overrides that of the current state
 * until it is reset.
 */
#include "ui/controls/button/UIButtonColor.h"

#include "runtime/graphics/Light.h"
#include "runtime/graphics/Renderer.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/core/UIWidget.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonColor>();

namespace LightQz {

static const runtime::Described<UIButtonColor> describedUIButtonColor;

using UIEnum::eState;

void UIButtonColor::Describe(runtime::TypeInfo<UIButtonColor>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonColor")
        .Base<UIWidgetContainer>()
        .Field("tweenTarget", &UIButtonColor::tweenTarget)
        .Field("hover", &UIButtonColor::hover)
        .Field("hoverGray", &UIButtonColor::hoverGray)
        .Field("pressed", &UIButtonColor::pressed)
        .Field("pressGray", &UIButtonColor::pressGray)
        .Field("disabledColor", &UIButtonColor::disabledColor)
        .Field("disabledGray", &UIButtonColor::disabledGray)
        .Field("duration", &UIButtonColor::duration)
        .Field("mNormalGray", &UIButtonColor::mNormalGray)
        .Message("OnHover", &UIButtonColor::OnHover)
        .Message("OnPress", &UIButtonColor::OnPress)
        .Message("OnDragOver", &UIButtonColor::OnDragOver)
        .Message("OnDragOut", &UIButtonColor::OnDragOut)
        .Message("CacheDefaultColor", &UIButtonColor::CacheDefaultColor)
        .Message("ResetDefaultColor", &UIButtonColor::ResetDefaultColor);
}

void UIButtonColor::OnInit() {
    // Set even without a target, so the search is not repeated and a target assigned later is not
    // examined.
    mInitDone = true;
    if (!tweenTarget) {
        return;
    }
    mWidget = tweenTarget->Get<UIWidget>();
    // A widget takes precedence over a renderer, and a renderer over a light. A renderer without a
    // material is passed over, so a light on the same node can still be used.
    const auto* renderer = tweenTarget->Get<runtime::Renderer>();
    if (mWidget) {
        mStartingColor = mWidget->LoadedColor();
        mWidget->SetgrayState(mHeldGray.value_or(mNormalGray));
    } else if (renderer != nullptr && renderer->SharedMaterial() != nullptr) {
        mStartingColor = renderer->SharedMaterial()->Color();
    } else if (const auto* light = tweenTarget->Get<runtime::Light>()) {
        mStartingColor = light->color;
    } else {
        // Nothing on the node can be tinted. As the target is dropped, the next call of
        // CacheDefaultColor finds none and marks the button as initialised.
        mInitDone = false;
        tweenTarget = nullptr;
        return;
    }
    mDefaultColor = mStartingColor;
}

void UIButtonColor::CacheDefaultColor() {
    if (!mInitDone) {
        OnInit();
    }
}

runtime::Color UIButtonColor::defaultColor() {
    CacheDefaultColor();
    return mDefaultColor;
}

void UIButtonColor::SetdefaultColor(runtime::Color value) {
    CacheDefaultColor();
    mDefaultColor = value;
    const eState shown = mState;
    mState = eState::eDisabled;  // SetState ignores the state that is already set.
    // A hovered button is repainted in its hover colour. A disabled one is not repainted, which is
    // fine because its colour does not depend on the default.
    SetState(shown, false);
}

void UIButtonColor::ResetDefaultColor() {
    CacheDefaultColor();
    SetdefaultColor(mStartingColor);
}

void UIButtonColor::SetnormalGray(bool value) {
    mHeldGray.reset();
    // The exchange stores the new flag in every case, but the widget is touched only if the flag
    // changed and the normal state is showing.
    if (std::exchange(mNormalGray, value) != value && mState == eState::eNormal && mWidget) {
        mWidget->SetgrayState(value);
    }
}

void UIButtonColor::HoldGray(bool value) {
    if (GetIsEnabled() || duration > 0) {  // With a duration, the disabled state has no grey state of its own.
        // This only stores the flag. OnInit and UpdateColor are what pass it to the widget.
        mHeldGray = value;
    }
}

// States.

void UIButtonColor::SetState(eState newState, bool immediate) {
    CacheDefaultColor();
    if (newState != mState) {
        if (newState == eState::eDisabled) {
            mHeldGray.reset();
        }
        // LookOfState reads mState, so it has to change before the colour is updated.
        mState = newState;
        UpdateColor(immediate);
    }
}

auto UIButtonColor::LookOfState() const -> Look {
    switch (mState) {
        case eState::eHover: return {hover, hoverGray};
        case eState::ePressed: return {pressed, pressGray};
        case eState::eDisabled: return {disabledColor, disabledGray};
        default: return {mDefaultColor, mNormalGray};
    }
}

void UIButtonColor::UpdateColor(bool instant) {
    CacheDefaultColor();
    if (!tweenTarget) {
        return;
    }
    const Look look = LookOfState();
    // The tween carries the colour alone, so the grey state stays as it is on this path.
    if (duration > 0) {
        TweenColor* tween = TweenColor::Begin(*tweenTarget, duration, look.color);
        if (instant && tween != nullptr) {
            tween->SetCurrentValueToEnd();
            tween->SetEnabled(false);
        }
    } else if (mWidget) {
        mWidget->Setcolor(look.color);
        mWidget->SetgrayState(mHeldGray.value_or(look.gray));
    }
}

// Events.

void UIButtonColor::React(eState newState) {
    if (GetIsEnabled()) {
        // This must precede the test of tweenTarget, because OnInit clears a target that cannot be
        // tinted.
        CacheDefaultColor();
        if (tweenTarget) {
            SetState(newState, false);
        }
    }
}

void UIButtonColor::OnHover(bool isOver) {
    React(isOver ? eState::eHover : eState::eNormal);
}

void UIButtonColor::OnPress(bool isPressed) {
    if (UICamera::currentTouch == nullptr) {
        return;
    }
    if (isPressed) {
        React(eState::ePressed);
        return;
    }
    const UIEnum::eControlScheme scheme = UICamera::currentScheme();
    // After a release, a mouse that is still over the button returns it to hover, and so does a
    // controller, without the highlight test. Any other scheme goes to normal, because a lifted
    // finger leaves nothing hovering.
    const bool hovers = scheme == UIEnum::eControlScheme::eController ||
                        (scheme == UIEnum::eControlScheme::eMouse && UICamera::IsHighlighted(&GetNode()));
    React(hovers && UICamera::currentTouch->current == &GetNode() ? eState::eHover : eState::eNormal);
}

void UIButtonColor::Start() {
    if (!GetIsEnabled()) {
        // Immediate, so that the button does not visibly fade from its normal colour when it first
        // appears.
        SetState(eState::eDisabled, true);
    }
}

void UIButtonColor::OnEnable() {
    if (mInitDone) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    }
    // A touch that is already under way is caught up with here, and a press on this node takes
    // precedence over mere hovering.
    if (const PointerRecord touch = UICamera::currentTouch) {
        if (touch->pressed == &GetNode()) {
            OnPress(true);
        } else if (touch->current == &GetNode()) {
            OnHover(true);
        }
    }
}

void UIButtonColor::OnDisable() {
    if (!Enabled()) {  // Otherwise, only its view was hidden.
        mHeldGray.reset();
    }
    if (!mInitDone || mState == eState::eNormal) {
        return;
    }
    // SetState is called directly, because React would ignore a button that is disabled.
    SetState(eState::eNormal, true);
    // With a duration of 0, SetState does not touch a tween, so one that was begun earlier is
    // stopped here at the normal colour.
    if (auto* tween = tweenTarget ? UITweener::Begun<TweenColor>(*tweenTarget) : nullptr) {
        tween->Setvalue(mDefaultColor);
        tween->SetEnabled(false);
    }
}

}  // namespace LightQz
