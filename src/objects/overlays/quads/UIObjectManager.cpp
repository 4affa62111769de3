/*
 * Keeps textured quads under integer ids, so callers hold a number while the map owns the object.
 * Creation takes an id from the queue of freed ones and makes a new number only when that queue is
 * empty.
 */
#include "objects/overlays/quads/UIObjectManager.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

int32_t UIObjectManager::CreateNewObject(runtime::Texture* texture, bool isUI) {
    auto quad = std::make_unique<UIQuadObject>(texture, isUI);
    // After 0, 1 and 2 are created and 1 and then 0 destroyed, the next three quads get 1, 0 and
    // 3.
    if (m_vWaitId.empty()) {
        m_vWaitId.push_back(m_iMaxId++);
    }
    const int32_t id = m_vWaitId.front();
    m_vWaitId.pop_front();
    m_listObject[id] = std::move(quad);
    return id;
}

UIQuadObject* UIObjectManager::Find(int32_t id) const {
    const auto found = m_listObject.find(id);
    if (found == m_listObject.end()) {
        LDebug::Warning("ui对象不存在，", id, {}, 2);
        return nullptr;
    }
    return found->second.get();
}

void UIObjectManager::Update() {
    for (const auto& [id, quad] : m_listObject) {
        quad->Update();
    }
}

void UIObjectManager::SetAllVisible(bool show) {
    for (const auto& [id, quad] : m_listObject) {
        if (!quad->IsUI()) {
            quad->SetVisible(show);
        }
    }
}

void UIObjectManager::DestroyByID(int32_t id) {
    // The erase count keeps an id from being queued twice, which would later give two quads the
    // same id.
    if (m_listObject.erase(id) != 0) {
        m_vWaitId.push_back(id);
    }
}

}  // namespace LightQz
