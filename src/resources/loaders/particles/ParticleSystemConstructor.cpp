/*
 * Creates a template's particle system on the master copy and completes it on each instance. The
 * record is applied in two halves: `Instantiate` sets the modules and a material, and
 * `SetDataToInstantiate` adds the renderer's settings, the mesh and the texture. The second half
 * needs the resources that `LoadRelativeResource` has kept.
 */
#include "resources/loaders/particles/ParticleSystemConstructor.h"

#include "components/option/SCENENODEOPTIONS.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/OutterScriptHelper.h"

namespace LightQz {

static const OutterScriptHelper::Entry<ParticleSystemConstructor> kParticleSystemEntry(
    ResourceToken::FLAG_SCENENODE_PARTICLE_TOKEN);

bool ParticleSystemConstructor::LoadRelativeResource(const RelatedResources& resources) {
    m_dResourcesNeeded = resources;
    return true;
}

runtime::Object* ParticleSystemConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                        const InstantiatedObjects& /*master*/) {
    runtime::ParticleSystem& system = runtime::ParticleSystem::AddTo(node);
    mParticleData.Instantiate(system);
    // Pausing must come last, because `mParticleData.Instantiate` reactivates a node that was
    // active, and that starts the system.
    system.Pause();
    return &system;
}

void ParticleSystemConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    if (const runtime::Node* node = instance.FindNode(nParentId)) {
        mParticleData.SetRelativeResource(*node->Get<runtime::ParticleSystem>(), m_dResourcesNeeded, m_fGetMesh);
    }
}

void ParticleSystemConstructor::FillOption(const OptionTarget& target) const {
    target.record._particle = target.node.Get<runtime::ParticleSystem>();
    target.StoreRenderer(*target.node.Get<runtime::Renderer>());
}

}  // namespace LightQz
