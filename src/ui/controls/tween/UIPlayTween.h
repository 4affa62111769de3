#pragma once

#include <string>
#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/input/EventDelegate.h"

namespace LightQz {

class UITweener;

/// Plays one group of a node's tweens when a UI event happens on its own node, or when its owner calls `Play`, and
/// announces when all of them have finished.
class UIPlayTween : public StreamDataBehaviour {
public:
    void Play(bool forward);
    /// Whether a tween of the last play is still running.
    bool IsPlaying() const;

    // The messages of the event camera.
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnSelect(bool isSelected);
    void OnClick();
    void OnDoubleClick();
    void OnDragOver();
    void OnDragOut();

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIPlayTween>& type);

    /// The trigger whose finish is being announced, or null.
    static inline UIPlayTween* current = nullptr;

    /// The node with the tweens. The default is the own node.
    runtime::Ref<runtime::Node> tweenTarget;
    int32_t tweenGroup = 0;
    bool includeChildren = false;
    UIEnum::eTrigger trigger = UIEnum::eTrigger::eOnClick;
    UIEnum::eDirection playDirection = UIEnum::eDirection::eForward;
    // Start from the beginning: always, or only if the tween is not running.
    bool resetOnPlay = false, resetIfDisabled = false;
    UIEnum::eEnableCondition ifDisabledOnPlay = UIEnum::eEnableCondition::eDoNothing;
    UIEnum::eDisableCondition disableWhenFinished = UIEnum::eDisableCondition::eDoNotDisable;
    EventDelegateList onFinished;
    // Older data names a message instead of `onFinished`. It is sent after the first finish only.
    runtime::Ref<runtime::Node> evenReceiver;
    std::string callWhenFinished;

protected:
    void Wake() override;
    void OnEnable() override;

private:
    /// Whether the trigger is `both`, or the one of the other two that matches the state.
    bool IsTriggeredBy(bool state, UIEnum::eTrigger both, UIEnum::eTrigger onTrue, UIEnum::eTrigger onFalse) const;
    void PlayOne(UITweener& tween, bool forward);
    /// Ends the hover once the pointer has also left the children.
    void CustomHoverListener(runtime::Node* node, bool isOver, int32_t useID);
    void OnFinished(int32_t useID);

    /// The tweens of the last play, of all groups.
    std::vector<runtime::Ref<UITweener>> mTweens;
    /// The number of tweens that have not finished yet.
    int32_t mActive = 0;
    bool mStarted = false;
    /// Whether a trigger with two states last played forward.
    bool mActivated = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPlayTween>();
