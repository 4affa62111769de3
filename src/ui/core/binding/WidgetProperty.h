#pragma once

#include <string_view>

#include "runtime/scene/Component.h"

namespace LightQz {

/// A property of a UI component, such as the "width" of a widget, that a `PropertyReference` can name. These are not in
/// the components' descriptions: cloning copies all described members, and must not call setters that lay out or
/// notify.
struct WidgetProperty {
    /// Returns null if the component has no such property.
    static const WidgetProperty* Find(const runtime::Component& component, std::string_view name);

    std::string_view name;
    const runtime::Type& (*owner)();
    const runtime::Type& (*valueType)();
    runtime::Value (*get)(runtime::Component& component);
    /// Null for a read-only property.
    void (*set)(runtime::Component& component, const runtime::Value& value);
};

}  // namespace LightQz
