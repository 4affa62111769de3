/*
 * Draws one rectangle by copying the position, texture rectangle and colour of its record into the
 * material's values. The constructor already does this once, so the material has values before the
 * owner's first `Update`.
 */
#include "objects/overlays/quads/UIQuadObject.h"

#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderIds.h"

namespace LightQz {

UIQuadObject::UIQuadObject(runtime::Texture* texture, bool isUI) : m_isUI(isUI) {
    m_node.Build(MakeMeshEx<ScreenQuad>(), ShaderIds::UI_QUAD_TEXTURE);
    m_node.GetMaterial().SetMainTexture(texture);
    Update();
}

void UIQuadObject::Update() {
    runtime::PropertyBlock& values = m_node.GetMaterial().Values();
    values.SetVector(OverlayNode::PosOffsetId(), m_data.m_vertex);
    values.SetVector(OverlayNode::UVOffsetId(), m_data.m_uv);
    values.SetVector(OverlayNode::ColorId(), m_data.m_color);
}

}  // namespace LightQz
