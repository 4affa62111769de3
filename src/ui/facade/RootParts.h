#pragma once

#include <string>
#include <string_view>

#include "runtime/scene/Node.h"

// Lookups for the parts that the template of the UI root must contain. They throw an error that names a missing one.

namespace luaBridge {

inline runtime::Node& RequireRootNode(const runtime::Node& parent, std::string_view path) {
    runtime::Node* node = parent.Child(path);
    if (node == nullptr) {
        throw runtime::NullReferenceError("The UI root has no node " + std::string(path) + " below " + parent.Name());
    }
    return *node;
}

template <class T>
T& RequireRootComponent(const runtime::Node& node) {
    T* component = node.Get<T>();
    if (component == nullptr) {
        throw runtime::NullReferenceError("The UI root has no " + std::string(runtime::TypeOf<T>().ShortName()) +
                                          " on the node " + node.Name());
    }
    return *component;
}

}  // namespace luaBridge
