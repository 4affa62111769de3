#pragma once

#include <cstdint>
#include <map>

#include "resources/core/ResourceUse.h"
#include "runtime/core/Object.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// The cache of suit templates: one inactive instance of each suit resource, from which the equipment features of all
/// displays copy their parts. The object registry owns it. It holds one entry more than `GlobalConfig::s_SuitModelNum`.
class EquipData {
public:
    bool HasRes(int32_t id) const { return m_resCache.contains(id); }
    /// Returns the template or null, and counts a use.
    runtime::Node* TryGetObj(int32_t id);
    /// Takes over the suit with its instance. A full cache first evicts an entry.
    void StoreRes(int32_t id, ResourceUse suit, runtime::Node* instance);
    /// The registry calls it before it deletes the cache.
    void ReleaseAllResource() { m_resCache.clear(); }

    /// Evicts the entry with the most uses.
    void _RemoveUselestRes();
    /// Evicts the oldest entry.
    void _RemoveFarthestRes();

private:
    struct EquipResourceData {
        ResourceUse res;
        runtime::Ref<runtime::Node> obj;
        int32_t order = 0;
        int64_t callTimes = 0;
    };
    using Entries = std::map<int32_t, EquipResourceData>;

    void Evict(Entries::iterator entry);

    Entries m_resCache;
    int32_t m_totalNum = 0;
};

}  // namespace LightQz
