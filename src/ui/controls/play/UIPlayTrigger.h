#pragma once

#include <string>

#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/input/EventDelegate.h"

namespace LightQz {

/// Base of `UIPlayTween` and `UIPlayAnimation`, which play when a UI event happens on their node or when the node's
/// toggle changes. It holds the settings and the trigger rules that they share.
class UIPlayTrigger : public StreamDataBehaviour {
public:
    virtual void OnHover(bool isOver) = 0;
    /// The change handler of the node's toggle.
    void OnToggle(int32_t useID);

    void Start() override { mStarted = true; }
    static void Describe(runtime::TypeInfo<UIPlayTrigger>& type);

    UIEnum::eTrigger trigger;
    UIEnum::eDirection playDirection = UIEnum::eDirection::eForward;
    /// Start every play from the beginning.
    bool resetOnPlay = false;
    UIEnum::eEnableCondition ifDisabledOnPlay = UIEnum::eEnableCondition::eDoNothing;
    UIEnum::eDisableCondition disableWhenFinished = UIEnum::eDisableCondition::eDoNotDisable;
    EventDelegateList onFinished;
    // Older data names a message instead of `onFinished`.
    runtime::Ref<runtime::Node> evenReceiver;
    std::string callWhenFinished;

protected:
    explicit UIPlayTrigger(UIEnum::eTrigger defaultTrigger) : trigger(defaultTrigger) {}

    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;
    virtual void PlayForToggle(bool isOn) = 0;
    /// Whether the component is enabled and its trigger is `both`, or the one of the other two that matches the state.
    bool IsTriggeredBy(bool state, UIEnum::eTrigger both, UIEnum::eTrigger onTrue, UIEnum::eTrigger onFalse) const;
    /// Executes `onFinished` and sends the message of older data.
    void AnnounceFinish();

    /// Whether a trigger with two states last played forward.
    bool mActivated = false;

private:
    bool mStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPlayTrigger>();
