#include "render/effects/control/OrderShow.h"

#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<OrderShow> describedOrderShow;

void OrderShow::Describe(runtime::TypeInfo<OrderShow>& type) {
    type.Name("Talo.EffectMake.OrderShow").Base<OrderPreview>();
}

std::size_t OrderShow::Collect() {
    children_.assign(GetNode().Children().begin(), GetNode().Children().end());
    for (std::size_t i = 0; i < children_.size(); ++i) {
        Hide(i);
    }
    return children_.size();
}

runtime::Node* OrderShow::NodeToLog(std::size_t next) const {
    return next < children_.size() ? children_[next].Get() : nullptr;
}

void OrderShow::SetChildActive(std::size_t index, bool active) {
    if (runtime::Node* child = children_[index].Get()) {
        child->SetActive(active);
    }
}

}  // namespace LightQz
