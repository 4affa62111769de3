#include "kernel/core/RuvoComponent.h"

namespace LightQz {

static const runtime::Described<RuvoComponent> describedRuvoComponent;

void RuvoComponent::Describe(runtime::TypeInfo<RuvoComponent>& type) {
    type.Name("LightQz.RuvoComponent")
        .Base<runtime::Switchable>()
        .Field("m_typeValue", &RuvoComponent::m_typeValue)
        .Field("m_bClone", &RuvoComponent::m_bClone);
}

void RuvoComponent::CloneTo(runtime::Component* other) const {
    auto* copy = dynamic_cast<RuvoComponent*>(other);
    if (copy == nullptr) {
        throw runtime::NullReferenceError();
    }
    copy->m_bClone = true;
}

}  // namespace LightQz
