#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

static const runtime::Described<RuvoBehaviour> describedRuvoBehaviour;

void RuvoBehaviour::Describe(runtime::TypeInfo<RuvoBehaviour>& type) {
    type.Name("LightQz.RuvoBehaviour")
        .Base<runtime::Behaviour>()
        .Field("m_strType", &RuvoBehaviour::m_strType)
        .Field("m_typeValue", &RuvoBehaviour::m_typeValue)
        .Field("m_bClone", &RuvoBehaviour::m_bClone)
        .Field("_nOrder", &RuvoBehaviour::_nOrder);
}

void RuvoBehaviour::CloneTo(RuvoBehaviour* other) const {
    if (other == nullptr) {
        throw runtime::NullReferenceError();
    }
    other->m_bClone = true;
}

}  // namespace LightQz
