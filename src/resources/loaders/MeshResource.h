#pragma once

#include "resources/core/ResourceManager.h"
#include "resources/loaders/MeshLoader.h"
#include "resources/loaders/SectionResource.h"

namespace LightQz {

/// A mesh in a file of its own. `InstantiateSceneNode` returns the one mesh that all users share.
class MeshResource : public SectionResource<MeshLoader> {
public:
    using SectionResource::SectionResource;

    bool IsLoaded() const override { return static_cast<bool>(m_mesh); }
    void OnLoaded(int32_t nUseData) override;
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;

protected:
    bool ParseAtOnce() const override { return true; }

private:
    runtime::Ref<runtime::Mesh> m_mesh;  // The loader owns it.
};

/// The manager of meshes.
class MeshResourceManager : public ResourceManagerOf<MeshResource> {
public:
    MeshResourceManager() : ResourceManagerOf(eResType::eMesh, "nfm", AutoUnload::Yes) {}
};

}  // namespace LightQz
