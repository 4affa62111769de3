/*
 * Turns hover, press, selection, click and drag messages into plays of a clip or an animator
 * state. The handlers filter by trigger, and some by pointer, and end in Play, which picks the
 * target, works out the direction and hands over to ActiveAnimation. That component advances the
 * time itself, which is why Start disables what it is going to animate. When the play ends, a
 * callback left there returns through OnFinished and leads to AnnounceFinish.
 */
#include "ui/controls/play/UIPlayAnimation.h"

#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Scope.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/play/ActiveAnimation.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPlayAnimation>();

namespace LightQz {

static const runtime::Described<UIPlayAnimation> describedUIPlayAnimation;

using UIEnum::eTrigger;

namespace {

/// Older data stores this direction in place of eForward.
constexpr int32_t kOldForwardDirection = -2;

// Excludes just the right and middle buttons, so every other touch ID passes.
bool IsPrimaryPointer() {
    return UICamera::currentTouchID != UICamera::kRightButton && UICamera::currentTouchID != UICamera::kMiddleButton;
}

}  // namespace

void UIPlayAnimation::Describe(runtime::TypeInfo<UIPlayAnimation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIPlayAnimation")
        .Base<UIPlayTrigger>()
        .Field("target", &UIPlayAnimation::target)
        .Field("animator", &UIPlayAnimation::animator)
        .Field("clipName", &UIPlayAnimation::clipName)
        .Field("loopEnable", &UIPlayAnimation::loopEnable)
        .Field("clearSelection", &UIPlayAnimation::clearSelection)
        .Message("OnPress", &UIPlayAnimation::OnPress)
        .Message("OnSelect", &UIPlayAnimation::OnSelect)
        .Message("OnClick", &UIPlayAnimation::OnClick)
        .Message("OnDoubleClick", &UIPlayAnimation::OnDoubleClick)
        .Message("OnDragOver", &UIPlayAnimation::OnDragOver)
        .Message("OnDragOut", &UIPlayAnimation::OnDragOut)
        .Message("OnDrop", &UIPlayAnimation::OnDrop)
        .Message("PlayForward", &UIPlayAnimation::PlayForward)
        .Message("PlayReverse", &UIPlayAnimation::PlayReverse);
}

void UIPlayAnimation::Wake() {
    UIPlayTrigger::Wake();
    // The button's setting is read once here, so a later change on the button does not reach this
    // component.
    if (const auto* button = GetNode().Get<UIButton>()) {
        dragHighlight = button->dragHighlight;
    }
}

void UIPlayAnimation::Start() {
    UIPlayTrigger::Start();
    if (!target && !animator) {
        animator = GetNode().GetBelow<runtime::Animator>();
    }
    if (animator) {
        animator->SetEnabled(false);
        return;
    }
    if (!target) {
        target = GetNode().GetBelow<runtime::ClipPlayer>();
    }
    if (target) {
        target->SetEnabled(false);
    }
}

// Triggers.

bool UIPlayAnimation::dualState() const {
    // The result is also passed to Play as onlyIfDifferent. Two-way triggers therefore ignore a
    // repeated message, while one-way triggers play on each one.
    return trigger == eTrigger::eOnHover || trigger == eTrigger::eOnPress;
}

void UIPlayAnimation::OnHover(bool isOver) {
    if (IsTriggeredBy(isOver, eTrigger::eOnHover, eTrigger::eOnHoverTrue, eTrigger::eOnHoverFalse)) {
        Play(isOver, dualState());
    }
}

void UIPlayAnimation::OnPress(bool isPressed) {
    if (IsPrimaryPointer() &&
        IsTriggeredBy(isPressed, eTrigger::eOnPress, eTrigger::eOnPressTrue, eTrigger::eOnPressFalse)) {
        Play(isPressed, dualState());
    }
}

void UIPlayAnimation::OnSelect(bool isSelected) {
    if (IsTriggeredBy(isSelected, eTrigger::eOnSelect, eTrigger::eOnSelectTrue, eTrigger::eOnSelectFalse)) {
        Play(isSelected, dualState());
    }
}

void UIPlayAnimation::OnClick() {
    if (Enabled() && IsPrimaryPointer() && trigger == eTrigger::eOnClick) {
        Play(true, false);
    }
}

void UIPlayAnimation::OnDoubleClick() {
    if (Enabled() && IsPrimaryPointer() && trigger == eTrigger::eOnDoubleClick) {
        Play(true, false);
    }
}

bool UIPlayAnimation::IsBeingDragged() const {
    return UICamera::currentTouch != nullptr && UICamera::currentTouch->dragged == &GetNode();
}

void UIPlayAnimation::OnDragOver() {
    // A pointer dragged onto the node plays forward if the drag began on this very node. Any other
    // drag needs dragHighlight and the press trigger.
    if (Enabled() && dualState() && (IsBeingDragged() || (dragHighlight && trigger == eTrigger::eOnPress))) {
        PlayForward();
    }
}

void UIPlayAnimation::OnDragOut() {
    // A node that is still highlighted keeps its forward state when the drag leaves it.
    if (Enabled() && dualState() && !UICamera::IsHighlighted(&GetNode())) {
        PlayReverse();
    }
}

void UIPlayAnimation::OnDrop() {
    // Undoes the forward play after something else has been dropped on this node. A drop of the
    // node on itself is left alone.
    if (Enabled() && trigger == eTrigger::eOnPress && !IsBeingDragged()) {
        PlayReverse();
    }
}

// Playing.

void UIPlayAnimation::Play(bool forward, bool onlyIfDifferent) {
    // Looked up again at each play while both are missing, so an animation added below the node
    // after Start is still found.
    if (!target && !animator) {
        target = GetNode().GetBelow<runtime::ClipPlayer>();
        animator = target ? nullptr : GetNode().GetBelow<runtime::Animator>();
    }
    // The missing animation is tested first, so mActivated changes only if there is something to
    // play. With onlyIfDifferent, a second forward call finds true stored and returns; without it,
    // the stored value is neither read nor changed.
    if ((!target && !animator) || (onlyIfDifferent && std::exchange(mActivated, forward) == forward)) {
        return;
    }
    if (clearSelection && UICamera::selectedObject() == &GetNode()) {
        UICamera::SetselectedObject(nullptr);
    }
    // Must precede the negation below, which would turn the old -2 into 2 instead of the opposite
    // direction.
    if (static_cast<int32_t>(playDirection) == kOldForwardDirection) {
        playDirection = UIEnum::eDirection::eForward;
    }
    const UIEnum::eDirection direction =
        forward ? playDirection : UIEnum::Direction::IntToType(-UIEnum::Direction::TypeToInt(playDirection));

    ActiveAnimation* play = nullptr;
    if (target) {
        play = ActiveAnimation::PlayAnimNameDirInfo(*target, clipName, direction, ifDisabledOnPlay, disableWhenFinished,
                                                    loopEnable);
    } else if (animator) {
        play = ActiveAnimation::PlayAnimtorNameDirInfo(*animator, clipName, direction, ifDisabledOnPlay,
                                                       disableWhenFinished, loopEnable);
    }
    // The node is inactive and was not allowed to be enabled, so there is no play to reset or
    // listen to.
    if (play == nullptr) {
        return;
    }
    if (resetOnPlay) {
        // Needs the direction that the play has just stored: it jumps to the start of a forward
        // play or to the end of a reverse one. Without it, a play that turns round would go on
        // from its present position.
        play->Reset();
    }
    // Added only now because starting the play emptied the list, and an earlier entry would be
    // lost.
    if (!onFinished.empty()) {
        EventDelegate::AddCallShot(play->onFinished, runtime::Bind<&UIPlayAnimation::OnFinished>(this),
                                   SelectCallbackId(s_DicFinish, &play->GetNode()), true);
    }
}

void UIPlayAnimation::OnFinished(int32_t /*useID*/) {
    // A finish that arrives while another is being announced is not announced itself, which also
    // keeps callbacks from recursing through here.
    if (current == nullptr) {
        const runtime::ScopedAssign announcing(current, this);
        AnnounceFinish();
    }
}

}  // namespace LightQz
