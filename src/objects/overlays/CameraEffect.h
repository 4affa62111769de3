#pragma once

#include <cstdint>
#include <unordered_map>

#include "kernel/data/WorldType.h"
#include "resources/core/ResourceUse.h"
#include "runtime/scene/Node.h"

namespace LightQz {

/// Shows effect templates 10 units in front of a camera, each under its resource id. An effect is placed once, when its
/// resource has loaded. The effects end with this object.
class CameraEffect {
public:
    CameraEffect(eWorldType world, runtime::Node* cameraRoot) : m_camWorldType(world), m_camRoot(cameraRoot) {}
    CameraEffect(const CameraEffect&) = delete;
    CameraEffect& operator=(const CameraEffect&) = delete;

    /// Creates or deletes the effect. One that is already shown or loading is not created again.
    void ActiveCameraEffect(bool active, int32_t resourceId);

private:
    void Place(runtime::Node& effect) const;

    std::unordered_map<int32_t, ResourceUse> m_effects;
    eWorldType m_camWorldType;
    runtime::Ref<runtime::Node> m_camRoot;
};

}  // namespace LightQz
