#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/Texture.h"

namespace runtime {

/// The texture that a font's characters lie in, in rows of cells of like height. It grows upwards, so that cells keep
/// their pixels.
class GlyphAtlas {
public:
    GlyphAtlas();

    Texture2D* Texture() const { return texture_.Get(); }

    /// Where a image of this size may go, in pixels from the bottom left; false when the sheet is full.
    bool Allocate(int32_t width, int32_t height, int32_t& x, int32_t& y);
    /// Whether the largest sheet, when empty, has the room.
    static bool CanHold(int32_t width, int32_t height);

    /// Doubles the height; false when it is at its largest.
    bool Enlarge();
    void Clear() { rows_.clear(); }

private:
    struct Row {
        int32_t y = 0, height = 0;
        int32_t used = 0;  // of the width
    };

    Ref<Texture2D> texture_;
    std::vector<Row> rows_;  // from the bottom up
};

}  // namespace runtime
