#pragma once

#include <optional>

#include "render/effects/sprites/SpriteSheet.h"

// The four ways in which a sprite component says which rectangle of its sheet it shows. Each is the second base class
// of two components, and supplies their configured fields.

namespace LightQz {

/// A fixed area, given as one rectangle.
class SpriteRectArea {
public:
    static void Describe(runtime::TypeInfo<SpriteRectArea>& type);

    int32_t m_TexWidth = 512, m_TexHeight = 512;
    runtime::Vec4 m_PixelRect{0, 0, 512, 512};

protected:
    runtime::Vec4 AreaUv() const;
};

/// A fixed area, given as a corner and a size.
class SpriteCornerArea {
public:
    static void Describe(runtime::TypeInfo<SpriteCornerArea>& type);

    int32_t v_TexWidth = 512, v_TexHeight = 512;
    runtime::Vec2 v_StartPixel, v_PixelNum{32, 32};

protected:
    runtime::Vec4 AreaUv() const;
};

/// An animation through all frames of a grid. Changes to the grid and the cycle time take effect at the next start.
class SpriteGridAnimation : public SpriteGrid {
public:
    /// Halts on the current frame, or resumes from it.
    void F_Stop(bool bStop) { m_clock.Stop(bStop); }
    bool IsStopped() const { return m_clock.IsStopped(); }
    /// Clamps the grid to the sheet and returns the uv rectangle that its frames cover.
    runtime::Vec4 F_GetAniRect();

    static void Describe(runtime::TypeInfo<SpriteGridAnimation>& type);

    int32_t m_TexWidth = 512, m_TexHeight = 512;
    float m_CycleTime = 1;  // Seconds for all frames.
    bool m_bLoop = true;

protected:
    // Both return the uv rectangle to show, or none if the current one stays.
    std::optional<runtime::Vec4> StartFrames();
    std::optional<runtime::Vec4> StepFrames(float seconds);
    /// Whether the animation must start over when its node is activated again, as in a reused effect.
    bool MustReplay() const { return m_clock.IsPlayed(m_bLoop); }

private:
    std::optional<runtime::Vec4> FrameUv(int32_t index) const;

    // The frames are computed on demand from these copies, so a huge grid in damaged data allocates nothing.
    SpriteGrid m_playing{.m_iRowNum = 0};
    int32_t m_playingWidth = 0, m_playingHeight = 0;
    SpriteClock m_clock;
};

/// An animation through a range of listed frames, in either direction. Changes to the frames and the cycle time take
/// effect at the next start.
class SpriteListAnimation {
public:
    /// Halts on the current frame, or resumes from it.
    void F_Stop(bool bStop) { m_clock.Stop(bStop); }
    bool IsStopped() const { return m_clock.IsStopped(); }
    /// Replaces the frames with those of a grid; see `SpriteGrid`.
    void F_Split(int32_t rowStart, int32_t colStart, int32_t rowLen, int32_t colLen, int32_t rowNum, int32_t colNum);
    /// The uv rectangle that the frames cover.
    runtime::Vec4 F_GetAniRect() const { return SpriteRect_o::BoundingUv(m_SpriteRect, v_TexWidth, v_TexHeight); }

    static void Describe(runtime::TypeInfo<SpriteListAnimation>& type);

    int32_t v_TexWidth = 512, v_TexHeight = 512;
    float v_CycleTime = 1;
    bool v_bLoop = true;
    std::vector<SpriteRect_o> m_SpriteRect;
    int32_t m_from = 0, m_to = 0;  // Both are included. Unless `m_to` is greater, the range extends to the last frame.
    bool m_reverse = false;

protected:
    // Both return the uv rectangle to show, or none if the current one stays.
    std::optional<runtime::Vec4> StartFrames();
    std::optional<runtime::Vec4> StepFrames(float seconds);
    /// Whether the animation must start over when its node is activated again, as in a reused effect.
    bool MustReplay() const { return m_clock.IsPlayed(v_bLoop); }

private:
    SpriteClock::Range FrameRange() const;
    std::optional<runtime::Vec4> FrameUv(int32_t index) const;

    std::vector<runtime::Vec4> m_SpriteUv;
    SpriteClock m_clock;
};

}  // namespace LightQz
