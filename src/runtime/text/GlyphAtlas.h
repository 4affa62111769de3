#pragma once

#include <cstdint>
#include <span>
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
    void Clear();

    /// Whether so much is reserved that it is time to free what is no longer used.
    bool IsCrowded() const { return ReservedPixels() > crowdedPixels_; }
    /// Marks the areas that contain these texture coordinates.
    void Keep(std::span<const Vec2> coordinates);
    /// Frees all areas that `Keep` has not marked, and removes the marks. Returns whether half of the atlas is free
    /// now.
    bool FreeOthers();
    /// Whether the texture coordinate lies in a reserved area.
    bool IsReserved(Vec2 coordinate) { return Find(coordinate) != nullptr; }

private:
    struct Area {
        int32_t x = 0, width = 0;
        bool isKept = false;
    };
    /// The rows cover the whole texture. One without areas can be divided into rows of any height.
    struct Row {
        int32_t y = 0, height = 0;
        int32_t reservedWidth = 0;  // The sum of the areas' widths.
        std::vector<Area> areas{};  // Ordered from left to right.

        /// Returns the position of the first gap of this width, or the width of the atlas if there is none.
        int32_t FindGap(int32_t width) const;
    };

    Area* Find(Vec2 coordinate);
    int32_t ReservedPixels() const;
    int32_t AllPixels() const { return texture_->Width() * texture_->Height(); }

    Ref<Texture2D> texture_;
    std::vector<Row> rows_;  // Ordered from bottom to top.
    int32_t crowdedPixels_ = 0;
};

}  // namespace runtime
