#pragma once

#include "data/stream/RuvoStream.h"
#include "kernel/data/ColorEx.h"

namespace LightQz {

// The scene blocks store their colours as ARGB in 32 bits.

inline runtime::Color UnpackColor(uint32_t argb) {
    return ColorEx::VectorToColor(ColorEx::ToNumbers(argb));
}

inline runtime::Color ReadPackedColor(RuvoStream& stream) {
    return UnpackColor(stream.ReadColor());
}

/// Truncates each channel to a byte.
inline void WritePackedColor(RuvoStream& stream, runtime::Color color) {
    stream.WriteColor(ColorEx::argbFromFloat(color.a, color.r, color.g, color.b));
}

}  // namespace LightQz
