#pragma once

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The file with all environments. It keeps nothing: its bytes are read into `EnvironmentSingleton` when they arrive.
class EnvironmentResource final : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return false; }
    /// True once the data has been read, so that the start-up, which waits for the load's callback, goes on.
    bool IsValildResource() const override { return m_wasRead; }
    bool LoadCustom() override;
    runtime::Object* InstantiateSceneNode(eCullLayerDefine /*layer*/) override { return nullptr; }
    void DestroySceneNode(runtime::Object* /*obj*/) override {}

protected:
    void _DestoryRes() override {}

private:
    bool m_wasRead = false;
};

class EnvironmentResourceManager final : public ResourceManagerOf<EnvironmentResource> {
public:
    EnvironmentResourceManager()
        : ResourceManagerOf(eResType::eEnvironment, "environment", AutoUnload::No, kCacheForever) {}
};

}  // namespace LightQz
