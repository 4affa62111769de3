/*
 * Describes the icon marker's two stored fields to the runtime, and searches the template binder
 * on the same node for its largest variable number.
 */
#include "ui/facade/icon/ItemIconTag.h"

#include <algorithm>

#include "runtime/scene/Node.h"
#include "ui/facade/TemplateBinder.h"

namespace luaBridge {

static const runtime::Described<ItemIconTag> describedItemIconTag;

int32_t ItemIconTag::GetMaxBinderId() const {
    // Starting at 0 also means that negative numbers never count: -3 alone gives 0.
    int32_t largest = 0;
    if (const auto* binder = GetNode().Get<ZUroz::TemplateBinder>()) {
        for (const ZUroz::TemplateVariable& variable : binder->Variables) {
            largest = std::max<int32_t>(largest, variable.Id);
        }
    }
    return largest;
}

void ItemIconTag::Describe(runtime::TypeInfo<ItemIconTag>& type) {
    type.Name("ZUroz.UI.ItemIconTag")
        .Base<StreamDataBehaviour>()
        .Field("isBaseItem", &ItemIconTag::isBaseItem)
        .Field("size", &ItemIconTag::size);
}

}  // namespace luaBridge
