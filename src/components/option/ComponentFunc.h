#pragma once

#include "components/option/IComponentFunc.h"

namespace LightQz {

/// Finds component types in the runtime's registry of described types, by their exact full names. The engine facade
/// installs it, and the constructors of UI scripts add their components through it.
class ComponentFunc final : public IComponentFunc {
public:
    /// Puts the one instance into `GF::s_ComFunc`.
    static void Install();

    runtime::Component* FastGetComponent(runtime::Node* node, const std::string& typeName) override;
    /// Data cannot add the sound system's components: for their names it returns the one that the node has, or null.
    runtime::Component* FastAddComponent(runtime::Node* node, const std::string& typeName) override;

    /// Like `Node::Add`, but returns null for a type that cannot be added to a node.
    static runtime::Component* TryAdd(runtime::Node& node, const runtime::Type& type);
};

}  // namespace LightQz
