#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// The glyphs that one mesh draws in this frame, as the two arrays of its shader.
class UICombineWordData {
public:
    static constexpr std::size_t S_MAX_VUVPOS_COUNT_PER_OBJECT = 192, S_MAX_COLOR_COUNT_PER_OBJECT = 48;
    /// The top left, bottom left, bottom right and top right corner of a glyph, each as x, y, u and v.
    using Corners = std::array<runtime::Vec4, 4>;

    /// The batch must not be full.
    void AddData(const Corners& corners, const runtime::Vec4& color);
    bool IsFull() const { return mCount == mColors.size(); }
    void ClearAllBuffer() { mCount = 0; }
    /// Gives the glyphs that were not filled the size 0.
    void ClearBackBuffer();

    std::span<const runtime::Vec4> PosUVs() const { return mPosUVs; }
    std::span<const runtime::Vec4> Colors() const { return mColors; }

private:
    std::array<runtime::Vec4, S_MAX_VUVPOS_COUNT_PER_OBJECT> mPosUVs;
    std::array<runtime::Vec4, S_MAX_COLOR_COUNT_PER_OBJECT> mColors;
    std::size_t mCount = 0;
};

/// The glyphs of all world-space texts in this frame. A full batch opens the next one at once.
class UICombineWordDataCollection {
public:
    void AddData(const UICombineWordData::Corners& corners, const runtime::Vec4& color);
    void ClearAllBuffer();
    void ClearBackBuffer();

    /// The index of the batch that is being filled.
    int32_t RenderIndex() const { return mRenderIndex; }
    int32_t RenderCount() const { return mRenderIndex + 1; }
    /// It is empty until the first glyph has been added.
    const std::vector<UICombineWordData>& AllData() const { return mAllData; }

private:
    std::vector<UICombineWordData> mAllData;
    int32_t mRenderIndex = 0;
};

}  // namespace LightQz
