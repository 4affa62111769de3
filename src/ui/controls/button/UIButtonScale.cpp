#include "ui/controls/button/UIButtonScale.h"

#include <algorithm>

#include "ui/controls/tween/TweenScale.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonScale>();

namespace LightQz {

static const runtime::Described<UIButtonScale> describedUIButtonScale;

void UIButtonScale::Describe(runtime::TypeInfo<UIButtonScale>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonScale")
        .Base<StreamDataBehaviour>()
        .Field("tweenTarget", &UIButtonScale::tweenTarget)
        .Field("hover", &UIButtonScale::hover)
        .Field("pressed", &UIButtonScale::pressed)
        .Field("duration", &UIButtonScale::duration)
        .Message("OnPress", &UIButtonScale::OnPress);
}

void UIButtonScale::Start() {
    if (!std::exchange(mStarted, true)) {
        if (!tweenTarget) {
            tweenTarget = &Transform();
        }
        mScale = tweenTarget->LocalScale();
    }
}

void UIButtonScale::OnPress(bool isPressed) {
    if (!Enabled()) {
        return;
    }
    Start();
    mPressed = isPressed;
    if (isPressed && tweenTarget) {
        const runtime::Vec3 target = runtime::Scale(mScale, pressed);
        const float whole = runtime::Length(target - mScale);
        const float remaining = runtime::Length(target - tweenTarget->LocalScale());
        m_EffectState = EffectState::Pressing;
        ScaleTo(target, remaining < whole ? duration * remaining / whole : duration);
    }
}

void UIButtonScale::LateUpdate() {
    if (m_EffectState == EffectState::Idle || runtime::Time::Now() < mEndTime) {
        return;
    }
    if (m_EffectState == EffectState::Hovered) {
        if (!UICamera::IsHighlighted(&GetNode())) {
            m_EffectState = EffectState::Idle;
            // The scale may have been changed in the meantime, or a tween may have begun to change it.
            const auto* tween = tweenTarget ? UITweener::Begun<TweenScale>(tweenTarget->GetNode()) : nullptr;
            if (tween != nullptr && !tween->Enabled() && tweenTarget->LocalScale() == runtime::Scale(mScale, hover)) {
                ScaleTo(mScale, duration);
            }
        }
    } else if (m_EffectState == EffectState::Releasing) {
        const runtime::Vec3 released = ReleasedScale();
        m_EffectState = released != mScale ? EffectState::Hovered : EffectState::Idle;
        ScaleTo(released, 0);
    } else if (mPressed) {
        m_EffectState = EffectState::Held;
    } else {
        m_EffectState = EffectState::Releasing;
        ScaleTo(ReleasedScale(), duration);
    }
}

void UIButtonScale::OnFocus(bool hasFocus) {
    if (!hasFocus && Enabled() && m_EffectState == EffectState::Held) {
        ScaleTo(mScale, 0);
    }
}

void UIButtonScale::OnDisable() {
    // A node that was deactivated while it was pressed never receives the release.
    m_EffectState = EffectState::Idle;
    if (auto* tween = mStarted && tweenTarget ? UITweener::Begun<TweenScale>(tweenTarget->GetNode()) : nullptr) {
        tween->Setvalue(mScale);
        tween->SetEnabled(false);
    }
}

runtime::Vec3 UIButtonScale::ReleasedScale() const {
    return UICamera::IsHighlighted(&GetNode()) ? runtime::Scale(mScale, hover) : mScale;
}

void UIButtonScale::ScaleTo(runtime::Vec3 scale, float seconds) {
    mEndTime = runtime::Time::Now() + seconds;
    if (TweenScale* tween = tweenTarget ? TweenScale::Begin(tweenTarget->GetNode(), seconds, scale) : nullptr) {
        tween->method = UIEnum::eUITweenerMethod::eEaseInOut;
    }
}

}  // namespace LightQz
