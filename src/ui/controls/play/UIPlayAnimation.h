#pragma once

#include "ui/controls/play/UIPlayTrigger.h"

namespace runtime {
class Animator;
class ClipPlayer;
}  // namespace runtime

namespace LightQz {

/// Plays a clip or an animator state when its trigger fires, or when its owner or Lua calls `Play`. By default it has
/// no trigger.
class UIPlayAnimation : public UIPlayTrigger {
public:
    UIPlayAnimation() : UIPlayTrigger(UIEnum::eTrigger::eNonAuto) {}

    /// With `onlyIfDifferent`, it does nothing if the last such play had the same direction.
    void Play(bool forward, bool onlyIfDifferent);
    void PlayForward() { Play(true, true); }
    void PlayReverse() { Play(false, true); }
    /// Whether the trigger plays forward when a hover or press begins, and back when it ends.
    bool dualState() const;

    // The messages of the event camera.
    void OnHover(bool isOver) override;
    void OnPress(bool isPressed);
    void OnSelect(bool isSelected);
    void OnClick();
    void OnDoubleClick();
    void OnDragOver();
    void OnDragOut();
    void OnDrop();

    /// Disables the animation, so that it does not play by itself.
    void Start() override;
    static void Describe(runtime::TypeInfo<UIPlayAnimation>& type);

    /// The trigger whose finish is being announced, or null.
    static inline UIPlayAnimation* current = nullptr;

    // `target` is preferred. Without either, the first one on or below the node is used.
    runtime::Ref<runtime::ClipPlayer> target;
    runtime::Ref<runtime::Animator> animator;
    std::string clipName;
    /// Let a looping animator state play without an end.
    bool loopEnable = false;
    /// A play deselects the node.
    bool clearSelection = false;

protected:
    void Wake() override;
    void PlayForToggle(bool isOn) override { Play(isOn, dualState()); }

private:
    bool IsBeingDragged() const;
    void OnFinished(int32_t useID);

    /// Copied from the node's button.
    bool dragHighlight = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPlayAnimation>();
