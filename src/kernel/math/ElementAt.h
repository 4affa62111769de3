#pragma once

#include <cstddef>
#include <span>

#include "runtime/core/Errors.h"

namespace LightQz {

/// An element of a run of values that a caller gave. Throws IndexError outside it.
template <class T>
T& ElementAt(std::span<T> items, std::ptrdiff_t index) {
    if (index < 0 || static_cast<std::size_t>(index) >= items.size()) [[unlikely]] {
        throw runtime::IndexError();
    }
    return items[static_cast<std::size_t>(index)];
}

}  // namespace LightQz
