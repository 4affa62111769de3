/*
 * Turns UI events into plays of a tween group and reports when the group is done. The event
 * handlers decide whether the trigger matches and call Play, which collects the tweens and starts
 * those of the group through PlayOne. OnFinished counts them down and announces the end, while
 * Update separately watches the same tweens to disable the target. mActivated links the two halves
 * of a paired event such as hover in and out.
 */
#include "ui/controls/tween/UIPlayTween.h"

#include <algorithm>

#include "runtime/core/Scope.h"
#include "ui/controls/tween/UITweener.h"
#include "ui/core/WgtTools.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPlayTween>();

namespace LightQz {

static const runtime::Described<UIPlayTween> describedUIPlayTween;

using UIEnum::eTrigger;

void UIPlayTween::Describe(runtime::TypeInfo<UIPlayTween>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIPlayTween")
        .Base<UIPlayTrigger>()
        .Field("tweenTarget", &UIPlayTween::tweenTarget)
        .Field("tweenGroup", &UIPlayTween::tweenGroup)
        .Field("resetIfDisabled", &UIPlayTween::resetIfDisabled)
        .Field("includeChildren", &UIPlayTween::includeChildren)
        .Message("OnPress", &UIPlayTween::OnPress)
        .Message("OnSelect", &UIPlayTween::OnSelect)
        .Message("OnClick", &UIPlayTween::OnClick)
        .Message("OnDoubleClick", &UIPlayTween::OnDoubleClick)
        .Message("OnDragOver", &UIPlayTween::OnDragOver)
        .Message("OnDragOut", &UIPlayTween::OnDragOut);
}

void UIPlayTween::Start() {
    UIPlayTrigger::Start();
    // Play has its own fallback to this node, so it also works before Start has run.
    if (!tweenTarget) {
        tweenTarget = &GetNode();
    }
}

// Triggers.

void UIPlayTween::OnHover(bool isOver) {
    if (!IsTriggeredBy(isOver, eTrigger::eOnHover, eTrigger::eOnHoverTrue, eTrigger::eOnHoverFalse) ||
        isOver == mActivated) {
        return;
    }
    // While the pointer leaves, this node still counts as hovered, so the listener decides once the next one is known.
    const runtime::Node* hovered = UICamera::hoveredObject();
    if (!isOver && hovered != nullptr && hovered->IsBelow(GetNode())) {
        // mActivated stays true here, so the OnHover(false) that the listener sends later still
        // gets past the check above.
        UICamera::RegistOnHover(runtime::Bind<&UIPlayTween::CustomHoverListener>(this));
        return;
    }
    mActivated = isOver && trigger == eTrigger::eOnHover;
    Play(isOver);
}

void UIPlayTween::CustomHoverListener(runtime::Node* /*node*/, bool /*isOver*/, int32_t /*useID*/) {
    const runtime::Node* hovered = UICamera::hoveredObject();
    // Asks for the hovered node instead of using the arguments, so moving from one child to
    // another keeps the hover alive.
    if (hovered == nullptr || !hovered->IsBelow(GetNode())) {
        OnHover(false);
        UICamera::RemoveOnHover(runtime::Bind<&UIPlayTween::CustomHoverListener>(this));
    }
}

void UIPlayTween::OnPress(bool isPressed) {
    if (IsTriggeredBy(isPressed, eTrigger::eOnPress, eTrigger::eOnPressTrue, eTrigger::eOnPressFalse)) {
        // Only the paired trigger sets the flag, which lets OnDragOut play backwards when the
        // pointer is dragged away during a press.
        mActivated = isPressed && trigger == eTrigger::eOnPress;
        Play(isPressed);
    }
}

void UIPlayTween::OnSelect(bool isSelected) {
    if (IsTriggeredBy(isSelected, eTrigger::eOnSelect, eTrigger::eOnSelectTrue, eTrigger::eOnSelectFalse)) {
        mActivated = isSelected && trigger == eTrigger::eOnSelect;
        Play(isSelected);
    }
}

void UIPlayTween::OnClick() {
    if (Enabled() && trigger == eTrigger::eOnClick) {
        Play(true);
    }
}

void UIPlayTween::OnDoubleClick() {
    if (Enabled() && trigger == eTrigger::eOnDoubleClick) {
        Play(true);
    }
}

void UIPlayTween::OnDragOver() {
    if (trigger == eTrigger::eOnHover) {
        // Going through OnHover applies its mActivated check, so dragging over a node that is
        // already hovered does not play again.
        OnHover(true);
    }
}

void UIPlayTween::OnDragOut() {
    if (Enabled() && mActivated) {
        // With the flag cleared, a hover end that follows the drag does not play backwards a
        // second time.
        mActivated = false;
        Play(false);
    }
}

// Playing.

void UIPlayTween::Play(bool forward) {
    mActive = 0;
    runtime::Node* node = tweenTarget ? tweenTarget.Get() : &GetNode();
    if (!node->ActiveInTree()) {
        if (ifDisabledOnPlay != UIEnum::eEnableCondition::eEnableThenPlay) {
            return;
        }
        WgtTools::SetActive(node, true);
    }

    const std::vector<UITweener*> tweens = includeChildren ? node->GetAllBelow<UITweener>() : node->GetAll<UITweener>();
    // Tweens of other groups are kept too, so Update and IsPlaying have to compare tweenGroup
    // again.
    mTweens.assign(tweens.begin(), tweens.end());
    if (tweens.empty() && disableWhenFinished != UIEnum::eDisableCondition::eDoNotDisable) {
        WgtTools::SetActive(tweenTarget.Get(), false);
    }
    // A tween without a duration finishes inside Play, and its callbacks may destroy the others.
    for (const runtime::Ref<UITweener> tween : tweens) {
        if (tween && tween->tweenGroup == tweenGroup) {
            // eReverse flips the request: forward becomes backward and backward becomes forward.
            // Other directions pass it on unchanged.
            PlayOne(*tween, forward != (playDirection == UIEnum::eDirection::eReverse));
        }
    }
}

bool UIPlayTween::IsPlaying() const {
    return std::ranges::any_of(mTweens, [this](const runtime::Ref<UITweener>& tween) {
        return tween && tween->tweenGroup == tweenGroup && tween->ActiveAndEnabled();
    });
}

void UIPlayTween::PlayOne(UITweener& tween, bool forward) {
    // Counted, and the callback added, before the tween plays. If it finished inside Play without
    // being counted, OnFinished would take the count from 0 to -1 and announce nothing.
    ++mActive;
    EventDelegate::AddCallShot(tween.onFinished, runtime::Bind<&UIPlayTween::OnFinished>(this),
                               SelectCallbackId(s_DicFinish, &tween.GetNode()), true);
    // Toggling picks its direction from the tween's own state, so forward and the reset options
    // have no effect.
    if (playDirection == UIEnum::eDirection::eToggle) {
        tween.Toggle();
        return;
    }
    if (resetOnPlay || (resetIfDisabled && !tween.Enabled())) {
        // The direction comes first, because ResetToBeginning uses it to choose the end: factor 0
        // forward, factor 1 in reverse.
        tween.SetDirection(forward);
        tween.ResetToBeginning();
    }
    tween.Play(forward);
}

void UIPlayTween::Update() {
    if (disableWhenFinished == UIEnum::eDisableCondition::eDoNotDisable || mTweens.empty()) {
        return;
    }
    bool endedInDirection = true;
    for (const runtime::Ref<UITweener>& tween : mTweens) {
        if (tween && tween->tweenGroup == tweenGroup) {
            if (tween->Enabled()) {
                // One running tween of the group is enough to wait. The list stays, so the next
                // Update checks again.
                return;
            }
            // The two enums are compared by number, so their values must stay aligned. A single
            // tween that ended in the other direction keeps the target active.
            endedInDirection &= static_cast<int32_t>(tween->direction()) == static_cast<int32_t>(disableWhenFinished);
        }
    }
    // An empty list ends the checks until the next play fills it.
    mTweens.clear();
    if (endedInDirection) {
        WgtTools::SetActive(tweenTarget.Get(), false);
    }
}

void UIPlayTween::OnFinished(int32_t /*useID*/) {
    // The count drops even while another trigger is announcing, but that finish is not announced
    // itself.
    if (--mActive != 0 || current != nullptr) {
        return;
    }
    const runtime::ScopedAssign announcing(current, this);
    AnnounceFinish();
    evenReceiver = nullptr;  // The message is sent after the first finish only.
}

}  // namespace LightQz
