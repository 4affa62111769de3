#pragma once

#include "ui/input/EventDelegate.h"

namespace LightQz {

/// Executes a list of event delegates for each kind of UI event on its node, so that UI data can react to input without
/// code. Events that arrive while the list of any trigger is running are ignored.
class UIEventTrigger : public StreamDataBehaviour {
public:
    // The messages of the event camera.
    void OnHover(bool isOver) { RunIfCollidable(isOver ? onHoverOver : onHoverOut); }
    void OnPress(bool isPressed) { RunIfCollidable(isPressed ? onPress : onRelease); }
    void OnSelect(bool selected) { RunIfCollidable(selected ? onSelect : onDeselect); }
    void OnClick() { RunIfCollidable(onClick); }
    void OnDoubleClick() { RunIfCollidable(onDoubleClick); }
    void OnDragOver() { RunIfCollidable(onDragOver); }
    void OnDragOut() { RunIfCollidable(onDragOut); }
    void OnDragStart() { Run(onDragStart); }
    void OnDragEnd() { Run(onDragEnd); }
    void OnDrag() { Run(onDrag); }

    static void Describe(runtime::TypeInfo<UIEventTrigger>& type);

    /// The trigger whose list is being executed, or null.
    static inline UIEventTrigger* current = nullptr;

    EventDelegateList onHoverOver, onHoverOut, onPress, onRelease, onSelect, onDeselect, onClick, onDoubleClick,
        onDragStart, onDragEnd, onDragOver, onDragOut, onDrag;

private:
    void Run(EventDelegateList& list);
    void RunIfCollidable(EventDelegateList& list);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIEventTrigger>();
