#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "resources/core/Resource.h"

namespace LightQz {

class ResourceSingleton;

/// The resources that the engine keeps loaded for its whole life: the error and default textures, the default model,
/// the distortion textures and the UI data. `ResourceSingleton` owns it and starts it after the engine's preloads.
class BuiltInResources {
public:
    explicit BuiltInResources(ResourceSingleton& service) : m_service(service) {}

    /// Loads the UI data and the pink texture now, and the others now or after a delay.
    void Load();
    /// Advances that delay.
    void Update(float deltaTime);
    void Release();

    const std::shared_ptr<Resource>& DefaultModel() const { return m_defaultModel; }
    const std::shared_ptr<Resource>& UIData() const { return m_rUIDataResource; }

private:
    static constexpr float kDelayNeedTime = 4.5f;

    void _ProLoadResAfterEngineInited();
    std::shared_ptr<Resource> Hold(int32_t id, const OnResourceLoaded& onLoaded = {}, int32_t weight = 2);

    ResourceSingleton& m_service;
    std::vector<std::shared_ptr<Resource>> m_held;  // One entry for each reference.
    std::shared_ptr<Resource> m_defaultModel, m_rUIDataResource, m_ObjectDistortionTexRes;
    std::optional<float> m_fCurDelayTime;  // Set while the delay runs.
};

}  // namespace LightQz
