#pragma once

#include <memory>

#include "resources/core/ResourceManager.h"
#include "resources/loaders/JointLoader.h"
#include "resources/loaders/SectionResource.h"
#include "runtime/core/Types.h"

namespace LightQz {

/// The content of a joint resource: its skeleton as a runtime object.
class JointAsset final : public runtime::Object {
public:
    /// Null if the file has no joint record.
    std::shared_ptr<JointConstructor> joints;

    static void Describe(runtime::TypeInfo<JointAsset>& type) { type.Name("LightQz.JointAsset"); }
};

/// A skeleton in a file of its own.
class JointResource : public SectionResource<JointLoader> {
public:
    using SectionResource::SectionResource;

    bool IsLoaded() const override { return static_cast<bool>(m_asset); }
    void OnLoaded(int32_t nUseData) override;
    /// Returns the `JointAsset` and counts no instance.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine /*layer*/) override { return m_asset.Get(); }
    /// It is 0 until the resource is loaded.
    int32_t GetBoneNum() const;

protected:
    bool ParseAtOnce() const override { return IsSupportParallel(); }
    void _DestoryRes() override;

private:
    runtime::Ref<JointAsset> m_asset;
};

/// The manager of skeletons.
class JointResourceManager : public ResourceManagerOf<JointResource> {
public:
    JointResourceManager() : ResourceManagerOf(eResType::eBone, "bone", AutoUnload::Yes) {}
};

}  // namespace LightQz
