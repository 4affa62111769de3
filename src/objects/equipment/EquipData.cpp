/*
 * Keeps one shared instance per resource id, together with the use that holds its resource.
 * Lookups and stores write the counters by which the two eviction rules pick an entry, and both
 * rules erase through one helper.
 */
#include "objects/equipment/EquipData.h"

#include <algorithm>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "runtime/scene/Node.h"

namespace LightQz {

runtime::Node* EquipData::TryGetObj(int32_t id) {
    const auto found = m_resCache.find(id);
    if (found == m_resCache.end()) {
        return nullptr;
    }
    ++found->second.callTimes;
    return found->second.obj.Get();
}

void EquipData::StoreRes(int32_t id, ResourceUse suit, runtime::Node* instance) {
    // With a limit of 10, the twelfth store is the first to evict, since eleven entries are
    // present then.
    if (std::cmp_greater(m_resCache.size(), GlobalConfig::s_SuitModelNum)) {
        _RemoveUselestRes();
    }
    m_resCache[id] = {.res = std::move(suit), .obj = instance, .order = m_totalNum++, .callTimes = 0};
}

void EquipData::_RemoveUselestRes() {
    Evict(std::ranges::max_element(m_resCache, {}, [](const auto& entry) { return entry.second.callTimes; }));
}

void EquipData::_RemoveFarthestRes() {
    Evict(std::ranges::min_element(m_resCache, {}, [](const auto& entry) { return entry.second.order; }));
}

void EquipData::Evict(Entries::iterator entry) {
    // On an empty map the search returns the end iterator, which must not be erased.
    if (entry != m_resCache.end()) {
        m_resCache.erase(entry);
    }
}

}  // namespace LightQz
