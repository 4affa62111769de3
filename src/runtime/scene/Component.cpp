/*
 * Registers the three base types of components by name and connects changes of their state to
 * LifeCycle, which runs the hooks.
 */
#include "runtime/scene/Component.h"

#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace runtime {

// The header declares these instantiations `extern`, so they must be defined here, exactly once.
template const Type& TypeOf<Component>();
template const Type& TypeOf<Switchable>();
template const Type& TypeOf<Behaviour>();
static const Described<Component> describedComponent;
static const Described<Switchable> describedSwitchable;
static const Described<Behaviour> describedBehaviour;

void Component::Describe(TypeInfo<Component>& type) {
    type.Name("NativeEngine.Component");
}

void Switchable::Describe(TypeInfo<Switchable>& type) {
    type.Name("NativeEngine.Switchable")
        .Base<Component>()
        .Property("enabled", &Switchable::Enabled, &Switchable::SetEnabled);
}

void Behaviour::Describe(TypeInfo<Behaviour>& type) {
    type.Name("NativeEngine.Behaviour").Base<Switchable>();
}

const std::string& Component::Name() const {
    return name_.empty() && node_ != nullptr ? node_->Name() : name_;
}

// With a node, LifeCycle runs the last hooks, stops the routines and clears the node's entry.
void Component::OnDestroyed() {
    if (node_ != nullptr) {
        LifeCycle::OnDestroying(*this);
    } else {
        StopRoutines(this);  // it has no node, so there are no hooks to run
    }
}

void Switchable::SetEnabled(bool enabled) {
    // Setting the same value again runs no hooks. The new value is stored first because
    // EnabledChanged reads it.
    if (enabled != enabled_) {
        enabled_ = enabled;
        LifeCycle::EnabledChanged(*this);
    }
}

}  // namespace runtime
