#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/Errors.h"

namespace LightQz {

/// Throws ArgumentError for a number of entries that would use up the client's memory. Scripts mostly get such a number
/// from a division by 0.
inline void CheckListCount(int64_t count) {
    constexpr int64_t kMaxCount = 1'000'000;
    if (count > kMaxCount) {
        throw runtime::ArgumentError("A list cannot have " + std::to_string(count) + " entries.");
    }
}

}  // namespace LightQz
