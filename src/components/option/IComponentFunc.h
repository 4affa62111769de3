#pragma once

#include <string>

#include "runtime/core/Delegate.h"

namespace runtime {
class Component;
class Node;
}  // namespace runtime

namespace LightQz {

using GetOutComponent = runtime::Delegate<runtime::Component*(runtime::Node* node, const std::string& typeName)>;
using AddOutComponent = GetOutComponent;

/// Gets or adds a component by the type name that template data stores. Template constructors use the instance in
/// `GF::s_ComFunc`, a subclass of the engine facade that passes the names it does not know to this base.
class IComponentFunc {
public:
    virtual ~IComponentFunc() = default;

    // Both return null while their delegate is not installed.
    virtual runtime::Component* FastGetComponent(runtime::Node* node, const std::string& typeName) {
        return s_OutGet ? s_OutGet(node, typeName) : nullptr;
    }
    virtual runtime::Component* FastAddComponent(runtime::Node* node, const std::string& typeName) {
        return s_AddGet ? s_AddGet(node, typeName) : nullptr;
    }

    /// For an outer layer that has further component types.
    static inline GetOutComponent s_OutGet;
    static inline AddOutComponent s_AddGet;
};

}  // namespace LightQz
