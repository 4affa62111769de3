/*
 * Renders the distortion objects with a second camera and uses its images to displace the picture
 * of the world's camera. `SetOrCheckNewCam` creates that pre camera as a child of this node, and
 * `DepthDistortEffectCamera` copies the world camera's settings to it before each culling. The pre
 * camera renders first and leaves its colour in `texMain` and its depth in `depthTexMain`.
 * `DepthDistortionEffect::Render` then makes a depth image of its own camera and passes all of
 * them to the final material.
 */
#include "render/post/image/DepthDistortionEffect.h"

#include <algorithm>

#include "render/camera/CameraWorld.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {
namespace {

constexpr std::string_view kDepthImageShader = "lightqz/imageeffect/render_depth";
/// Eight bits could not tell objects apart that are several metres from each other.
constexpr runtime::PixelFormat kDepthImageFormat = runtime::PixelFormat::HalfRgba;

/// Creates or resizes the image.
void FitImage(runtime::Ref<runtime::RenderTexture>& image, int32_t width, int32_t height, runtime::PixelFormat format) {
    if (!image) {
        image = runtime::Make<runtime::RenderTexture>(width, height, false, format);
    } else if (image->Width() != width || image->Height() != height) {
        // Resizing keeps the same object, so cameras and materials that refer to it need no
        // update. The format is not compared, so each image must be requested with the same one
        // every time.
        image->Resize(width, height);
    }
}

}  // namespace

static const runtime::Described<DepthDistortEffectCamera> describedDepthDistortEffectCamera;
static const runtime::Described<DepthDistortionEffect> describedDepthDistortionEffect;

void DepthDistortEffectCamera::Describe(runtime::TypeInfo<DepthDistortEffectCamera>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.DepthDistortEffectCamera").Base<PostEffectsBase>();
}

// The node must already have a camera. The first copy is made at once, so that the camera has its
// target before it ever renders; later copies follow changes of the world camera.
void DepthDistortEffectCamera::Follow(runtime::Camera& worldCamera) {
    m_worldCamera = &worldCamera;
    runtime::Camera& camera = *GetNode().Get<runtime::Camera>();
    CopySettings(camera);
    camera.beforeCull.Add(runtime::Bind<&DepthDistortEffectCamera::CopySettings>(this));
}

void DepthDistortEffectCamera::CopySettings(runtime::Camera& camera) {
    // Once the world camera is gone, the pre camera keeps the settings it copied last.
    if (!m_worldCamera) {
        return;
    }
    const runtime::Rect pixels = m_worldCamera->PixelViewport();
    FitImage(texMain, std::max(runtime::ToInt(pixels.width), 1), std::max(runtime::ToInt(pixels.height), 1),
             runtime::PixelFormat::Rgba32);
    // `CopyFrom` must come first, because the lines after it replace some of the copied settings.
    // The depth is copied afresh each time, so subtracting 1 does not add up over the frames.
    camera.CopyFrom(*m_worldCamera);
    camera.SetTarget(texMain.Get());
    // The image is already as large as the world camera's viewport. If that covers half of a
    // screen 1920 wide, the image is 960 wide and must be filled completely.
    camera.SetViewport({0, 0, 1, 1});
    camera.depth -= 1;
    camera.cullingMask = 1U << static_cast<int32_t>(eCullLayerDefine::eCL_PreCameraWorld);
    camera.clearFlags = runtime::ClearFlags::Color;
    camera.background = {};
    camera.alwaysWritesDepth = true;  // Most distortion objects are transparent.
}

void DepthDistortEffectCamera::CheckMaterials() {
    CheckMaterial(depthMatMain, kDepthImageShader);
}

void DepthDistortEffectCamera::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    FitImage(depthTexMain, source.Width(), source.Height(), kDepthImageFormat);
    runtime::Blit(&source, depthTexMain.Get(), depthMatMain.Get());
    // The colours pass through unchanged; only the depth image is extra.
    runtime::Blit(&source, destination);
}

void DepthDistortEffectCamera::OnNodeDestroyed() {
    PostEffectsBase::OnNodeDestroyed();
    runtime::Destroy(texMain.Get());
    runtime::Destroy(depthTexMain.Get());
}

// Both are defined here because `CameraWorld` is incomplete in the header, and destroying the
// `unique_ptr` needs the full type.
DepthDistortionEffect::DepthDistortionEffect() = default;
DepthDistortionEffect::~DepthDistortionEffect() = default;

void DepthDistortionEffect::Describe(runtime::TypeInfo<DepthDistortionEffect>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.DepthDistortionEffect")
        .Base<PostEffectsBase>()
        .Field("strength", &DepthDistortionEffect::strength)
        .Field("offset", &DepthDistortionEffect::offset)
        .Field("distortionMap", &DepthDistortionEffect::distortionMap)
        .Field("m_distortMask", &DepthDistortionEffect::m_distortMask);
}

void DepthDistortionEffect::SetOrCheckNewCam() {
    if (newObj) {
        newObj->SetActive(true);
        return;
    }
    runtime::Camera* cam = GetNode().Get<runtime::Camera>();
    if (cam == nullptr) {
        return;
    }
    // Clears away a `CameraWorld` that is left over when its root node has been destroyed from
    // elsewhere.
    DestroyPreCamera();
    NewCamWorld = std::make_unique<CameraWorld>(eWorldType::ePreCameraWorld);
    NewCamWorld->Init();
    newObj = NewCamWorld->GetRoot();
    newCam = NewCamWorld->GetCamera();
    newObj->SetTag("Untagged");  // It renders first, so it would count as the main camera.
    // As a child, the pre camera moves along with the world's camera.
    newObj->SetParent(&GetNode(), runtime::Keep::Local);
    depthDistortEffectCamera = newObj->Add<DepthDistortEffectCamera>();
    depthDistortEffectCamera->Follow(*cam);
}

void DepthDistortionEffect::LateUpdate() {
    if (newCam) {  // The pre camera costs nothing while its images are not used.
        const runtime::Camera* cam = GetNode().Get<runtime::Camera>();
        newCam->SetEnabled(CanShow() && cam != nullptr && cam->Enabled());
    }
}

void DepthDistortionEffect::CheckMaterials() {
    CheckMaterial(cutMatDepth, "lightqz/imageeffect/depth_distortion");
    CheckMaterial(depthMatAll, kDepthImageShader);
}

void DepthDistortionEffect::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t mainDepthId = Shader::Id("_TexMainDepth"), allDepthId = Shader::Id("_TexAllDepth"),
                         imageId = Shader::Id("_TexAll"), mapId = Shader::Id("_DistortionMap"),
                         strengthId = Shader::Id("_DistortStrength"), offsetId = Shader::Id("_DistortOffset");
    // This comes before the early return, so the mask nodes change layer even without a pre
    // camera.
    for (const runtime::Ref<runtime::Node>& node : m_distortMask) {
        if (node) {
            node->SetLayer(static_cast<int32_t>(eCullLayerDefine::eCL_Posteffect));
        }
    }
    if (!newCam || !newCam->ActiveAndEnabled() || !depthDistortEffectCamera) {
        runtime::Blit(&source, destination);
        return;
    }
    // This depth image is needed only within this call, whereas those of the pre camera must last
    // from its render until this one.
    const runtime::TemporaryTexture depthTexAll(source.Width(), source.Height(), kDepthImageFormat);
    runtime::Blit(&source, depthTexAll.Get(), depthMatAll.Get());

    runtime::PropertyBlock& values = cutMatDepth->Values();
    values.SetTexture(mainDepthId, depthDistortEffectCamera->depthTexMain.Get());
    values.SetTexture(allDepthId, depthTexAll.Get());
    values.SetTexture(imageId, &source);
    values.SetTexture(mapId, depthDistortEffectCamera->texMain.Get());
    values.SetFloat(strengthId, strength);
    // With an offset of 1, a red of 0.75 gives 2 * 0.75 - 1 = 0.5, and 0.25 gives -0.5, the same
    // distance the other way.
    values.SetFloat(offsetId, offset);
    runtime::Blit(&source, destination, cutMatDepth.Get());
}

void DepthDistortionEffect::OnDisable() {
    PostEffectsBase::OnDisable();
    DestroyPreCamera();
}

void DepthDistortionEffect::OnNodeDestroyed() {
    PostEffectsBase::OnNodeDestroyed();
    DestroyPreCamera();
}

// May run more than once, as when disabling is followed by destruction. The move empties
// `NewCamWorld`, so a second call finds no world to destroy. The world is destroyed and freed
// before its root node.
void DepthDistortionEffect::DestroyPreCamera() {
    if (const std::unique_ptr<CameraWorld> world = std::move(NewCamWorld)) {
        world->Destroy();
    }
    runtime::Destroy(newObj.Get());
}

}  // namespace LightQz
