#pragma once

#include <string>

#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "runtime/skeleton/SkeletonUtility.h"

namespace LightQz {

/// Adds a 2D skeleton. The record carries its source and its atlas text, and the id of a material resource.
class Skel2DResourceConstructor final : public IOutterConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    bool LoadRelativeResource(const RelatedResources& resources) override;
    /// A missing material is logged and replaced by an untextured one.
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    // The option component must know the renderer to hide and to tint the skeleton.
    eSNOComponent SnoCompType() const override { return eSNOComponent::eMeshRenderer; }
    void FillOption(const OptionTarget& target) const override;
    void Destroy() override;

private:
    void LoadSource(RuvoStream& stream);
    void LoadOptions(RuvoStream& stream);
    runtime::Material* FindMaterial();

    runtime::Skel2DData m_source;
    runtime::SkeletonOptions m_options;
    float m_scale = 0.01f, m_defaultMix = 0;
    std::string m_atlastext;
    int32_t m_nMatId = -1;
    RelatedResources m_dResourcesNeeded;

    // All instances share these.
    runtime::Ref<runtime::SkeletonDataAsset> m_skeletonDataAsset;
    runtime::Ref<runtime::SkeletonAtlasAsset> m_atlasAsset;
    runtime::Ref<runtime::Material> m_fallbackMaterial;
};

/// Adds the component that updates the utility bones of the node's skeleton.
class SkeletonUtilityConstructor final : public IOutterConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
};

/// Ties the node to a bone of the nearest skeleton utility above it. The node keeps its stored placement until the
/// skeleton takes its first step.
class SkeletonUtilityBoneConstructor final : public IOutterConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

private:
    std::string m_sBoneName;
    runtime::SkeletonUtilityBone::Mode m_Mode{};
    bool position = false, rotation = false, scale = false, zPosition = false;
};

}  // namespace LightQz
