/*
 * Resolves an instance handle and a component index to a component or a node. A component comes
 * from the instance's binder; a node comes either straight from the instance or from the binder,
 * and the search by type on a node builds on that. Each failure is sorted into a missing binder or
 * a missing target, and `checked` decides between null and an exception.
 */
#include "lua_api/ui/IdPair.h"

#include <string>

#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {

namespace {

// These two throw unless the missing target is tolerated.
[[gnu::cold]] std::nullptr_t OnMissingBinder(IdPair address, Checked checked) {
    // `No` and `Component` throw here. The result type nullptr_t lets callers return it as any
    // pointer.
    if (checked != Checked::Binder && checked != Checked::Fully) {
        throw runtime::NullReferenceError("There is no UI instance with a binder under the handle " +
                                          std::to_string(address.fatherId) + ".");
    }
    return nullptr;
}

[[gnu::cold]] std::nullptr_t OnMissingTarget(IdPair address, const runtime::Type& type, Checked checked) {
    if (checked != Checked::Component && checked != Checked::Fully) {
        throw runtime::NullReferenceError("The UI instance " + std::to_string(address.fatherId) + " has no " +
                                          std::string(type.ShortName()) + " at index " +
                                          std::to_string(address.componentId) + ".");
    }
    return nullptr;
}

// Index -5 names the root under `BelowOne` but not under `ZeroAndMinusOne`; under `None`, no index
// does.
bool NamesRoot(int32_t componentId, RootIndex root) {
    return root == RootIndex::BelowOne ? componentId < 1
                                       : root == RootIndex::ZeroAndMinusOne && (componentId == 0 || componentId == -1);
}

}  // namespace

runtime::Component* IdPair::FindComponent(const runtime::Type& type, Checked checked) const {
    ZUroz::TemplateBinder* binder = UIResFacade::GetBinderByFindId(fatherId);
    if (binder == nullptr) {
        return OnMissingBinder(*this, checked);
    }
    runtime::Component* component = binder->GetComponent(componentId);
    // The comparison of exact types comes first and spares the call of `Matches` when it succeeds.
    const bool matches = component != nullptr && (&component->ExactType() == &type || type.Matches(component));
    return matches ? component : OnMissingTarget(*this, type, checked);
}

runtime::Node* IdPair::FindNode(RootIndex root, Checked checked) const {
    runtime::Node* node = nullptr;
    // The root is found without a binder, so an unknown handle counts as a missing target here.
    // With `ZeroAndMinusOne` and `Checked::Component`, an unknown handle gives null for index 0
    // but throws for index 3.
    if (NamesRoot(componentId, root)) {
        node = UIResFacade::GetObjByFindId(fatherId);
    } else if (ZUroz::TemplateBinder* binder = UIResFacade::GetBinderByFindId(fatherId)) {
        node = binder->GetSceneNode(componentId);
    } else {
        return OnMissingBinder(*this, checked);
    }
    return node != nullptr ? node : OnMissingTarget(*this, runtime::TypeOf<runtime::Node>(), checked);
}

runtime::Component* IdPair::FindOnNode(const runtime::Type& type, RootIndex root, Checked checked) const {
    const runtime::Node* node = FindNode(root, checked);
    // Null arrives here only if `checked` tolerates it; otherwise `FindNode` has thrown.
    if (node == nullptr) {
        return nullptr;
    }
    if (&type == &runtime::TypeOf<runtime::Transform>()) {
        return &node->Transform();
    }
    runtime::Component* component = node->Get(type);
    return component != nullptr ? component : OnMissingTarget(*this, type, checked);
}

}  // namespace luaBridge
