#pragma once

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace luaBridge {

/// Keeps a node that was moved to another parent tied to its former one, on which this component sits: the node is
/// shown, hidden and destroyed with it.
class UIActiveBinderComponent : public runtime::Behaviour {
public:
    /// Moves the node below `newParent` and binds it to its current parent. Throws NullReferenceError if it has none.
    static void BindAndChangeParent(runtime::Node& node, runtime::Node& newParent, bool isResetPos);
    /// Binds the node at its current distance from this one.
    void SetTarget(runtime::Node& node);
    /// Chooses whether the bound node is shown while this one is active.
    void SetValue(bool val);
    static void Describe(runtime::TypeInfo<UIActiveBinderComponent>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnNodeDestroyed() override;

private:
    /// Returns the component for tying the node to the parent. Each bound node has one of its own.
    static UIActiveBinderComponent* FindBinder(runtime::Node& parent, const runtime::Node& node);
    void PlaceAndShowTarget();

    runtime::Ref<runtime::Node> target;
    runtime::Vec3 offsetPos;
    bool value = true;
};

/// Leads from a bound node to the component that controls it.
class UIActiveBinderComponentRef : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<UIActiveBinderComponentRef>& type);

    runtime::Ref<UIActiveBinderComponent> binder;
};

}  // namespace luaBridge
