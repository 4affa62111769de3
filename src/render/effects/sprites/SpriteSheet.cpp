#include "render/effects/sprites/SpriteSheet.h"

#include <algorithm>
#include <limits>

namespace LightQz {

using runtime::Vec2;
using runtime::Vec4;

// Frames.

static const runtime::Described<SpriteRect_o> describedSpriteRect_o;

void SpriteRect_o::Describe(runtime::TypeInfo<SpriteRect_o>& type) {
    type.Name("Talo.EffectMake.SpriteRect_o")
        .Field("v_StartPixel_X", &SpriteRect_o::v_StartPixel_X)
        .Field("v_StartPixel_Y", &SpriteRect_o::v_StartPixel_Y)
        .Field("v_PixelNum_X", &SpriteRect_o::v_PixelNum_X)
        .Field("v_PixelNum_Y", &SpriteRect_o::v_PixelNum_Y);
}

Vec4 SpriteRect_o::ToUv(int32_t texWidth, int32_t texHeight) const {
    if (texWidth == 0 || texHeight == 0) {
        return kWholeSpriteSheet;
    }
    const auto width = static_cast<float>(texWidth), height = static_cast<float>(texHeight);
    return {v_StartPixel_X / width, v_StartPixel_Y / height, v_PixelNum_X / width, v_PixelNum_Y / height};
}

Vec4 SpriteRect_o::BoundingUv(std::span<const SpriteRect_o> frames, int32_t texWidth, int32_t texHeight) {
    if (frames.empty()) {
        return {};
    }
    Vec2 min{frames[0].v_StartPixel_X, frames[0].v_StartPixel_Y}, max = min;
    for (const auto& [x, y, width, height] : frames) {
        min = {std::min({min.x, x, x + width}), std::min({min.y, y, y + height})};
        max = {std::max({max.x, x, x + width}), std::max({max.y, y, y + height})};
    }
    return SpriteRect_o{min.x, min.y, max.x - min.x, max.y - min.y}.ToUv(texWidth, texHeight);
}

// Grids.

void SpriteGrid::ClampTo(int32_t texWidth, int32_t texHeight) {
    const auto clamp = [](int32_t& start, int32_t& length, int32_t size) {
        start = std::min(start, size);
        length = static_cast<int32_t>(std::min<int64_t>(length, int64_t{size} - start));
    };
    clamp(m_iRowStart, m_iRowLen, texWidth);
    clamp(m_iColStart, m_iColLen, texHeight);
}

int32_t SpriteGrid::FrameCount() const {
    const int64_t count = int64_t{std::max(m_iRowNum, 0)} * std::max(m_iColNum, 0);
    return static_cast<int32_t>(std::min<int64_t>(count, std::numeric_limits<int32_t>::max()));
}

SpriteRect_o SpriteGrid::Frame(int32_t index) const {
    const float width = static_cast<float>(m_iRowLen) / static_cast<float>(m_iColNum);
    const float height = static_cast<float>(m_iColLen) / static_cast<float>(m_iRowNum);
    const int32_t column = index % m_iColNum, row = m_iRowNum - 1 - index / m_iColNum;
    return {static_cast<float>(m_iRowStart) + static_cast<float>(column) * width,
            static_cast<float>(m_iColStart) + static_cast<float>(row) * height, width, height};
}

std::vector<SpriteRect_o> SpriteGrid::Split() const {
    std::vector<SpriteRect_o> frames(FrameCount());
    for (int32_t i = 0; i < std::ssize(frames); ++i) {
        frames[i] = Frame(i);
    }
    return frames;
}

// The clock.

int32_t SpriteClock::Start(const Range& range, float cycleTime) {
    const int32_t count = range.count, from = std::max(range.from, 0), to = std::max(range.to, 0);
    if (count == 0) {
        return -1;
    }
    m_fIntervalTime = cycleTime / static_cast<float>(from < to && to <= count ? to - from : count);
    m_fCurTime = m_fIntervalTime;
    if (range.reverse) {
        m_iIndex = to < count ? to : std::min(m_iIndex, count - 1);
    } else {
        m_iIndex = from < count ? from : 0;
    }
    return m_iIndex;
}

int32_t SpriteClock::Step(const Range& range, float seconds) {
    const int32_t count = range.count, from = std::max(range.from, 0), to = range.to;
    if (IsStopped() || count == 0) {
        return -1;
    }
    m_state = State::Playing;
    m_fCurTime += seconds;
    if (!(m_fCurTime > m_fIntervalTime)) {
        return -1;
    }
    m_fCurTime = 0;

    const int32_t shown = m_iIndex, lowest = from < count ? from : 0;
    const bool atEnd = range.reverse ? shown <= lowest : shown >= (from < to && to < count ? to : count - 1);
    if (!atEnd) {
        m_iIndex += range.reverse ? -1 : 1;
    } else if (!range.loop) {
        m_state = State::Ended;
    } else if (range.reverse) {
        m_iIndex = to >= 1 && to < count ? to : count - 1;
    } else {
        m_iIndex = lowest;
    }
    return shown;
}

// Texture coordinates.

Vec2 MapSpriteUv(Vec2 uv, Vec4 rect, Vec4 transform) {
    return {transform.z + transform.x * (rect.x + uv.x * rect.z), transform.w + transform.y * (rect.y + uv.y * rect.w)};
}

void ReplaceZeroUvScale(Vec4& transform) {
    transform.x = transform.x != 0 ? transform.x : 1;
    transform.y = transform.y != 0 ? transform.y : 1;
}

}  // namespace LightQz
