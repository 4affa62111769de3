/*
 * Decides on each draw whether an image effect can run, and copies the image through if it cannot.
 * The check asks for device support, lets the derived class create its missing materials, and only
 * then allows its rendering method to run. The materials are kept in one list, through which they
 * are destroyed when the effect is disabled or its node goes.
 */
#include "render/post/image/PostEffectsBase.h"

#include <string>

#include "runtime/core/Log.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"

namespace LightQz {

static const runtime::Described<PostEffectsBase> describedPostEffectsBase;

void PostEffectsBase::Describe(runtime::TypeInfo<PostEffectsBase>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.PostEffectsBase").Base<ImageStep>();
}

bool PostEffectsBase::CheckResources() {
    if (!CheckSupport()) {
        ReportAutoDisable();
        return false;
    }
    CheckMaterials();
    // This is read after CheckMaterials because a missing shader disables the component there.
    return CanShow() && Enabled();
}

void PostEffectsBase::DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    if (CheckResources()) {
        Render(source, destination);
    } else {
        runtime::Blit(&source, destination);
    }
}

bool PostEffectsBase::CheckSupport() {
    isSupported = runtime::Device::Current().supportsImageEffects;
    if (!isSupported) {
        SetEnabled(false);
    }
    return isSupported;
}

void PostEffectsBase::ReportAutoDisable() const {
    runtime::Log::Warning("The image effect " + std::string(ExactType().ShortName()) +
                          " has been disabled as it's not supported on the current platform.");
}

void PostEffectsBase::CheckMaterial(runtime::Ref<runtime::Material>& material, std::string_view shaderName) {
    if (!material) {
        material = CheckShaderAndCreateMaterial(runtime::Shader::Find(shaderName));
    }
}

runtime::Material* PostEffectsBase::CheckShaderAndCreateMaterial(runtime::Shader* shader) {
    if (shader == nullptr) {
        runtime::Log::Information("Missing shader in " + std::string(ExactType().ShortName()));
        SetEnabled(false);
        return nullptr;
    }
    // The list lets DestroyMaterials find the material whichever field it is assigned to. A
    // material created by other means would not be destroyed with the effect.
    return createdMaterials.emplace_back(runtime::Make<runtime::Material>(shader)).Get();
}

void PostEffectsBase::DestroyMaterials() {
    for (const runtime::Ref<runtime::Material>& material : createdMaterials) {
        runtime::Destroy(material.Get());
    }
    // Without this, destroying the node after disabling the effect would destroy the same
    // materials twice.
    createdMaterials.clear();
}

}  // namespace LightQz
