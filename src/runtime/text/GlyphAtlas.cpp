#include "runtime/text/GlyphAtlas.h"

namespace runtime {

namespace {

constexpr int32_t kWidth = 2048;
constexpr int32_t kFirstHeight = 512;
constexpr int32_t kMaxHeight = 4096;
constexpr int32_t kRowStep = 4;  // Row heights are multiples of this, so that similar glyphs share a row.

}  // namespace

GlyphAtlas::GlyphAtlas() : texture_(Make<Texture2D>(kWidth, kFirstHeight, PixelFormat::Alpha8)) {}

bool GlyphAtlas::CanHold(int32_t width, int32_t height) {
    return width <= kWidth && height <= kMaxHeight;
}

bool GlyphAtlas::Allocate(int32_t width, int32_t height, int32_t& x, int32_t& y) {
    const int32_t rounded = (height + kRowStep - 1) / kRowStep * kRowStep;
    const int32_t top = rows_.empty() ? 0 : rows_.back().y + rows_.back().height;
    const bool newRow = top + rounded <= texture_->Height();
    Row* best = nullptr;
    for (Row& row : rows_) {
        const bool fits = row.height >= height && row.used + width <= kWidth;
        // As long as a new row fits, a small glyph is not put into a much taller row.
        const bool wastes = newRow && row.height > rounded + rounded / 4;
        if (fits && !wastes && (best == nullptr || row.height < best->height)) {
            best = &row;
        }
    }
    if (best == nullptr) {
        if (!newRow || width > kWidth) {
            return false;
        }
        best = &rows_.emplace_back(Row{top, rounded});
    }
    x = best->used;
    y = best->y;
    best->used += width;
    return true;
}

bool GlyphAtlas::Enlarge() {
    if (texture_->Height() >= kMaxHeight) {
        return false;
    }
    std::vector<uint8_t> pixels(texture_->Raw().begin(), texture_->Raw().end());
    pixels.resize(pixels.size() * 2);
    texture_->Resize(kWidth, texture_->Height() * 2);
    texture_->SetRaw(pixels);
    return true;
}

}  // namespace runtime
