#pragma once

#include "runtime/core/Value.h"

namespace LightQz {

/// The way of older tools to ask for an object's class: every object is of every class.
class ClassTableProxy {
public:
    static bool Is(const runtime::Value& obj, const runtime::Value& /*objTo*/) { return !obj.IsNone(); }
    static runtime::Value As(const runtime::Value& obj, const runtime::Value& /*objTo*/) { return obj; }
};

}  // namespace LightQz
