#include "ui/controls/toggle/UIToggle.h"

#include <algorithm>

#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Scope.h"
#include "ui/controls/play/ActiveAnimation.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIToggle>();

namespace LightQz {

static const runtime::Described<UIToggle> describedUIToggle;

namespace {

constexpr float kToggleFadeSeconds = 0.15f;

std::vector<UIToggle*>& EnabledToggles() {
    static auto& toggles = *new std::vector<UIToggle*>;
    return toggles;
}

/// Returns the tween, or all tweens of its group on and below its node.
std::vector<runtime::Ref<UITweener>> TweensPlayedWith(UITweener& tween) {
    if (tween.tweenGroup == 0) {
        return {&tween};
    }
    std::vector<runtime::Ref<UITweener>> tweens;
    for (UITweener* other : tween.GetNode().GetAllBelow<UITweener>(true)) {
        if (other->tweenGroup == tween.tweenGroup) {
            tweens.emplace_back(other);
        }
    }
    return tweens;
}

}  // namespace

void UIToggle::Describe(runtime::TypeInfo<UIToggle>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIToggle")
        .Base<UIWidgetContainer>()
        .Field("group", &UIToggle::group)
        .Field("activeSprite", &UIToggle::activeSprite)
        .Field("invertSpriteState", &UIToggle::invertSpriteState)
        .Field("activeAnimation", &UIToggle::activeAnimation)
        .Field("animator", &UIToggle::animator)
        .Field("tween", &UIToggle::tween)
        .Field("startsActive", &UIToggle::startsActive)
        .Field("startsChecked", &UIToggle::startsChecked)
        .Field("instantTween", &UIToggle::instantTween)
        .Field("optionCanBeNone", &UIToggle::optionCanBeNone)
        .Field("onChange", &UIToggle::onChange)
        .Field("evenReceiver", &UIToggle::evenReceiver)
        .Field("functionName", &UIToggle::functionName)
        .Field("checkSprite", &UIToggle::checkSprite)
        .Field("checkAnimation", &UIToggle::checkAnimation)
        .Message("OnClick", &UIToggle::OnClick)
        .Computed("value", &UIToggle::value, &UIToggle::Setvalue);
}

const std::vector<UIToggle*>& UIToggle::list() {
    return EnabledToggles();
}

UIToggle* UIToggle::GetActiveToggle(int32_t group) {
    const auto found = std::ranges::find_if(
        list(), [group](const UIToggle* toggle) { return toggle->group == group && toggle->mIsActive; });
    return found != list().end() ? *found : nullptr;
}

void UIToggle::OnEnable() {
    EnabledToggles().push_back(this);
}

void UIToggle::OnDisable() {
    std::erase(EnabledToggles(), this);
}

void UIToggle::Start() {
    if (std::exchange(mStarted, true)) {
        return;
    }
    startsActive |= std::exchange(startsChecked, false);
    if (IsOutranked()) {
        startsActive = false;
    }
    mIsActive = !startsActive;
    const runtime::ScopedAssign instant(instantTween, true);
    Set(startsActive, true);
}

bool UIToggle::IsOutranked() const {
    return group != 0 && std::ranges::any_of(list(), [this](const UIToggle* other) {
               return other->group == group && !other->mStarted && other->mChoice > mChoice;
           });
}

bool UIToggle::isColliderEnabled() const {
    return UICamera::HasCollider(&GetNode());
}

void UIToggle::OnClick() {
    if (Enabled() && isColliderEnabled() && UICamera::currentTouchID != UICamera::kRightButton) {
        Setvalue(!value());
    }
}

// The state.

void UIToggle::Setvalue(bool state) {
    if (!mStarted) {
        ChooseStart(state);
    } else if (state || group == 0 || optionCanBeNone) {
        Set(state, true);
    }
}

void UIToggle::ChooseStart(bool state) {
    static int32_t choices = 0;
    startsActive = state;
    mChoice = state ? ++choices : 0;
}

void UIToggle::Set(bool state, bool notify) {
    if (validator && !validator(state)) {
        return;
    }
    if (!mStarted) {
        ChooseStart(state);
        mIsActive = state;
        FadeSprite(true);
        return;
    }
    if (state == mIsActive) {
        return;
    }
    if (state && group != 0) {
        SwitchOffOthers();
    }
    mIsActive = state;
    FadeSprite(SkipsTransitions());
    if (notify && current == nullptr) {
        Announce();
    }
    PlayTransition(SkipsTransitions());
}

void UIToggle::SwitchOffOthers() {
    const std::vector<UIToggle*>& toggles = list();
    for (std::size_t i = 0; i < toggles.size();) {
        const std::size_t count = toggles.size();
        if (toggles[i] != this && toggles[i]->group == group) {
            toggles[i]->Set(false, true);
        }
        i = toggles.size() == count ? i + 1 : 0;  // A handler may have enabled or disabled toggles.
    }
    // Hidden toggles are not in the list. Those beside this one belong to it, while other views may use the same group.
    // One that has never been shown takes over when it starts.
    if (const runtime::Node* parent = GetNode().Parent()) {
        std::vector<runtime::Ref<UIToggle>> hidden;
        for (const runtime::Node* sibling : parent->Children()) {
            auto* toggle = sibling->Get<UIToggle>();
            if (toggle != nullptr && toggle != this && toggle->group == group && toggle->mStarted &&
                !toggle->ActiveAndEnabled()) {
                hidden.emplace_back(toggle);
            }
        }
        for (const runtime::Ref<UIToggle>& toggle : hidden) {
            if (toggle) {
                toggle->Set(false, true);
            }
        }
    }
}

void UIToggle::Announce() {
    const runtime::ScopedAssign announcing(current, this);
    if (EventDelegate::IsValid(onChange)) {
        EventDelegate::Execute(onChange);
    } else if (evenReceiver && !functionName.empty()) {
        evenReceiver->Send(functionName, mIsActive);
    }
}

// The look.

bool UIToggle::SkipsTransitions() const {
    return instantTween || !WgtTools::IsActive(this);
}

void UIToggle::FadeSprite(bool instant) {
    if (!activeSprite) {
        return;
    }
    const float alpha = mIsActive != invertSpriteState ? 1 : 0;
    if (!instant) {
        mFade = TweenAlpha::Begin(activeSprite->GetNode(), kToggleFadeSeconds, alpha);
        return;
    }
    if (mFade) {
        mFade->SetEnabled(false);  // It would end on the previous state.
    }
    activeSprite->SetAlpha(alpha);
}

void UIToggle::PlayTransition(bool instant) {
    if (animator || activeAnimation) {
        const auto direction = mIsActive ? UIEnum::eDirection::eForward : UIEnum::eDirection::eReverse;
        constexpr auto kEnable = UIEnum::eEnableCondition::eIgnoreDisabledState;
        constexpr auto kDisable = UIEnum::eDisableCondition::eDoNotDisable;
        ActiveAnimation* play =
            animator ? ActiveAnimation::PlayAnimtorNameDirInfo(*animator, "", direction, kEnable, kDisable, false)
                     : ActiveAnimation::PlayAnimNameDirInfo(*activeAnimation, "", direction, kEnable, kDisable, false);
        if (play != nullptr && instant) {
            play->Finish();
        }
    } else if (tween) {
        // A tween may finish inside Play, and its callbacks may destroy the others.
        for (const runtime::Ref<UITweener>& each : TweensPlayedWith(*tween)) {
            if (UITweener* live = each.Get()) {
                live->Play(mIsActive);
                if (instant) {
                    live->SettweenFactor(mIsActive ? 1 : 0);
                }
            }
        }
    }
}

}  // namespace LightQz
