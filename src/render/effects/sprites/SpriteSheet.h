#pragma once

#include <cstdint>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

// What the sprite-sheet effects share. A uv rectangle is (x, y, width, height) in texture units, from the lower left.
// A uv transform multiplies by its x and y and then adds its z and w.

namespace LightQz {

/// One frame of a sheet, in pixels.
struct SpriteRect_o {
    runtime::Vec4 ToUv(int32_t texWidth, int32_t texHeight) const;
    static void Describe(runtime::TypeInfo<SpriteRect_o>& type);

    float v_StartPixel_X = 0, v_StartPixel_Y = 0;
    float v_PixelNum_X = 32, v_PixelNum_Y = 32;
};

/// An area of a sheet that is divided into frames. The "row" start and length are horizontal.
struct SpriteGrid {
    void ClampTo(int32_t texWidth, int32_t texHeight);
    /// The frames from the top row down, each row from left to right.
    std::vector<SpriteRect_o> Split() const;

    int32_t rowStart = 0, colStart = 0, rowLen = 512, colLen = 512;
    int32_t rowNum = 1, colNum = 1;
};

/// Steps through the frames of a sheet animation, at most one frame for each update.
class SpriteClock {
public:
    /// The frames to play. With the defaults, all of them play forwards.
    struct Range {
        int32_t count = 0;
        int32_t from = 0, to = 0;
        bool reverse = false;
        bool loop = true;
    };

    /// Returns the first frame, or -1 if there are none. The first step shows it again.
    int32_t Start(const Range& range, float cycleTime);
    /// Returns the frame to show, or -1 if the current one stays.
    int32_t Step(const Range& range, float seconds);

    bool m_bStop = false;

private:
    float m_fIntervalTime = 0.2f;
    float m_fCurTime = 0;
    int32_t m_iIndex = 0;
};

/// Maps a mesh's texture coordinate into the rectangle and then through the transform.
runtime::Vec2 MapSpriteUv(runtime::Vec2 uv, runtime::Vec4 rect, runtime::Vec4 transform);

}  // namespace LightQz
