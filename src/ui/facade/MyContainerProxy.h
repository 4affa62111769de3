#pragma once

#include <cstdint>

#include "kernel/containers/Array.h"
#include "runtime/core/Errors.h"

namespace ZUroz {

/// An array helper for the code of UI templates.
struct MyContainerProxy {
    /// Copies the first `length` elements. Throws ArgumentError if either array is shorter.
    template <class T>
    static void ArrayCopyTo(const LightQz::Array<T>& sourceArray, const LightQz::Array<T>& destinationArray,
                            int32_t length) {
        if (length < 0 || length > sourceArray.Length() || length > destinationArray.Length()) {
            throw runtime::ArgumentError("The length exceeds one of the arrays.");
        }
        for (int32_t i = 0; i < length; ++i) {
            destinationArray[i] = sourceArray[i];
        }
    }
};

}  // namespace ZUroz
