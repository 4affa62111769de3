#pragma once

#include <cstdint>

#include "runtime/scene/Component.h"

namespace luaBridge {

/// The missing targets that a bridge function tolerates by doing nothing. Any other missing target is a Lua error.
enum class Checked : uint8_t {
    No,
    Component,  // the component is missing or of another type
    Binder,     // the handle is unknown, or its instance has no binder
    Fully,      // both
};

/// The component indexes that name the root node of the instance without asking its binder.
enum class RootIndex : uint8_t { None, ZeroAndMinusOne, BelowOne };

/// How scripts address a part of the UI: the find id of an instance (`UIResFacade`) and a component index in the
/// instance's `TemplateBinder`. Each lookup resolves the address anew, and throws NullReferenceError for a missing
/// target unless `checked` tolerates it; it then returns null.
struct IdPair {
    /// Looks up the bound component, which must be of the type or of a derived type.
    runtime::Component* FindComponent(const runtime::Type& type, Checked checked) const;
    template <class T>
    T* Find(Checked checked = Checked::Component) const {
        return static_cast<T*>(FindComponent(runtime::TypeOf<T>(), checked));
    }
    template <class T>
    T& Get() const {
        return *Find<T>(Checked::No);
    }

    /// Looks up the bound node, or the node of the bound component. A missing node counts as a missing component.
    runtime::Node* FindNode(RootIndex root, Checked checked = Checked::Component) const;
    runtime::Node& GetNode(RootIndex root) const { return *FindNode(root, Checked::No); }
    /// Looks up the node, and then its first component of the type.
    runtime::Component* FindOnNode(const runtime::Type& type, RootIndex root, Checked checked) const;

    int32_t fatherId = 0;
    int32_t componentId = 0;
};

}  // namespace luaBridge
