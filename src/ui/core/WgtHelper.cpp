/*
 * Hands out the fallback UI shaders, asking the shader manager again on each call until it has
 * delivered one.
 */
#include "ui/core/WgtHelper.h"

#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"

namespace LightQz {

static runtime::Shader* CachedShader(runtime::Ref<runtime::Shader>& cached, int32_t id) {
    if (!cached && ShaderManager::Inst != nullptr) {
        cached = ShaderManager::Inst->GetShader(id);
    }
    return cached.Get();
}

runtime::Shader* WgtHelper::DefaultShader() {
    // The reference is never freed, so no destructor runs at exit. Once it is filled, a change of
    // the T2 setting has no effect.
    static auto& shader = *new runtime::Ref<runtime::Shader>;
    return CachedShader(shader, GlobalConfig::s_bUIDrawCallUseT2 ? s_DefaultShaderT2ID : s_DefaultShaderID);
}

runtime::Shader* WgtHelper::DefaultPhotoShader() {
    static auto& shader = *new runtime::Ref<runtime::Shader>;
    return CachedShader(shader, s_DefaultPhotoShaderID);
}

}  // namespace LightQz
