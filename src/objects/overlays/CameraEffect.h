#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "kernel/data/WorldType.h"
#include "runtime/scene/Node.h"

namespace LightQz {

class Resource;

/// Shows effect templates 10 units in front of a camera, each under its resource id. An effect is placed once, when its
/// resource has loaded. The effects end with this object.
class CameraEffect {
public:
    CameraEffect(eWorldType world, runtime::Node* cameraRoot) : m_camWorldType(world), m_camRoot(cameraRoot) {}
    ~CameraEffect();
    CameraEffect(const CameraEffect&) = delete;
    CameraEffect& operator=(const CameraEffect&) = delete;

    /// Creates or deletes the effect. One that is already shown or loading is not created again.
    void ActiveCameraEffect(bool active, int32_t resourceId);

private:
    struct Effect {
        std::shared_ptr<Resource> resource;
        runtime::Ref<runtime::Node> node;  // null while the resource is loading
    };

    void _CreateCameraEffect(int32_t resourceId);
    void _DeleteCameraEffect(int32_t resourceId);
    void OnEffectLoaded(Resource& resource);

    std::unordered_map<int32_t, Effect> m_listCameraEffectNodes;
    eWorldType m_camWorldType;
    runtime::Ref<runtime::Node> m_camRoot;
};

}  // namespace LightQz
