#pragma once

#include "data/stream/RecordArchive.h"
#include "kernel/data/ColorEx.h"

namespace LightQz {

// The scene blocks store their colours as ARGB in 32 bits.

inline runtime::Color UnpackColor(uint32_t argb) {
    return ColorEx::VectorToColor(ColorEx::ToNumbers(argb));
}

/// Writing truncates each channel to a byte.
inline void PackedColors(RecordArchive& field, std::initializer_list<runtime::Color*> colors) {
    for (runtime::Color* color : colors) {
        uint32_t argb = field.Reading() ? 0 : ColorEx::argbFromFloat(color->a, color->r, color->g, color->b);
        field(argb);
        *color = field.Reading() ? UnpackColor(argb) : *color;
    }
}

}  // namespace LightQz
