#include <algorithm>

#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/engine/ObjectWrapper.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Shader.h"

namespace LightQz {
namespace {

constexpr float kSmallestChange = 1e-5f;

}  // namespace

// Visibility ----------------------------------------------------------------------------------------------------------

void ObjectWrapper::SetActive(bool active) {
    if (std::exchange(m_ObjectInfo->m_bActive, active) != active && IsInited()) {
        _SetActive();
    }
}

void ObjectWrapper::SetShowFlag(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) {
        if (m_use.showChanged) {
            m_use.showChanged();
        }
        _Show();
    }
}

void ObjectWrapper::SetShield(bool shield) {
    if (std::exchange(m_ObjectInfo->m_bShield, shield) != shield) {
        _Show();
    }
}

void ObjectWrapper::_Show() {
    if (m_voz) {
        m_voz->Setvisible(IsShow() && !IsShield());
    }
}

bool ObjectWrapper::IsShowing() const {
    return m_voz && m_voz->_CheckRenderer() && m_voz->_op->_render->Enabled();
}

uint32_t ObjectWrapper::ROVMask() const {
    // Most objects have none, which saves reading the node's records in every frame.
    const uint32_t mask = m_ObjectInfo->m_uROV;
    return mask != 0 && m_voz && m_voz->_op != nullptr ? mask : 0;
}

void ObjectWrapper::SetROVMask(uint32_t mask) {
    m_ObjectInfo->m_uROV = mask;
    if (m_voz) {
        m_voz->SetROV(mask);
    }
}

int32_t ObjectWrapper::GetVertexNum() const {
    return m_voz ? m_voz->GetVertexNum() : 0;
}

int32_t ObjectWrapper::GetFaceNum() const {
    return m_voz ? m_voz->GetTriangleNum() : 0;
}

// Render switches -----------------------------------------------------------------------------------------------------

void ObjectWrapper::SetCastDistortion(bool distortion) {
    if (m_Object) {
        SceneNodeHelper::SetCastDistortion(*m_Object, distortion);
    }
}

bool ObjectWrapper::GetCastDistortion() const {
    return m_Object && m_voz->_bDistortion;
}

void ObjectWrapper::SetCastGray(bool gray) {
    if (m_Object) {
        m_voz->SetGray(gray);
    }
}

bool ObjectWrapper::GetCastGray() const {
    return m_Object && m_voz->_bGray;
}

void ObjectWrapper::SetCastOutline(bool outline, const OutlineStyle& style) {
    if (!m_Object || m_voz->_bOutline == outline) {
        return;
    }
    if (!GlobalConfig::s_UseCombineEquipment || !m_ObjectInfo->m_bEquiped) {
        ChangeOutlineShaderWithoutBouns(*m_Object, outline, style);
    } else if (runtime::Node* merged = m_Object->Child("MergerEquip")) {
        ChangeOutlineShader(*merged, outline, style);
    }
    m_voz->_bOutline = outline;
    if (!outline && m_ObjectInfo->m_fAlpha < 1) {
        m_voz->SetAlphaWithShader(m_ObjectInfo->m_fAlpha);  // The outline may have replaced an opaque shader.
    }
}

void ObjectWrapper::ChangeOutlineShaderWithoutBouns(runtime::Node& node, bool outline, const OutlineStyle& style) {
    if (std::ranges::any_of(m_arrBone, [&node](const auto& bone) { return bone == &node; })) {
        return;
    }
    ChangeOutlineShader(node, outline, style);
    for (runtime::Node* child : node.Children()) {
        ChangeOutlineShaderWithoutBouns(*child, outline, style);
    }
}

void ObjectWrapper::ChangeOutlineShader(runtime::Node& node, bool outline, const OutlineStyle& style) {
    auto* renderer = node.Get<runtime::Renderer>();
    if (renderer == nullptr || renderer->SharedMaterial() == nullptr) {
        return;
    }
    ShaderManager& shaders = *ShaderManager::Inst;
    if (!outline) {
        if (const auto replaced = m_vObjectShaderId.extract(node.Id())) {
            renderer->OwnMaterial()->SetShader(shaders.GetShader(replaced.mapped()));
        }
        return;
    }
    const runtime::Shader* shader = renderer->SharedMaterial()->Shader();
    const int32_t id = shader != nullptr ? shaders.GetShaderIdByName(shader->Name()) : -1;
    const int32_t outlineId = id != -1 ? ShaderIds::DisplayShader2OutlineShader(id) : 0;
    runtime::Shader* outlineShader = outlineId != 0 ? shaders.GetShader(outlineId) : nullptr;
    if (outlineShader == nullptr) {
        return;
    }
    m_vObjectShaderId[node.Id()] = id;
    runtime::Material& material = *renderer->OwnMaterial();
    material.SetShader(outlineShader);
    material.Values().SetVector(runtime::Shader::Id("_OutLineColor1"), style.color1);
    material.Values().SetVector(runtime::Shader::Id("_OutLineColor2"), style.color2);
    material.Values().SetFloat(runtime::Shader::Id("_OutLineWidth"), style.width);
}

void ObjectWrapper::_SetShader() {
    if (m_ObjectInfo->m_uShaderID == 0 || !m_voz) {
        return;
    }
    if (runtime::Shader* shader = ShaderManager::Inst->GetShader(m_ObjectInfo->m_uShaderID)) {
        m_voz->SetAllShader(shader);
    }
}

bool ObjectWrapper::SetMaterialProperty(std::optional<std::string_view> nodeName, std::string_view property,
                                        runtime::Vec4 value) {
    if (!m_Object || !m_voz) {
        return false;
    }
    m_voz->SetMatPropertyVec(nodeName, property, value);
    return true;
}

void ObjectWrapper::SetSortingOrder(int32_t order) {
    m_ObjectInfo->m_nSortingOrder = order;
    if (m_voz) {
        m_voz->SetSortingOrder(order);
    }
}

void ObjectWrapper::SetUpdateScale(float scale) {
    if (std::abs(scale - m_use.updateScale) >= kSmallestChange) {
        m_use.updateScale = scale;
        if (IsInited()) {
            ApplyUpdateScale();
        }
    }
}

// Colour --------------------------------------------------------------------------------------------------------------

void ObjectWrapper::SetVecColor(float r, float g, float b) {
    runtime::Vec4& color = m_ObjectInfo->m_vColor;
    if (color.x != r || color.y != g || color.z != b) {
        color = {r, g, b, color.w};
        ApplyColorWhenReady();
    }
}

void ObjectWrapper::SetVecColorScale(float r, float g, float b, float a) {
    runtime::Vec4& scale = m_ObjectInfo->m_vColorScale;
    if (scale.x != r || scale.y != g || scale.z != b) {
        scale = {r, g, b, a};
        ApplyColorWhenReady();
    }
}

void ObjectWrapper::UseDefaultColorScale() {
    m_ObjectInfo->m_vColorScale = {1, 1, 1, 1};
    ApplyColorWhenReady();
}

void ObjectWrapper::ApplyColorWhenReady() {
    if (IsInited()) {
        _SetColor();
    } else {
        m_use.colorIsPending = true;
    }
}

void ObjectWrapper::_SetColor() {
    if (m_voz && !m_voz->_bPureNode) {
        const runtime::Vec4 color = m_ObjectInfo->m_vColor, scale = m_ObjectInfo->m_vColorScale;
        m_ObjectInfo->m_vScaledColor = {color.x * scale.x, color.y * scale.y, color.z * scale.z, color.w * scale.w};
        m_voz->SetAllColor(m_ObjectInfo->m_vScaledColor);
    }
}

void ObjectWrapper::SetFlashLevel(float level) {
    if (IsInited() && m_voz) {
        m_voz->SetFlashLevel(level);
    }
}

void ObjectWrapper::ForceSetAlpha(float alpha) {
    if (std::abs(alpha - m_ObjectInfo->m_fAlpha) < kSmallestChange) {
        return;
    }
    m_ObjectInfo->m_fAlpha = alpha;
    if (IsInited()) {
        _SetAlpha();
    }
}

void ObjectWrapper::_SetAlpha() {
    if (m_voz) {
        m_ObjectInfo->m_vColor.w = m_ObjectInfo->m_fAlpha;
        m_voz->SetAlphaWithShader(m_ObjectInfo->m_fAlpha);
    }
}

// Picking -------------------------------------------------------------------------------------------------------------

void ObjectWrapper::SetColliderSize(runtime::Vec3 center, runtime::Vec3 size) {
    if (runtime::Node* node = ReadyNode()) {
        SceneNodeHelper::SetColliderSize(*node, center, size);
    }
}

void ObjectWrapper::UpdateCollider() {
    if (m_voz) {
        m_voz->SetCollider(m_ObjectInfo->m_ColliderParams.get());
    }
}

}  // namespace LightQz
