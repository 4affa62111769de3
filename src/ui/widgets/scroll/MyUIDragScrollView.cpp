/*
 * Only describes the component to the type system. It adds no fields, messages or code of its own
 * to `ScrollViewForwarder`.
 */
#include "ui/widgets/scroll/MyUIDragScrollView.h"

#include "runtime/core/TypeInfo.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIDragScrollView>();

namespace LightQz {

static const runtime::Described<MyUIDragScrollView> describedMyUIDragScrollView;

void MyUIDragScrollView::Describe(runtime::TypeInfo<MyUIDragScrollView>& type) {
    type.Name("WgtExtend.List.MyUIDragScrollView").Base<ScrollViewForwarder>();
}

}  // namespace LightQz
