#pragma once

#include <span>

#include "objects/engine/ObjectTypes.h"
#include "objects/overlays/OverlayNode.h"
#include "objects/overlays/quads/CombinePlaneInfo.h"

namespace LightQz {

class ScreenCombineQuad;

/// One mesh of a `UICombineObjectList`, which draws a run of the list's slots. It draws nothing before `SetTexture`.
class UICombineObject {
public:
    UICombineObject(eCombineType type, int32_t maxCount) : m_eType(type), m_iMaxCount(maxCount) {}

    /// Takes the textures from the source material. The first call builds the mesh.
    void SetTexture(const runtime::Material& source);
    void SetVisible(bool visible) { m_node.SetVisible(visible); }
    /// Draws the slots, which are at most as many as the mesh has quads.
    void Update(std::span<CombinePlaneInfo* const> slots);

private:
    OverlayNode m_node{"UICombineObject"};
    ScreenCombineQuad* m_geometry = nullptr;  // `m_node` owns it.
    eCombineType m_eType;
    int32_t m_iMaxCount;
};

}  // namespace LightQz
