#pragma once

#include <algorithm>

#include "data/stream/RuvoStream.h"

namespace LightQz {

// Counts of the records that follow them in a stream. `minRecordSize` is what one record takes up at least. A count
// that the bytes left cannot hold throws OutOfRanceError, so that readers may make room for all records at once.

/// A count below zero throws, too.
inline int32_t ReadCount(RuvoStream& lf, uint32_t minRecordSize) {
    const int32_t count = lf.ReadInt();
    lf.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

/// Where a count below zero means that there are none.
inline int32_t ReadCountOrZero(RuvoStream& lf, uint32_t minRecordSize) {
    const int32_t count = std::max(lf.ReadInt(), 0);
    lf.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

}  // namespace LightQz
