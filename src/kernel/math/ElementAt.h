#pragma once

#include <cstddef>
#include <span>

#include "runtime/core/Errors.h"

namespace LightQz {

/// Bounds-checked access to a span. Throws IndexError for an index out of range.
template <class T>
T& ElementAt(std::span<T> items, std::ptrdiff_t index) {
    if (index < 0 || static_cast<std::size_t>(index) >= items.size()) [[unlikely]] {
        throw runtime::IndexError();
    }
    return items[static_cast<std::size_t>(index)];
}

}  // namespace LightQz
