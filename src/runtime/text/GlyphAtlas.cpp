/*
 * Packs glyphs into horizontal rows of one texture and hands out free space within them. The rows
 * tile the full height from bottom to top without holes, and both placing a glyph and looking up a
 * coordinate rely on that order. When the atlas is crowded, a caller marks the areas still in use
 * with Keep, and FreeOthers then drops the rest and merges neighbouring empty rows.
 */
#include "runtime/text/GlyphAtlas.h"

#include <algorithm>

namespace runtime {

namespace {

constexpr int32_t kWidth = 2048;
constexpr int32_t kFirstHeight = 2048;
constexpr int32_t kMaxHeight = 4096;
constexpr int32_t kRowStep = 4;  // Row heights are multiples of this, so that similar glyphs share a row.

}  // namespace

GlyphAtlas::GlyphAtlas() : texture_(Make<Texture2D>(kWidth, kFirstHeight, PixelFormat::Alpha8)) {
    Clear();
}

bool GlyphAtlas::CanHold(int32_t width, int32_t height) {
    return width <= kWidth && height <= kMaxHeight;
}

int32_t GlyphAtlas::Row::FindGap(int32_t width) const {
    // No gap can be wider than all the free pixels of the row together, so a row that is too full
    // is rejected without a walk through its areas.
    if (kWidth - reservedWidth < width) {
        return kWidth;
    }
    int32_t x = 0;
    for (const Area& area : areas) {
        if (area.x - x >= width) {
            return x;
        }
        x = area.x + area.width;
    }
    return kWidth - x >= width ? x : kWidth;
}

bool GlyphAtlas::Allocate(int32_t width, int32_t height, int32_t& x, int32_t& y) {
    if (width > kWidth) {
        return false;
    }
    // A height of 21 becomes (21 + 3) / 4 * 4 = 24.
    const int32_t rounded = (height + kRowStep - 1) / kRowStep * kRowStep;
    // A glyph goes into the lowest row that holds it. A much taller row is taken only if no new row fits.
    Row* best = nullptr;
    Row* tall = nullptr;
    Row* empty = nullptr;
    for (Row& row : rows_) {
        // For a rounded height of 24, rows of up to 24 + 6 = 30 pixels compete for best, and
        // higher ones for tall.
        Row*& candidate = row.areas.empty() ? empty : row.height > rounded + rounded / 4 ? tall : best;
        const bool isLower = candidate == nullptr || row.height < candidate->height;
        if (row.height >= height && isLower && row.FindGap(width) < kWidth) {
            candidate = &row;
        }
    }
    if (best == nullptr && empty != nullptr) {
        // The insertion can move the rows in memory, so the row is addressed by its index from
        // here on. What is left of its height becomes a new empty row directly above it.
        const auto index = empty - rows_.data();
        if (empty->height > rounded) {
            rows_.insert(rows_.begin() + index + 1, Row{empty->y + rounded, empty->height - rounded});
            rows_[index].height = rounded;
        }
        best = &rows_[index];
    }
    best = best != nullptr ? best : tall;
    if (best == nullptr) {
        return false;
    }
    x = best->FindGap(width);
    y = best->y;
    // Inserting by x keeps the areas ordered, which FindGap and Find depend on.
    best->areas.insert(std::ranges::upper_bound(best->areas, x, {}, &Area::x), Area{x, width});
    best->reservedWidth += width;
    return true;
}

bool GlyphAtlas::Enlarge() {
    const int32_t height = texture_->Height();
    if (height >= kMaxHeight) {
        return false;
    }
    std::vector<uint8_t> pixels(texture_->Raw().begin(), texture_->Raw().end());
    // The width stays the same, so old pixels keep their offsets and the added zeros become the
    // upper half. Texture coordinates do change: pixel row 512 of 2048 is at 0.25 before and at
    // 0.125 afterwards.
    pixels.resize(pixels.size() * 2);
    texture_->Resize(kWidth, height * 2);
    texture_->SetRaw(pixels);
    rows_.push_back({height, height});
    crowdedPixels_ = AllPixels() / 4 * 3;
    return true;
}

void GlyphAtlas::Clear() {
    rows_.assign(1, Row{0, texture_->Height()});
    crowdedPixels_ = AllPixels() / 4 * 3;
}

int32_t GlyphAtlas::ReservedPixels() const {
    int32_t reserved = 0;
    for (const Row& row : rows_) {
        reserved += row.reservedWidth * row.height;
    }
    return reserved;
}

GlyphAtlas::Area* GlyphAtlas::Find(Vec2 coordinate) {
    const float x = coordinate.x * float(kWidth), y = coordinate.y * float(texture_->Height());
    // The first row that starts above y follows the row that contains it. The areas are searched
    // in the same way, but they can have gaps between them, hence the extra check of the right
    // edge.
    const auto above = std::ranges::upper_bound(rows_, y, {}, [](const Row& row) { return float(row.y); });
    if (above == rows_.begin()) {
        return nullptr;
    }
    std::vector<Area>& areas = std::prev(above)->areas;
    const auto right = std::ranges::upper_bound(areas, x, {}, [](const Area& area) { return float(area.x); });
    if (right == areas.begin() || x >= float(std::prev(right)->x + std::prev(right)->width)) {
        return nullptr;
    }
    return &*std::prev(right);
}

void GlyphAtlas::Keep(std::span<const Vec2> coordinates) {
    for (const Vec2 coordinate : coordinates) {
        if (Area* area = Find(coordinate)) {
            area->isKept = true;
        }
    }
}

bool GlyphAtlas::FreeOthers() {
    std::vector<Row> rows;
    for (Row& row : rows_) {
        std::erase_if(row.areas, [](const Area& area) { return !area.isKept; });
        row.reservedWidth = 0;
        for (Area& area : row.areas) {
            area.isKept = false;
            row.reservedWidth += area.width;
        }
        // Only merged empty rows can later take glyphs that are higher than each of them.
        if (row.areas.empty() && !rows.empty() && rows.back().areas.empty()) {
            rows.back().height += row.height;
        } else {
            rows.push_back(std::move(row));
        }
    }
    rows_ = std::move(rows);
    // If most areas are in use, this is tried again only after many new ones.
    crowdedPixels_ = std::max(AllPixels() / 4 * 3, ReservedPixels() + AllPixels() / 8);
    return ReservedPixels() <= AllPixels() / 2;
}

}  // namespace runtime
