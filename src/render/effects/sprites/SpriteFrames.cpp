/*
 * Converts pixel areas and animation frames of a sprite sheet into uv rectangles. The two area
 * types convert one rectangle on request. The two animation types let a `SpriteClock` choose a
 * frame index, and `FrameUv` turns that index into a rectangle, or into no value if the index is
 * negative. `StartFrames` must run before `StepFrames`, because it takes the snapshot that the
 * steps read: a copied grid in one type, a list of finished uv rectangles in the other.
 */
#include "render/effects/sprites/SpriteFrames.h"

#include <array>

namespace LightQz {

using runtime::Vec4;

// Areas.

void SpriteRectArea::Describe(runtime::TypeInfo<SpriteRectArea>& type) {
    type.Field("m_TexWidth", &SpriteRectArea::m_TexWidth)
        .Field("m_TexHeight", &SpriteRectArea::m_TexHeight)
        .Field("m_PixelRect", &SpriteRectArea::m_PixelRect);
}

Vec4 SpriteRectArea::AreaUv() const {
    // The rectangle holds a corner in x and y and a size in z and w, so the default covers a whole
    // sheet of 512 by 512.
    return SpriteRect_o{m_PixelRect.x, m_PixelRect.y, m_PixelRect.z, m_PixelRect.w}.ToUv(m_TexWidth, m_TexHeight);
}

void SpriteCornerArea::Describe(runtime::TypeInfo<SpriteCornerArea>& type) {
    type.Field("v_TexWidth", &SpriteCornerArea::v_TexWidth)
        .Field("v_TexHeight", &SpriteCornerArea::v_TexHeight)
        .Field("v_StartPixel", &SpriteCornerArea::v_StartPixel)
        .Field("v_PixelNum", &SpriteCornerArea::v_PixelNum);
}

Vec4 SpriteCornerArea::AreaUv() const {
    return SpriteRect_o{v_StartPixel.x, v_StartPixel.y, v_PixelNum.x, v_PixelNum.y}.ToUv(v_TexWidth, v_TexHeight);
}

// Grid animations.

void SpriteGridAnimation::Describe(runtime::TypeInfo<SpriteGridAnimation>& type) {
    type.Field("m_TexWidth", &SpriteGridAnimation::m_TexWidth)
        .Field("m_TexHeight", &SpriteGridAnimation::m_TexHeight)
        .Field("m_iRowStart", &SpriteGrid::m_iRowStart)
        .Field("m_iColStart", &SpriteGrid::m_iColStart)
        .Field("m_iRowLen", &SpriteGrid::m_iRowLen)
        .Field("m_iColLen", &SpriteGrid::m_iColLen)
        .Field("m_iRowNum", &SpriteGrid::m_iRowNum)
        .Field("m_iColNum", &SpriteGrid::m_iColNum)
        .Field("m_CycleTime", &SpriteGridAnimation::m_CycleTime)
        .Field("m_bLoop", &SpriteGridAnimation::m_bLoop);
}

Vec4 SpriteGridAnimation::F_GetAniRect() {
    // This changes the configured fields themselves, but not `m_playing`, so a running animation
    // is not disturbed.
    ClampTo(m_TexWidth, m_TexHeight);
    // Without this test an empty grid would ask for frame -1 below.
    if (FrameCount() == 0) {
        return {};
    }
    // The first and the last frame are opposite corners of the grid, so the box around these two
    // covers the frames between them.
    return SpriteRect_o::BoundingUv(std::array{Frame(0), Frame(FrameCount() - 1)}, m_TexWidth, m_TexHeight);
}

std::optional<Vec4> SpriteGridAnimation::StartFrames() {
    ClampTo(m_TexWidth, m_TexHeight);
    // Only the `SpriteGrid` part is copied. It is clamped beforehand so that the frames played are
    // those of the fitted grid.
    m_playing = *this;
    m_playingWidth = m_TexWidth;
    m_playingHeight = m_TexHeight;
    return FrameUv(m_clock.Start({.count = m_playing.FrameCount()}, m_CycleTime));
}

std::optional<Vec4> SpriteGridAnimation::StepFrames(float seconds) {
    // The loop flag is read on each step, so unlike the grid it can be changed while the animation
    // plays.
    return FrameUv(m_clock.Step({.count = m_playing.FrameCount(), .loop = m_bLoop}, seconds));
}

std::optional<Vec4> SpriteGridAnimation::FrameUv(int32_t index) const {
    return index >= 0 ? std::optional(m_playing.Frame(index).ToUv(m_playingWidth, m_playingHeight)) : std::nullopt;
}

// List animations.

void SpriteListAnimation::Describe(runtime::TypeInfo<SpriteListAnimation>& type) {
    type.Field("v_TexWidth", &SpriteListAnimation::v_TexWidth)
        .Field("v_TexHeight", &SpriteListAnimation::v_TexHeight)
        .Field("v_CycleTime", &SpriteListAnimation::v_CycleTime)
        .Field("v_bLoop", &SpriteListAnimation::v_bLoop)
        .Field("m_SpriteRect", &SpriteListAnimation::m_SpriteRect)
        .Field("m_from", &SpriteListAnimation::m_from)
        .Field("m_to", &SpriteListAnimation::m_to)
        .Field("m_reverse", &SpriteListAnimation::m_reverse);
}

void SpriteListAnimation::F_Split(int32_t rowStart, int32_t colStart, int32_t rowLen, int32_t colLen, int32_t rowNum,
                                  int32_t colNum) {
    SpriteGrid grid{rowStart, colStart, rowLen, colLen, rowNum, colNum};
    // Clamping has to come before `Split`, which lists the frames of the grid as it finds it.
    grid.ClampTo(v_TexWidth, v_TexHeight);
    m_SpriteRect = grid.Split();
}

std::optional<Vec4> SpriteListAnimation::StartFrames() {
    // Without this a restart would append the frames to those of the previous run.
    m_SpriteUv.clear();
    for (const SpriteRect_o& frame : m_SpriteRect) {
        m_SpriteUv.push_back(frame.ToUv(v_TexWidth, v_TexHeight));
    }
    return FrameUv(m_clock.Start(FrameRange(), v_CycleTime));
}

std::optional<Vec4> SpriteListAnimation::StepFrames(float seconds) {
    return FrameUv(m_clock.Step(FrameRange(), seconds));
}

SpriteClock::Range SpriteListAnimation::FrameRange() const {
    // The count comes from the converted list, not from `m_SpriteRect`, which may have been edited
    // since the start. The other values are read afresh on each step. With 8 frames, `m_from` 2
    // and `m_to` 0, frames 2 to 7 play.
    return {static_cast<int32_t>(m_SpriteUv.size()), m_from, m_to, m_reverse, v_bLoop};
}

std::optional<Vec4> SpriteListAnimation::FrameUv(int32_t index) const {
    // The upper end is not checked here, so the index must come from a clock that was given the
    // count of this same list.
    return index >= 0 ? std::optional(m_SpriteUv[index]) : std::nullopt;
}

}  // namespace LightQz
