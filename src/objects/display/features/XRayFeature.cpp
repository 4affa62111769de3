#include "objects/display/features/XRayFeature.h"

#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderManager.h"
#include "objects/engine/DynamicObject.h"
#include "runtime/graphics/Shader.h"

namespace LightQz {

namespace {

runtime::Shader* XRayTwin(const runtime::Shader* shader) {
    const int32_t id = shader != nullptr ? ShaderManager::Inst->GetShaderIdByName(shader->Name() + "_x_ray") : -1;
    return id > 0 ? ShaderManager::Inst->GetShader(id) : nullptr;
}

}  // namespace

void XRayFeature::SetXRayColor(uint32_t color) {
    m_vXRayColor = color;
    if (m_object) {
        m_object->SetXRayColor(color);
    }
}

void XRayFeature::SetXRayView(bool xray) {
    SceneNodeOption* option = IsInited() ? m_object->m_voz.Get() : nullptr;
    if (option != nullptr && xray) {
        if (runtime::Shader* twin = m_bIsXRay ? nullptr : XRayTwin(option->GetShader(std::nullopt))) {
            option->SetAllShader(twin);
            m_bIsXRay = true;
        }
        option->SetMVPRenderOrder();
    } else if (option != nullptr && m_bIsXRay) {
        option->ReSetAllShader();
        m_bIsXRay = false;
    }
    SetXRayColor(m_vXRayColor);
}

}  // namespace LightQz
