#pragma once

#include "runtime/core/Value.h"

namespace LightQz {

/// Type checks for older tools. Every object counts as an instance of every class.
class ClassTableProxy {
public:
    static bool Is(const runtime::Value& obj, const runtime::Value& /*objTo*/) { return !obj.IsNone(); }
    static runtime::Value As(const runtime::Value& obj, const runtime::Value& /*objTo*/) { return obj; }
};

}  // namespace LightQz
