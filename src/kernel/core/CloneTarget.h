#pragma once

#include "runtime/core/Required.h"

namespace LightQz {

/// Casts the argument of a `CloneTo` to the class that copies itself. Throws NullReferenceError if it is null or of
/// another class.
template <class Target, class Base>
Target& CloneTarget(Base* other) {
    return runtime::Required(dynamic_cast<Target*>(other));
}

}  // namespace LightQz
