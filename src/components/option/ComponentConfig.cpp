/*
 * Looks up component types in static tables and compares components by their order.
 */
#include "components/option/ComponentConfig.h"

namespace LightQz {

ComponentConfig::ChildTypes* ComponentConfig::GetThisChildren(int32_t nType) {
    // Indexing with brackets would insert an empty entry for an unknown type, and callers could no
    // longer tell it from a listed one.
    const auto found = m_dOutterCPChildTree.find(nType);
    return found != m_dOutterCPChildTree.end() ? &found->second : nullptr;
}

int32_t ComponentConfig::GetOrderByType(int32_t nType) {
    const auto found = m_dicTypeOrder.find(nType);
    return found != m_dicTypeOrder.end() ? found->second : 0;
}

int32_t ComponentConfig::ComponentSort(const RuvoBehaviour& o1, const RuvoBehaviour& o2) {
    return o1._nOrder < o2._nOrder ? -1 : o1._nOrder > o2._nOrder ? 1 : 0;
}

}  // namespace LightQz
