#include "resources/core/ShaderResource.h"

#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/bundle/Bundle.h"

namespace LightQz {

bool ShaderResource::IsLoaded() const {
    return (GlobalConfig::s_bDelayLoadShader && m_bIsReadyAB) || m_nNumsMaterial > 0;
}

void ShaderResource::LoadNativeAsset(runtime::Bundle& bundle) {
    if (!GlobalConfig::s_bDelayLoadShader) {
        Resource::LoadNativeAsset(bundle);
        return;
    }
    ShaderManager::Inst->SetShaderAB(
        [shaders = runtime::Ref(&bundle)](const std::string& path) { return shaders ? shaders->Load(path) : nullptr; });
    m_bIsReadyAB = true;
}

void ShaderResource::SetSceneNode(runtime::Object* obj) {
    ShaderManager::Inst->AddNewShader(dynamic_cast<runtime::Shader*>(obj));
}

bool ShaderResource::LoadCustom() {
    m_nNumsMaterial = ShaderManager::Inst->m_mats.size();
    return true;
}

void ShaderResource::_DestoryRes() {
    m_bIsReadyAB = false;
    m_nNumsMaterial = 0;
    CloseBundle(false);  // Shaders are never unloaded.
}

}  // namespace LightQz
