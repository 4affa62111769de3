/*
 * Describes the item component to the type system, with its two fields and the `Clear` message,
 * and measures an item relative to its own transform, so the box does not depend on where the list
 * has placed it.
 */
#include "ui/widgets/list/MyUIGridItem.h"

#include "ui/core/WgtMath.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIGridItem>();

namespace LightQz {

static const runtime::Described<MyUIGridItem> describedMyUIGridItem;

void MyUIGridItem::Describe(runtime::TypeInfo<MyUIGridItem>& type) {
    type.Name("WgtExtend.List.MyUIGridItem")
        .Base<StreamDataBehaviour>()
        .Field("findId", &MyUIGridItem::findId)
        .Field("sortIndex", &MyUIGridItem::sortIndex)
        .Message("Clear", &MyUIGridItem::Clear);
}

runtime::Bounds MyUIGridItem::GetBounds(bool considerInactive) {
    return WgtMath::CalculateRelativeWidgetBoundConsider(&Transform(), considerInactive);
}

}  // namespace LightQz
