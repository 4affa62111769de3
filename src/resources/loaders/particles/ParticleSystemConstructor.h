#pragma once

#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/particles/ParticleSystemData.h"

namespace LightQz {

/// Reads the record of a template's particle system and adds the system with its renderer.
class ParticleSystemConstructor final : public IOutterConstructor {
public:
    bool LoadData(RuvoStream& stream) override { return mParticleData.Load(stream); }
    /// Only keeps the resources, because each instance looks its texture up.
    bool LoadRelativeResource(const RelatedResources& resources) override;
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eParticleSystem; }
    void FillOption(const OptionTarget& target) const override;
    void Destroy() override { mParticleData.Destroy(); }

private:
    ParticleSystemData mParticleData;
    RelatedResources m_dResourcesNeeded;
};

}  // namespace LightQz
