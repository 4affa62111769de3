#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/Texture.h"

namespace runtime {

/// The texture that holds the glyphs of a `Font`, packed in rows of similar height. It grows upwards, so that glyphs
/// keep their pixel positions.
class GlyphAtlas {
public:
    GlyphAtlas();

    Texture2D* Texture() const { return texture_.Get(); }

    /// Reserves an area and returns its position in pixels from the bottom left. Returns false if the atlas is full.
    bool Allocate(int32_t width, int32_t height, int32_t& x, int32_t& y);
    /// Whether an area of this size fits into an empty atlas of the maximum size.
    static bool CanHold(int32_t width, int32_t height);

    /// Doubles the height. Returns false if the atlas already has the maximum size.
    bool Enlarge();
    void Clear() { rows_.clear(); }

private:
    struct Row {
        int32_t y = 0, height = 0;
        int32_t used = 0;  // The width that is occupied.
    };

    Ref<Texture2D> texture_;
    std::vector<Row> rows_;  // Ordered from bottom to top.
};

}  // namespace runtime
