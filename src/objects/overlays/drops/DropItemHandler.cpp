#include "objects/overlays/drops/DropItemHandler.h"

#include <memory>
#include <utility>

#include "kernel/data/WorldType.h"
#include "objects/overlays/drops/DPBackground.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {
namespace {

struct DropState {
    std::shared_ptr<Resource> resource;
    runtime::Ref<runtime::Node> model;
    std::unique_ptr<DPBackground> background;
};

DropState& Drops() {
    static DropState& state = *new DropState;  // It must not touch nodes when the process exits.
    return state;
}

void OnDropModelLoaded(Resource& resource) {
    DropState& drops = Drops();
    if (drops.background == nullptr) {
        drops.model =
            dynamic_cast<runtime::Node*>(resource.InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default));
        drops.background = std::make_unique<DPBackground>(*drops.model);
    }
}

}  // namespace

void DropItemHandler::Initialization() {
    std::shared_ptr<Resource>& resource = Drops().resource;
    if (resource != nullptr) {
        return;
    }
    resource = ResourceSingleton::Inst->LoadResourceByID(s_resID, &OnDropModelLoaded);
    if (resource != nullptr && resource->IsLoaded()) {
        OnDropModelLoaded(*resource);
    }
}

DPBackground* DropItemHandler::background() {
    return Drops().background.get();
}

void DropItemHandler::Update() {
    if (DPBackground* items = background()) {
        items->Update();
    }
}

void DropItemHandler::Reset() {
    const DropState drops = std::exchange(Drops(), {});
    if (drops.resource != nullptr && !drops.resource->IsDestroyed()) {
        drops.resource->DestroySceneNode(drops.model.Get());
        ResourceSingleton::Inst->UnLoadResource(drops.resource, &OnDropModelLoaded);
    }
}

}  // namespace LightQz
