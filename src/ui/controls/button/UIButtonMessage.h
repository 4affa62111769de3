#pragma once

#include <string>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// Sends a message, with its own node as the argument, when one kind of UI event happens on that node.
class UIButtonMessage : public StreamDataBehaviour {
public:
    // The messages of the event camera.
    void OnHover(bool isOver) { SendIf(isOver ? Trigger::eOnMouseOver : Trigger::eOnMouseOut); }
    void OnPress(bool isPressed) { SendIf(isPressed ? Trigger::eOnPress : Trigger::eOnRelease); }
    void OnSelect(bool isSelected);
    void OnClick() { SendIf(Trigger::eOnClick); }
    void OnDoubleClick() { SendIf(Trigger::eOnDoubleClick); }

    void Start() override { mStarted = true; }
    static void Describe(runtime::TypeInfo<UIButtonMessage>& type);

    /// The default is the own node.
    runtime::Ref<runtime::Node> target;
    std::string functionName;
    UIEnum::eUIButtonMessageTrigger trigger = UIEnum::eUIButtonMessageTrigger::eOnClick;
    bool includeChildren = false;

protected:
    void OnEnable() override;

private:
    using Trigger = UIEnum::eUIButtonMessageTrigger;

    void SendIf(Trigger event);

    bool mStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonMessage>();
