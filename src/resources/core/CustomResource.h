#pragma once

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// A file of bytes that the game interprets itself. They can be read through `GetStream` for as long as the resource
/// lives, because a user who asks for a loaded resource needs them too.
class CustomResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsSupportParallel() const override { return true; }
    bool IsLoaded() const override { return m_Streamdata != nullptr; }
    /// Null, which ends a load, keeps the bytes and rewinds them for the next reader.
    void SetStream(std::shared_ptr<RuvoStream> stream) override;

protected:
    bool _LoadByCustom() override { return true; }
    void _DestoryRes() override;
};

/// The manager of custom files, which are not cached.
class CustomResourceManager : public ResourceManagerOf<CustomResource> {
public:
    CustomResourceManager() : ResourceManagerOf(eResType::eCustom, "custom", AutoUnload::Yes, 0) {}
};

}  // namespace LightQz
