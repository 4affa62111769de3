#pragma once

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {

// Counts of the records that follow them in a stream. `leastSize` is what one record takes up at least. A count that
// the bytes left cannot hold throws OutOfRanceError, so that readers may make room for all records at once.

/// A count below zero throws, too.
inline int32_t ReadCount(RuvoStream& lf, uint32_t leastSize) {
    const int32_t count = lf.ReadInt();
    if (count < 0 || static_cast<uint32_t>(count) > lf.GetRest() / leastSize) {
        throw OutOfRanceError("读取字节超出流限制");
    }
    return count;
}

/// Where a count below zero means that there are none.
inline int32_t ReadCountOrNone(RuvoStream& lf, uint32_t leastSize) {
    const int32_t count = std::max(lf.ReadInt(), 0);
    if (static_cast<uint32_t>(count) > lf.GetRest() / leastSize) {
        throw OutOfRanceError("读取字节超出流限制");
    }
    return count;
}

}  // namespace LightQz
