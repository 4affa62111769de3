/*
 * Lends the descendants of the registered nodes to one camera for the length of its render.
 * `OnPreCull` changes their layer and material and notes the old materials in `originMat`;
 * `OnPostRender` puts the materials back and empties that list. Both are attached to the camera
 * only while the component is enabled.
 */
#include "render/post/image/CameraPerRender.h"

#include <algorithm>

#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

// A renderer without a mesh is left out and keeps its own material.
bool DrawsMesh(const runtime::Node& node) {
    const auto* filter = node.Get<runtime::MeshFilter>();
    const auto* skinned = node.Get<runtime::SkinnedRenderer>();
    return (filter != nullptr && filter->SharedMesh() != nullptr) ||
           (skinned != nullptr && skinned->SharedMesh() != nullptr);
}

}  // namespace

static const runtime::Described<CameraPerRender> describedCameraPerRender;

void CameraPerRender::Describe(runtime::TypeInfo<CameraPerRender>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.CameraPerRender").Base<RuvoBehaviour>();
}

void CameraPerRender::Init(int32_t layer, runtime::Texture* tex) {
    CreateResources();  // The node may not have been active yet.
    nLayer = layer;
    distorMapMat->Values().SetTexture(runtime::Shader::Id("_Texture2"), tex);
}

// Either `Init` or `OnEnable` may come first, so each resource is created only if it does not
// exist yet. Without a camera there is no target, but a later call can still create it.
void CameraPerRender::CreateResources() {
    if (!distorMapMat) {
        distorMapMat = runtime::Make<runtime::Material>(runtime::Shader::Find("hidden/textured_distortion_map"));
    }
    runtime::Camera* camera = GetNode().Get<runtime::Camera>();
    if (camera != nullptr && !target) {
        // The size is taken once, so a later change of the viewport does not resize the map. The
        // lower bound of 1 avoids an empty texture.
        const runtime::Rect pixels = camera->PixelViewport();
        target = runtime::Make<runtime::RenderTexture>(std::max(runtime::ToInt(pixels.width), 1),
                                                       std::max(runtime::ToInt(pixels.height), 1));
        target->SetName("renderTarget");
        camera->SetTarget(target.Get());
    }
}

void CameraPerRender::OnEnable() {
    CreateResources();
    if (runtime::Camera* camera = GetNode().Get<runtime::Camera>()) {
        camera->beforeCull.Add(runtime::Bind<&CameraPerRender::OnPreCull>(this));
        camera->afterRender.Add(runtime::Bind<&CameraPerRender::OnPostRender>(this));
    }
}

void CameraPerRender::OnDisable() {
    // The bindings must match those of `OnEnable`, or the camera would go on calling a disabled
    // component.
    if (runtime::Camera* camera = GetNode().Get<runtime::Camera>()) {
        camera->beforeCull.Remove(runtime::Bind<&CameraPerRender::OnPreCull>(this));
        camera->afterRender.Remove(runtime::Bind<&CameraPerRender::OnPostRender>(this));
    }
}

void CameraPerRender::OnNodeDestroyed() {
    runtime::Destroy(target.Get());
    runtime::Destroy(distorMapMat.Get());
}

// `parent` itself keeps its layer; the same holds for the material in `SetMaterial`.
void CameraPerRender::SetLayer(int32_t newLayer, const runtime::Node& parent) {
    for (runtime::Node* child : parent.Children()) {
        child->SetLayerBelow(newLayer);
    }
}

void CameraPerRender::SetMaterial(runtime::Material* newMat, const runtime::Node& parent) {
    for (const runtime::Node* child : parent.Children()) {
        auto* renderer = child->Get<runtime::Renderer>();
        if (renderer != nullptr && DrawsMesh(*child)) {
            // The old material must be noted before it is replaced. A renderer reached twice gets
            // two entries, the second of which holds the distortion material.
            originMat.emplace_back(renderer, renderer->SharedMaterial());
            renderer->SetSharedMaterial(newMat);
        }
        SetMaterial(newMat, *child);
    }
}

void CameraPerRender::OnPreCull(runtime::Camera&) {
    for (const runtime::Ref<runtime::Node>& node : distortionObjs) {
        // A registered node may have been destroyed since, which leaves an empty reference in the
        // list.
        if (node) {
            SetLayer(nLayer, *node);
            SetMaterial(distorMapMat.Get(), *node);
        }
    }
}

void CameraPerRender::OnPostRender(runtime::Camera&) {
    for (const runtime::Ref<runtime::Node>& node : distortionObjs) {
        if (node) {
            SetLayer(0, *node);
        }
    }
    // Backwards, because a renderer below two registered nodes has its own material in its first entry.
    for (; !originMat.empty(); originMat.pop_back()) {
        if (const auto& [renderer, material] = originMat.back(); renderer) {
            renderer->SetSharedMaterial(material.Get());
        }
    }
}

}  // namespace LightQz
