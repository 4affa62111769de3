#pragma once

#include "runtime/core/Errors.h"

namespace LightQz {

/// Casts the argument of a `CloneTo` to the class that copies itself. Throws NullReferenceError if it is null or of
/// another class.
template <class Target, class Base>
Target& CloneTarget(Base* other) {
    auto* target = dynamic_cast<Target*>(other);
    if (target == nullptr) {
        throw runtime::NullReferenceError();
    }
    return *target;
}

}  // namespace LightQz
