/*
 * Owns the lists by type and passes initialisation and the frame update on to them; a pointer from
 * `GetObject` is valid only until its list is destroyed.
 */
#include "objects/overlays/quads/CombinePlaneManager.h"

namespace LightQz {

void CombinePlaneManager::InitManager() {
    for (const auto& [type, list] : m_dTypePool) {
        list->InitObjectList();
    }
    m_Inited = true;
}

bool CombinePlaneManager::AddCombineObject(std::unique_ptr<CombinePlaneObjectListBase> list) {
    const eCombineType type = list->eType();
    if (m_dTypePool.Contains(type)) {
        return false;
    }
    // A list added after `InitManager` has missed its loop, so it is initialised here.
    if (m_Inited) {
        list->InitObjectList();
    }
    m_dTypePool.Set(type, std::move(list));
    return true;
}

CombinePlaneObjectListBase* CombinePlaneManager::GetObject(eCombineType type) const {
    const auto* list = m_dTypePool.Find(type);
    return list != nullptr ? list->get() : nullptr;
}

void CombinePlaneManager::Update() {
    for (const auto& [type, list] : m_dTypePool) {
        list->Update();
    }
}

}  // namespace LightQz
