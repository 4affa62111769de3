#pragma once

#include <algorithm>

#include "data/stream/RuvoStream.h"

namespace LightQz {

// These read the count of the records that follow in a stream. A count whose records, at `minRecordSize` bytes each,
// exceed the remaining bytes throws OutOfRanceError, so callers can safely allocate all records at once.

/// A negative count also throws.
inline int32_t ReadCount(RuvoStream& lf, uint32_t minRecordSize) {
    const int32_t count = lf.ReadInt();
    lf.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

/// A negative count is read as 0.
inline int32_t ReadCountOrZero(RuvoStream& lf, uint32_t minRecordSize) {
    const int32_t count = std::max(lf.ReadInt(), 0);
    lf.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

/// The same for a count that is stored as a short.
inline int32_t ReadShortCountOrZero(RuvoStream& lf, uint32_t minRecordSize) {
    const int32_t count = std::max<int32_t>(lf.ReadShort(), 0);
    lf.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

}  // namespace LightQz
