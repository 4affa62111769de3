#pragma once

#include <memory>
#include <vector>

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

class CameraWorld;

/// The image step of the pre camera, which `DepthDistortionEffect` creates. That camera shows only the layer
/// `eCL_PreCameraWorld`, as the world's camera would see it, and this step keeps its colour and depth images.
class DepthDistortEffectCamera final : public PostEffectsBase {
public:
    /// Makes the node's camera follow the settings of this one and render just before it.
    void Follow(runtime::Camera& worldCamera);

    /// The colour and the depth image of the last render.
    runtime::Ref<runtime::RenderTexture> texMain, depthTexMain;

    static void Describe(runtime::TypeInfo<DepthDistortEffectCamera>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    void OnNodeDestroyed() override;
    void CopySettings(runtime::Camera& camera);

    runtime::Ref<runtime::Camera> m_worldCamera;
    runtime::Ref<runtime::Material> depthMatMain;
};

/// The post effect that displaces the image where objects of the layer `eCL_PreCameraWorld` are in front of the scene,
/// like hot air. The objects are not seen themselves; their red and green give the direction. Until `SetOrCheckNewCam`
/// is called, and after the component has been disabled, the image stays unchanged.
class DepthDistortionEffect final : public PostEffectsBase {
public:
    DepthDistortionEffect();
    ~DepthDistortionEffect() override;

    /// Creates the pre camera, or activates the existing one.
    void SetOrCheckNewCam();

    /// The default displaces by at most 3% of the image.
    float strength = 0.0015f;
    /// It is subtracted from twice the objects' colour, so with 1 middle grey displaces nothing.
    float offset = 1;
    /// Element tracks set it, but no pass reads it.
    runtime::Ref<runtime::Texture> distortionMap;
    /// These nodes are moved to the layer `eCL_Posteffect` at every render.
    std::vector<runtime::Ref<runtime::Node>> m_distortMask;

    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<DepthDistortionEffect>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    void OnDisable() override;
    void OnNodeDestroyed() override;
    void DestroyPreCamera();

    runtime::Ref<runtime::Material> cutMatDepth, depthMatAll;
    std::unique_ptr<CameraWorld> NewCamWorld;
    runtime::Ref<runtime::Node> newObj;
    runtime::Ref<runtime::Camera> newCam;
    runtime::Ref<DepthDistortEffectCamera> depthDistortEffectCamera;
};

}  // namespace LightQz
