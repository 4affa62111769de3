#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

// What the sprite-sheet effects share. A uv rectangle is (x, y, width, height) in texture units, from the lower left.
// A uv transform multiplies by its x and y and then adds its z and w.
//
// The effects come in variants, which differ in how the rectangle reaches the screen. Their suffixes are:
//     _n   through the texture scale and offset of the material (SpriteMesh_n.h)
//     _s   through the mesh, computed from a source mesh (SpriteMesh_s.h)
//     _o   through the mesh, computed from stored mesh data (SpriteMesh_o.h)
// SpriteSkin.h has two more that drive a named texture of the material.

namespace LightQz {

constexpr runtime::Vec4 kWholeSpriteSheet{0, 0, 1, 1};
constexpr runtime::Vec4 kNeutralUvTransform{1, 1, 0, 0};
/// A sprite whose tint has a lower alpha is hidden.
constexpr float kMinSpriteAlpha = 0.02f;

/// One frame of a sheet, in pixels.
struct SpriteRect_o {
    /// A sheet of width or height 0 gives the whole texture.
    runtime::Vec4 ToUv(int32_t texWidth, int32_t texHeight) const;
    /// The smallest uv rectangle that contains all frames, or zeros if there are none.
    static runtime::Vec4 BoundingUv(std::span<const SpriteRect_o> frames, int32_t texWidth, int32_t texHeight);

    bool operator==(const SpriteRect_o&) const = default;
    static void Describe(runtime::TypeInfo<SpriteRect_o>& type);

    float v_StartPixel_X = 0, v_StartPixel_Y = 0;
    float v_PixelNum_X = 32, v_PixelNum_Y = 32;
};

/// An area of a sheet that is divided into frames. The "row" start and length are horizontal. The frames are numbered
/// from the top row down, each row from left to right.
struct SpriteGrid {
    void ClampTo(int32_t texWidth, int32_t texHeight);
    int32_t FrameCount() const;
    /// The index must be below `FrameCount`.
    SpriteRect_o Frame(int32_t index) const;
    std::vector<SpriteRect_o> Split() const;

    int32_t m_iRowStart = 0, m_iColStart = 0, m_iRowLen = 512, m_iColLen = 512;
    int32_t m_iRowNum = 1, m_iColNum = 1;  // The number of rows, and of frames in each row.
};

/// Steps through the frames of a sheet animation, at most one frame for each update.
class SpriteClock {
public:
    /// The frames to play. With the defaults, all of them play forwards. A negative bound counts as 0.
    struct Range {
        int32_t count = 0;
        int32_t from = 0, to = 0;
        bool reverse = false;
        bool loop = true;
    };

    /// Returns the first frame, or -1 if there are none. The first step shows it again.
    int32_t Start(const Range& range, float cycleTime);
    /// Returns the frame to show, or -1 if the current one stays. The count must be the one given to `Start`.
    int32_t Step(const Range& range, float seconds);

    void Stop(bool stop) { m_state = stop ? State::Stopped : State::Ready; }
    /// True also after the last frame of an animation that does not loop.
    bool IsStopped() const { return m_state == State::Stopped || m_state == State::Ended; }
    /// Whether an animation that does not loop has been played, at least in part. It is not if `Stop` halted it.
    bool IsPlayed(bool loop) const { return m_state == State::Ended || (m_state == State::Playing && !loop); }

private:
    enum class State { Ready, Playing, Ended, Stopped };

    State m_state = State::Ready;
    float m_fIntervalTime = 0.2f;
    float m_fCurTime = 0;
    int32_t m_iIndex = 0;  // The next frame to show.
};

/// Maps a mesh's texture coordinate into the rectangle and then through the transform.
runtime::Vec2 MapSpriteUv(runtime::Vec2 uv, runtime::Vec4 rect, runtime::Vec4 transform);
/// Replaces a factor of 0 in a uv transform with 1.
void ReplaceZeroUvScale(runtime::Vec4& transform);

/// Whether an input differs enough from the value last applied to be written again.
template <class Vector>
bool SpriteInputChanged(Vector input, Vector applied) {
    const Vector difference = input - applied;
    return !(runtime::Dot(difference, difference) < 1e-10f);
}

}  // namespace LightQz
