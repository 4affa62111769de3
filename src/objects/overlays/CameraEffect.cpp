/*
 * Keeps one resource use for each effect id; its entry in the map is both the guard against a
 * second request and what keeps the effect alive.
 */
#include "objects/overlays/CameraEffect.h"

#include "render/camera/RenderSingleton.h"

namespace LightQz {

void CameraEffect::ActiveCameraEffect(bool active, int32_t resourceId) {
    if (!active) {
        m_effects.erase(resourceId);
        return;
    }
    ResourceUse& effect = m_effects[resourceId];
    if (effect) {
        return;
    }
    // The callback may hold `effect` by reference because an unordered_map does not move its
    // elements when other ids are added.
    effect.Request(resourceId, [this, &effect](bool /*loaded*/) {
        if (auto* node = dynamic_cast<runtime::Node*>(effect.Instantiate())) {
            Place(*node);
        }
    });
}

void CameraEffect::Place(runtime::Node& effect) const {
    constexpr float kDistance = 10;
    const runtime::Transform& camera = m_camRoot->Transform();
    effect.Transform().SetPosition(camera.Position() + camera.Forward() * kDistance);
    RenderSingleton::Inst->AddScene(true, effect, m_camWorldType);
}

}  // namespace LightQz
