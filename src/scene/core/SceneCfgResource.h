#pragma once

#include <cstdint>

#include "data/stream/MemoryBuffer.h"
#include "resources/core/ResourceManager.h"

namespace LightQz {

class SceneCfgBase;

/// The bytes of a map's scene configuration. The map requests it by the id in its row and fills its configuration
/// object from it.
class SceneCfgResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return m_init; }
    bool LoadCustom() override;
    void OnLoaded(int32_t nUseData) override;

    /// Reads the whole file into `config`, as often as it is called. Throws NullReferenceError unless it is loaded.
    void LoadSceneConfig(SceneCfgBase& config);

protected:
    void _DestoryRes() override;

private:
    bool m_init = false;
    MemoryBuffer m_buffer;
};

/// The manager of the scene configurations, which stay cached for 30 seconds after their last release.
class SceneCfgResourceManager : public ResourceManagerOf<SceneCfgResource> {
public:
    SceneCfgResourceManager() : ResourceManagerOf(eResType::eSceneCfg, "scfg", AutoUnload::Yes, 30) {}
};

}  // namespace LightQz
