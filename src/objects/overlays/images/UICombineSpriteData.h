#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "objects/engine/ObjectTypes.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// The quads that one mesh draws in this frame, as the three arrays of its shader.
class UICombineSpriteData {
public:
    static constexpr int32_t S_MAX_COUNT_PER_TRANS_OBJECT = 80, S_MAX_COUNT_PER_UNTRANS_OBJECT = 120;
    static int32_t GetMaxCount(eCombineType eType);

    explicit UICombineSpriteData(eCombineType eType);

    /// The block must not be full.
    void AddData(const runtime::Vec4& placement, const runtime::Vec4& uv, const runtime::Vec4& color) {
        mOffset[mPosition] = placement;
        mUVOffset[mPosition] = uv;
        mColor[mPosition] = color;
        ++mPosition;
    }
    bool IsFull() const { return mPosition == mOffset.size(); }
    bool IsEmpty() const { return mPosition == 0; }
    void ClearAllBuffer() { mPosition = 0; }
    /// Gives the slots that were not filled the size 0.
    void ClearBackBuffer();

    std::span<const runtime::Vec4> Offset() const { return mOffset; }
    std::span<const runtime::Vec4> UVs() const { return mUVOffset; }
    std::span<const runtime::Vec4> Colors() const { return mColor; }

private:
    std::vector<runtime::Vec4> mOffset, mUVOffset, mColor;
    std::size_t mPosition = 0;
};

/// All quads of one atlas in this frame, in as many blocks as they need. A full block opens the next one at once.
class UICombineSpriteDataCollection {
public:
    /// Throws ArgumentError for a type whose blocks hold no quad.
    explicit UICombineSpriteDataCollection(eCombineType eType);

    void AddData(const runtime::Vec4& placement, const runtime::Vec4& uv, const runtime::Vec4& color) {
        UICombineSpriteData& block = mAllData[mRenderIndex];
        block.AddData(placement, uv, color);
        if (block.IsFull()) {
            OpenNextBlock();
        }
    }
    void ClearAllBuffer();
    void ClearBackBuffer() { mAllData[mRenderIndex].ClearBackBuffer(); }

    /// The index of the block that is being filled.
    int32_t RenderIndex() const { return mRenderIndex; }
    int32_t RenderCount() const { return mRenderIndex + 1; }
    const std::vector<UICombineSpriteData>& AllData() const { return mAllData; }
    bool IsEmpty() const { return mAllData.front().IsEmpty(); }

private:
    void OpenNextBlock();

    std::vector<UICombineSpriteData> mAllData;
    int32_t mRenderIndex = 0;
    eCombineType mType;
};

}  // namespace LightQz
