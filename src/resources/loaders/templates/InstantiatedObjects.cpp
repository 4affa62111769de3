/*
 * Finds a template's objects by stored id or joint path, in the master copy as well as in a clone.
 * A clone holds only a pointer to the master record and the map that cloning fills. Each lookup
 * therefore searches the master's tables and then translates the hit into the clone's counterpart.
 * On the master record itself the translation returns the object unchanged.
 */
#include "resources/loaders/templates/InstantiatedObjects.h"

#include <algorithm>

namespace LightQz {

InstantiatedObjects InstantiatedObjects::Clone() const {
    InstantiatedObjects instance;
    instance.m_master = this;
    // Leaves room for two entries per bone, its transform and its node: 10 listed objects and 30
    // bones reserve 70.
    instance.m_copies.reserve(dInstantiatedObjects.size() + 2 * bJointInst.vBone.size());
    instance.templateRoot = runtime::Clone(templateRoot.Get(), &instance.m_copies);
    return instance;
}

runtime::Object* InstantiatedObjects::CounterpartOf(runtime::Object* original) const {
    if (m_master == nullptr || original == nullptr) {
        return original;
    }
    const auto found = m_copies.find(original->Id());
    return found != m_copies.end() ? found->second : nullptr;
}

runtime::Object* InstantiatedObjects::Find(int32_t objectId) const {
    const auto& objects = Master().dInstantiatedObjects;
    const auto found = objects.find(objectId);
    return found != objects.end() ? CounterpartOf(found->second.Get()) : nullptr;
}

runtime::Node* InstantiatedObjects::FindNode(int32_t transformId) const {
    const auto* transform = Find<runtime::Transform>(transformId);
    return transform != nullptr ? &transform->GetNode() : nullptr;
}

runtime::Node* InstantiatedObjects::FindBone(std::string_view path) const {
    const JointInstanceBundle& joints = Master().bJointInst;
    const auto found = std::ranges::find(joints.vPaths, path);
    runtime::Transform* bone =
        found != joints.vPaths.end() ? joints.vBone[found - joints.vPaths.begin()].Get() : nullptr;
    return bone != nullptr ? static_cast<runtime::Node*>(CounterpartOf(&bone->GetNode())) : nullptr;
}

}  // namespace LightQz
