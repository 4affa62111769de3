/*
 * Makes the pooled event records and two resource managers available to the program. `PoolManager`
 * and `ResourceSingleton` have to be set up before the call, because it fetches both instances
 * through `Required` and registers into them directly.
 */
#include "objects/animevent/AnimEventAssets.h"

#include "kernel/pool/PoolManager.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/animevent/ConcomitantResource.h"
#include "objects/animevent/UseEventData.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"

namespace LightQz {

void RegisterAnimEventAssets() {
    runtime::Required(PoolManager::Inst).RegObjectPool(UseEventData::kPoolType, MakePool<UseEventDataPool>());
    ResourceSingleton& resources = runtime::Required(ResourceSingleton::Inst);
    resources.RegManager(eResType::eAnimEvent, std::make_unique<AnimationEventResourceManager>());
    resources.RegManager(eResType::eConcomitant, std::make_unique<ConcomitantResourceManager>());
}

}  // namespace LightQz
