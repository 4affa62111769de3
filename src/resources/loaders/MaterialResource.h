#pragma once

#include <memory>

#include "resources/core/ResourceManager.h"
#include "resources/loaders/SplitMaterialLoader.h"

namespace LightQz {

/// A material in a file of its own, whose textures are the resources that it depends on. `InstantiateSceneNode` returns
/// the one material that all users share. It is destroyed with the resource, even if renderers still use it.
class MaterialResource : public Resource {
public:
    using Resource::Resource;

    bool Compress() const override;
    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return static_cast<bool>(m_material); }
    void SetStream(std::shared_ptr<RuvoStream> stream) override;
    bool LoadCustom() override;

    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    void _DestoryRes() override;

private:
    std::unique_ptr<SplitMaterialLoader> m_loader;
    runtime::Ref<runtime::Material> m_material;  // The loader owns it.
};

/// The manager of materials. A released material is cached for the default time unless material caching is off.
class MaterialResourceManager : public ResourceManagerOf<MaterialResource> {
public:
    MaterialResourceManager();
};

}  // namespace LightQz
