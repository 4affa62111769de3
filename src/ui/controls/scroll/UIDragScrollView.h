#pragma once

#include "ui/controls/scroll/ScrollViewForwarder.h"

namespace LightQz {

/// Makes its node a handle for a scroll view: dragging the node, or turning the wheel over it, scrolls the view. It is
/// put on list items and on the background of a list. A drag-and-drop item disables it while it is picked up.
class UIDragScrollView : public ScrollViewForwarder {
public:
    static void Describe(runtime::TypeInfo<UIDragScrollView>& type);

protected:
    void OnEnable() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragScrollView>();
