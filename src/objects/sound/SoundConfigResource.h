#pragma once

#include <memory>

#include "resources/core/ResourceManager.h"

namespace LightQz {

class SoundCollection;

/// The sound configuration, which lists all events and their sound data. It reads the collection of the active back
/// end and passes it to `SoundSingleton`. A forced reload destroys the service's collection and installs the new one.
class SoundConfigResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    /// Always true in development mode, in which the service receives no collection from this resource.
    bool IsLoaded() const override;
    void OnLoaded(int32_t nUseData) override;

    // It has no scene content.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine /*layer*/) override { return nullptr; }
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) override { return nullptr; }
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    bool _LoadByCustom() override;
    void _DestoryRes() override;

private:
    std::shared_ptr<SoundCollection> m_collection;
};

class SoundConfigResourceManager : public ResourceManagerOf<SoundConfigResource> {
public:
    SoundConfigResourceManager() : ResourceManagerOf(eResType::eSoundConfig, "soundcfg", AutoUnload::Yes) {}
};

}  // namespace LightQz
