#pragma once

#include <utility>
#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

/// The component of the distortion camera, which the post-effect service creates for `Distortion`. It makes that camera
/// render into a texture, which becomes the distortion map. Besides the objects on the camera's layer, the map shows
/// the descendants of the registered nodes, with the distortion texture in place of their own materials.
class CameraPerRender final : public RuvoBehaviour {
public:
    /// Sets the layer that the camera shows and the texture that registered objects are drawn with.
    void Init(int32_t layer, runtime::Texture* tex);
    /// Moves the descendants of `parent` to the layer.
    static void SetLayer(int32_t newLayer, const runtime::Node& parent);
    /// Gives the material to the descendants of `parent` that draw a mesh, until the camera has rendered.
    void SetMaterial(runtime::Material* newMat, const runtime::Node& parent);

    /// It exists from `Init` or the first enabling until the component is destroyed.
    runtime::Ref<runtime::RenderTexture> target;
    /// The registered nodes. Each render leaves their descendants on layer 0.
    std::vector<runtime::Ref<runtime::Node>> distortionObjs;

    static void Describe(runtime::TypeInfo<CameraPerRender>& type);

private:
    void CreateResources();
    void OnEnable() override;
    void OnDisable() override;
    void OnNodeDestroyed() override;
    void OnPreCull(runtime::Camera& camera);
    void OnPostRender(runtime::Camera& camera);

    runtime::Ref<runtime::Material> distorMapMat;
    std::vector<std::pair<runtime::Ref<runtime::Renderer>, runtime::Ref<runtime::Material>>> originMat;
    int32_t nLayer = 18;
};

}  // namespace LightQz
