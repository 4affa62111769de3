#pragma once

#include <memory>
#include <vector>

#include "data/anim/AnimationEnums.h"
#include "resources/loaders/templates/IEngineObjectConstructor.h"

namespace LightQz {

class EffectCombineDataBeta;

/// The clips of a clip player. They are stored in the template, or belong to animation resources.
class TemplateClips {
public:
    /// Reads one stored clip, which `Destroy` destroys.
    runtime::AnimationClip& Read(RuvoStream& stream);
    /// Adds the clip of an animation resource. Null is ignored.
    void AddShared(runtime::AnimationClip* clip) { m_shared.emplace_back(clip); }
    void Destroy();

    /// Adds a clip player that has every clip under the clip's own name.
    runtime::ClipPlayer& AddPlayer(runtime::Node& node) const;

private:
    std::vector<runtime::Ref<runtime::AnimationClip>> m_stored, m_shared;
};

/// Adds a clip player without a default clip. The template loader fills it from an animation record.
class AnimationConstructor final : public IEngineObjectConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eAnimation; }
    void FillOption(const OptionTarget& target) const override;
    void Destroy() override { vAnimationClips.Destroy(); }

    bool bPlayAutomatically = false;
    AnimationCullingType tCullingType = AnimationCullingType::BasedOnRenderers;
    TemplateClips vAnimationClips;
};

/// Reads an exported animator and adds a clip player in its place, which plays the first clip when it is enabled.
class AnimatorConstructor final : public IOutterConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eAnimation; }
    void FillOption(const OptionTarget& target) const override;
    void Destroy() override { m_vClip.Destroy(); }

private:
    int32_t cullMode = 0;
    TemplateClips m_vClip;
};

/// Adds the controller of a merged effect, and gives the controller of each instance the template's effect data.
class MergeEffectConstructor final : public IEngineObjectConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eCustomAnimation; }
    void FillOption(const OptionTarget& target) const override;

    std::shared_ptr<EffectCombineDataBeta> dMergeEffectData;
};

}  // namespace LightQz
