#pragma once

#include <memory>

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// A retired resource type; merged effects are now stored inside templates. Creating one logs an error, and its load
/// always fails.
class MergerResource : public Resource {
public:
    explicit MergerResource(std::shared_ptr<ResInfo> row);

    bool IsLoaded() const override { return false; }
    void SetSceneNode(runtime::Object* /*obj*/) override {}
    bool LoadCustom() override { return false; }

protected:
    void _DestoryRes() override {}
};

/// The manager of the retired type, for catalogues that still have such rows.
class MergerResourceManager : public ResourceManagerOf<MergerResource> {
public:
    MergerResourceManager();
};

}  // namespace LightQz
