#pragma once

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {

/// Reads the count of the records that follow, of which each takes up at least `leastSize` bytes. Throws where it is
/// below zero or the bytes left cannot hold that many, so that readers may make room for the records at once.
inline int32_t ReadCount(RuvoStream& lf, uint32_t leastSize) {
    const int32_t count = lf.ReadInt();
    if (count < 0 || static_cast<uint32_t>(count) > lf.GetRest() / leastSize) {
        throw OutOfRanceError("读取字节超出流限制");
    }
    return count;
}

}  // namespace LightQz
