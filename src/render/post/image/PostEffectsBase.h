#pragma once

#include <vector>

#include "runtime/graphics/Camera.h"

namespace LightQz {

/// Base of the image effects that the post-effect service adds to a camera node. Their parameters are described fields,
/// which the service sets by name. An effect that cannot run copies its source unchanged.
class PostEffectsBase : public runtime::ImageStep {
public:
    void SetEnable(bool bEnable) { isEnable = bEnable; }
    bool CanShow() const { return isEnable && isSupported; }
    /// Creates the materials that are missing, and returns whether the effect can run.
    virtual bool CheckResources();

    void Start() override;
    static void Describe(runtime::TypeInfo<PostEffectsBase>& type);

protected:
    void OnEnable() override;
    void OnNodeDestroyed() override;

    bool CheckSupport(bool needDepth);
    /// Returns `current` if it uses the shader, and otherwise a new material that this effect owns. Without a shader,
    /// it logs, disables the effect and returns null.
    runtime::Material* CheckShaderAndCreateMaterial(runtime::Shader* shader, runtime::Material* current);
    void ReportAutoDisable() const;

    bool isSupported = true;
    bool isEnable = true;
    std::vector<runtime::Ref<runtime::Material>> createdMaterials;
};

}  // namespace LightQz
