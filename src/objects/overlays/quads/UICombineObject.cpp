/*
 * Copies slot records into the mesh's arrays and passes these to the material as shader vectors.
 * `SetTexture` has to come first, since it builds the node, and `Update` returns early until then.
 */
#include "objects/overlays/quads/UICombineObject.h"

#include "data/render/ScreenCombineQuad.h"
#include "data/shader/ShaderIds.h"
#include "kernel/config/GlobalConfig.h"

namespace LightQz {

void UICombineObject::SetTexture(const runtime::Material& source) {
    if (!m_node.IsBuilt()) {
        auto mesh = MakeMeshEx<ScreenCombineQuad>(m_iMaxCount, "ScreenCombineQuad");
        // The pointer is taken before the mesh moves into the node.
        m_geometry = mesh.get();
        // The choice is made once: a later change of `s_bUIDrawCallUseT2` does not reach a built
        // mesh.
        m_node.Build(std::move(mesh), m_eType != eCombineType::eCT_ImageTrans ? ShaderIds::QUAD_BASE_IMAGE_UNTRANS
                                      : GlobalConfig::s_bUIDrawCallUseT2      ? ShaderIds::QUAD_BASE_IMAGE_TRANS_T2
                                                                              : ShaderIds::QUAD_BASE_IMAGE_TRANS);
        Update({});
    }
    m_node.CopyTextures(source);
}

void UICombineObject::Update(std::span<CombinePlaneInfo* const> slots) {
    if (!m_node.IsBuilt()) {
        return;
    }
    for (int32_t i = 0; i < m_iMaxCount; ++i) {
        // Quads beyond the slots get an empty record of size 0, so those of an earlier frame do
        // not remain.
        const CombinePlaneInfo slot = i < std::ssize(slots) ? *slots[i] : CombinePlaneInfo();
        m_geometry->GetQuadOffset()[i] = slot.m_vertex;
        m_geometry->GetUVOffset()[i] = slot.m_uv;
        m_geometry->GetRGBA()[i] = slot.m_color;
    }
    runtime::PropertyBlock& values = m_node.GetMaterial().Values();
    values.SetVectors(OverlayNode::PosOffsetId(), m_geometry->GetQuadOffset());
    values.SetVectors(OverlayNode::UVOffsetId(), m_geometry->GetUVOffset());
    if (m_eType == eCombineType::eCT_ImageTrans) {
        values.SetVectors(OverlayNode::ColorId(), m_geometry->GetRGBA());
    }
    m_node.MoveToMainPlayer();
}

}  // namespace LightQz
