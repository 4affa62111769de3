#pragma once

#include <memory>

#include "objects/overlays/quads/CombinePlaneObjectListBase.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// The table in which `UIObjectFactory` keeps at most one list for each combine type.
class CombinePlaneManager {
public:
    /// Initialises the lists, and from now on every list when it is added.
    void InitManager();
    /// Returns false and drops the list if its type has one already.
    bool AddCombineObject(std::unique_ptr<CombinePlaneObjectListBase> list);
    /// Returns null if the type has no list.
    CombinePlaneObjectListBase* GetObject(eCombineType type) const;
    /// Updates the lists in the order in which they were added.
    void Update();
    void DestroyByType(eCombineType type) { m_dTypePool.Remove(type); }
    void Destroy() { m_dTypePool.Clear(); }

private:
    runtime::OrderedMap<eCombineType, std::unique_ptr<CombinePlaneObjectListBase>> m_dTypePool;
    bool m_Inited = false;
};

}  // namespace LightQz
