#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>

#include "resources/loaders/templates/JointConstructor.h"
#include "runtime/scene/Node.h"

namespace LightQz {

/// The runtime objects of a template's master copy or of one instance, by the object ids that the template stores.
/// `TemplateMaster` fills it, and the component constructors resolve their references through it. The record of an
/// instance exists only while the instance is assembled.
class InstantiatedObjects {
public:
    /// Clones the master copy and returns the record of the clone. It must not outlive this record.
    InstantiatedObjects Clone() const;

    /// The node, transform or component with this id, or null.
    runtime::Object* Find(int32_t objectId) const;
    /// The same, but also null if the object is not a `T`.
    template <class T>
    T* Find(int32_t objectId) const {
        return dynamic_cast<T*>(Find(objectId));
    }
    /// The node of the transform with this id, or null. Constructors name their node in this way, in `nParentId`.
    runtime::Node* FindNode(int32_t transformId) const;
    /// The node of the first bone with this joint path, or null.
    runtime::Node* FindBone(std::string_view path) const;

    runtime::Ref<runtime::Node> templateRoot;
    // Only the master copy fills these two. An instance finds its objects through them, so it builds no map of its own.
    std::unordered_map<int32_t, runtime::Ref<runtime::Object>> dInstantiatedObjects;
    JointInstanceBundle bJointInst;

private:
    const InstantiatedObjects& Master() const { return m_master != nullptr ? *m_master : *this; }
    runtime::Object* CounterpartOf(runtime::Object* original) const;

    const InstantiatedObjects* m_master = nullptr;
    std::unordered_map<int32_t, runtime::Object*> m_copies;  // By the instance id of the master copy's object.
};

}  // namespace LightQz
