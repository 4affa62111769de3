#pragma once

#include <cstdint>

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class RuvoStream;

/// The light map that a scene object uses, with the object's region in it. It is stored with the object.
class LightmapInfo : public LeakTracker {
public:
    LightmapInfo() : LeakTracker("lightmapinfo") {}

    void Read(RuvoStream& ls);
    void Save(RuvoStream& ls) const;
    /// The stored size, in bytes.
    static constexpr int32_t Length() { return 20; }

    int32_t m_idx = -1;
    runtime::Vec4 m_scaleoffset;
};

}  // namespace LightQz
