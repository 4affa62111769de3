#pragma once

#include <deque>
#include <memory>
#include <unordered_map>

#include "objects/overlays/quads/UIQuadObject.h"

namespace LightQz {

/// The single quads of `UIObjectFactory`, by id. Freed ids are reused, the oldest first.
class UIObjectManager {
public:
    int32_t CreateNewObject(runtime::Texture* texture, bool isUI);
    /// Logs a warning and returns null for an unknown id.
    UIQuadObject* Find(int32_t id) const;
    void Update();
    /// Reaches only the quads that do not belong to the UI.
    void SetAllVisible(bool show);
    /// An unknown id is ignored.
    void DestroyByID(int32_t id);
    void Destroy() { *this = {}; }

private:
    int32_t m_iMaxId = 0;
    std::deque<int32_t> m_vWaitId;
    std::unordered_map<int32_t, std::unique_ptr<UIQuadObject>> m_listObject;
};

}  // namespace LightQz
