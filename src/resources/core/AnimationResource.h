#pragma once

#include <cstdint>
#include <memory>

#include "resources/core/ResourceManager.h"

namespace runtime {
class AnimationClip;
}

namespace LightQz {

class AnimationClipData;

/// An animation clip, shared by all objects that play it. The extra value of its row holds the animation's id in the
/// animation table (top byte) and its length in milliseconds (low 24 bits). The row's extra object may be the id of a
/// resource that must be loaded first.
class AnimationResource : public Resource {
public:
    explicit AnimationResource(std::shared_ptr<ResInfo> row);
    ~AnimationResource() override;

    bool IsLoadBytes() const override;
    bool IsSupportParallel() const override { return IsLoadBytes(); }
    bool IsLoaded() const override;
    void SetSceneNode(runtime::Object* obj) override;
    void LoadCustomByParallel(const runtime::Value& /*state*/) override { LoadCustom(); }
    void OnLoaded(int32_t nUseData) override;

    // The first two return the clip. Instances are not counted.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine layer) override;
    void DestroySceneNode(runtime::Object* /*obj*/) override {}

    int32_t GetAnimationIndex() const { return m_nIndex; }
    // Lengths in seconds from the catalogue, which need no loaded resource.
    /// A looping animation counts as practically endless.
    static float GetAnimationLife(int32_t resID);
    /// The length of one pass.
    static float GetAnimationClipLife(int32_t resID);

protected:
    void Init() override;
    bool _LoadByCustom() override;
    void _DestoryRes() override;

private:
    int32_t m_nIndex = 0;
    runtime::Ref<runtime::AnimationClip> m_cAnimationClip;
    std::unique_ptr<AnimationClipData> m_cAnimationClipData;  // Read on the worker, converted in `OnLoaded`.
};

/// The manager of animation clips. A released clip is cached for the default time unless animation caching is off.
class AnimationResourceManager : public ResourceManagerOf<AnimationResource> {
public:
    AnimationResourceManager();
};

}  // namespace LightQz
