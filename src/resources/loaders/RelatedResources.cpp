/*
 * Maps ids to weak references and resolves them at lookup, so an entry may outlive its resource
 * and then gives null.
 */
#include "resources/loaders/RelatedResources.h"

#include "kernel/data/WorldType.h"
#include "resources/core/Resource.h"

namespace LightQz {

void RelatedResources::Add(const std::shared_ptr<Resource>& resource) {
    if (resource != nullptr) {
        m_resources[resource->ResID()] = resource;
    }
}

void RelatedResources::AddDependenciesOf(Resource& owner) {
    for (const int32_t id : owner.GetNeedResources()) {
        Add(owner.GetNeedResource(id));
    }
}

std::shared_ptr<Resource> RelatedResources::Find(int32_t id) const {
    const auto found = m_resources.find(id);
    // A resource can still be referenced elsewhere after its destruction or before its content
    // exists, so a successful lock is not enough.
    std::shared_ptr<Resource> resource = found != m_resources.end() ? found->second.lock() : nullptr;
    return resource != nullptr && !resource->IsDestroyed() && resource->IsLoaded() ? resource : nullptr;
}

runtime::Object* SharedContentOf(Resource& dependency) {
    runtime::Object* content = dependency.InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default);
    // Takes back the instance that the call above counted.
    dependency.DestroySceneNode(content);
    return content;
}

}  // namespace LightQz
