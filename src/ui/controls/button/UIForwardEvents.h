#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Passes the chosen kinds of UI events from its own node on to another node.
class UIForwardEvents : public StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<UIForwardEvents>& type);

    runtime::Ref<runtime::Node> target;
    bool onHover = false, onPress = false, onClick = false, onDoubleClick = false, onSelect = false, onDrag = false,
         onDrop = false, onSubmit = false, onScroll = false;

private:
    void OnHover(const runtime::Value& argument) { Forward(onHover, "OnHover", argument); }
    void OnPress(const runtime::Value& argument) { Forward(onPress, "OnPress", argument); }
    void OnClick(const runtime::Value& argument) { Forward(onClick, "OnClick", argument); }
    void OnDoubleClick(const runtime::Value& argument) { Forward(onDoubleClick, "OnDoubleClick", argument); }
    void OnSelect(const runtime::Value& argument) { Forward(onSelect, "OnSelect", argument); }
    void OnDrag(const runtime::Value& argument) { Forward(onDrag, "OnDrag", argument); }
    void OnDrop(const runtime::Value& argument) { Forward(onDrop, "OnDrop", argument); }
    void OnSubmit(const runtime::Value& argument) { Forward(onSubmit, "OnSubmit", argument); }
    void OnScroll(const runtime::Value& argument) { Forward(onScroll, "OnScroll", argument); }
    void Forward(bool chosen, std::string_view eventName, const runtime::Value& argument);

    bool mForwarding = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIForwardEvents>();
