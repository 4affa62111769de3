#pragma once

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The bundle with all shaders. It has no content of its own: the shaders go to `ShaderManager`, which by default
/// loads them from the bundle one by one. The bundle therefore stays open.
class ShaderResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadAssetBundle() const override { return true; }
    bool IsLoaded() const override;
    void SetSceneNode(runtime::Object* obj) override;
    bool LoadCustom() override;
    void OnIOEnd() override {}

protected:
    void LoadNativeAsset(runtime::Bundle& bundle) override;
    void _DestoryRes() override;

private:
    bool m_bIsReadyAB = false;        // The bundle was handed to the shader service.
    std::size_t m_nNumsMaterial = 0;  // The number of shaders that the service had when the load ended.
};

/// The manager of the shader bundle, which is never unloaded.
class ShaderResourceManager : public ResourceManagerOf<ShaderResource> {
public:
    ShaderResourceManager() : ResourceManagerOf(eResType::eShader, "shader", AutoUnload::No, kCacheForever) {}
};

}  // namespace LightQz
