#include "render/effects/control/RenderLayer.h"

#include "runtime/particles/ParticleSystem.h"

namespace LightQz {

static const runtime::Described<RenderLayer> describedRenderLayer;
static const runtime::Described<RenderLayerShare> describedRenderLayerShare;

void RenderLayer::Describe(runtime::TypeInfo<RenderLayer>& type) {
    type.Name("Talo.EffectMake.RenderLayer").Base<Behaviour>().Field("v_CurLayer", &RenderLayer::v_CurLayer);
}

void RenderLayerShare::Describe(runtime::TypeInfo<RenderLayerShare>& type) {
    type.Name("Talo.EffectMake.RenderLayerShare").Base<RenderLayer>();
}

int32_t RenderLayer::F_GetRenderLayer() {
    if (v_CurLayer < 1000) {
        v_CurLayer += 3000;
    }
    return v_CurLayer;
}

void RenderLayer::Start() {
    const auto setQueue = [queue = F_GetRenderLayer()](runtime::Material* material) {
        if (material != nullptr) {
            material->SetQueue(queue);
        }
    };
    if (auto* mesh = GetNode().Get<runtime::MeshRenderer>()) {
        setQueue(mesh->SharedMaterial());
    }
    if (auto* particles = GetNode().Get<runtime::ParticleRenderer>()) {
        setQueue(ParticleMaterial(*particles));
    }
}

runtime::Material* RenderLayer::ParticleMaterial(runtime::Renderer& renderer) const {
    return renderer.OwnMaterial();
}

runtime::Material* RenderLayerShare::ParticleMaterial(runtime::Renderer& renderer) const {
    return renderer.SharedMaterial();
}

}  // namespace LightQz
