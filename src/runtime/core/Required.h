#pragma once

#include "runtime/core/Errors.h"

namespace runtime {

/// Dereferences a pointer that must not be null. Throws NullReferenceError if it is.
template <class T>
T& Required(T* pointer) {
    if (pointer == nullptr) {
        throw NullReferenceError();
    }
    return *pointer;
}

}  // namespace runtime
