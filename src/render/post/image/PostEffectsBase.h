#pragma once

#include <string_view>
#include <vector>

#include "runtime/graphics/Camera.h"

namespace LightQz {

/// Base of the image effects that the post-effect service adds to a camera node. Their parameters are described fields,
/// which the service sets by name. An effect that cannot run copies its source unchanged. Its materials exist from its
/// first use until it is disabled.
class PostEffectsBase : public runtime::ImageStep {
public:
    void SetEnable(bool bEnable) { isEnable = bEnable; }
    bool CanShow() const { return isEnable && isSupported; }
    /// Creates the materials that are missing, and returns whether the effect can run. On a device without image
    /// effects, or without one of its shaders, the component disables itself.
    bool CheckResources();

    void Start() override { CheckResources(); }
    void DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) final;
    static void Describe(runtime::TypeInfo<PostEffectsBase>& type);

protected:
    /// Calls `CheckMaterial` for each material of the effect.
    virtual void CheckMaterials() {}
    /// Writes the destination. It is called only while all materials exist.
    virtual void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) = 0;

    /// Creates the material unless it exists.
    void CheckMaterial(runtime::Ref<runtime::Material>& material, std::string_view shaderName);
    /// Returns a new material that this effect owns. Without a shader, it logs, disables the effect and returns null.
    runtime::Material* CheckShaderAndCreateMaterial(runtime::Shader* shader);

    void OnEnable() override { isSupported = true; }
    void OnDisable() override { DestroyMaterials(); }
    void OnNodeDestroyed() override { DestroyMaterials(); }

private:
    bool CheckSupport();
    void ReportAutoDisable() const;
    void DestroyMaterials();

    bool isSupported = true;
    bool isEnable = true;
    std::vector<runtime::Ref<runtime::Material>> createdMaterials;
};

}  // namespace LightQz
