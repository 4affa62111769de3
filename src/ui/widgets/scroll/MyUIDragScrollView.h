#pragma once

#include "ui/controls/scroll/ScrollViewForwarder.h"

namespace LightQz {

/// Put on the items of the list widgets, so that dragging an item scrolls the list. Unlike `UIDragScrollView`, it does
/// not look for the view each time a pooled item is activated, and drag-and-drop items do not disable it.
class MyUIDragScrollView : public ScrollViewForwarder {
public:
    static void Describe(runtime::TypeInfo<MyUIDragScrollView>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIDragScrollView>();
