#pragma once

#include <memory>
#include <vector>

#include "data/anim/AnimationData.h"
#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The file that holds the animation clips of all floating texts: a version, a count and the clips.
class FloatStringClipData final : public AnimationBaseData {
public:
    using Clips = std::vector<std::shared_ptr<AnimationClipData>>;

    /// Throws for damaged data.
    void Fields(RecordArchive& field) override;

    const Clips& GetAnimationClipsData() const { return m_ListData; }
    void SetAnimationClipsData(Clips clips) { m_ListData = std::move(clips); }

private:
    uint32_t m_version = 1;
    Clips m_ListData;
};

/// The resource with the clips of the floating texts. The engine start loads it, and it has no instances.
class FloatStringResource final : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return m_aAnimationClipData != nullptr; }
    bool LoadCustom() override;
    /// Null until the resource has loaded.
    const FloatStringClipData* GetAnimationData() const { return m_aAnimationClipData.get(); }

    runtime::Object* InstantiateSceneNode(eCullLayerDefine /*layer*/) override { return nullptr; }
    void DestroySceneNode(runtime::Object* obj) override;

protected:
    void _DestoryRes() override { m_aAnimationClipData = nullptr; }

private:
    std::unique_ptr<FloatStringClipData> m_aAnimationClipData;
};

class FloatStringResourceManager : public ResourceManagerOf<FloatStringResource> {
public:
    FloatStringResourceManager() : ResourceManagerOf(eResType::eFloatString, "floatstring") {}
};

}  // namespace LightQz
