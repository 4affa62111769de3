/*
 * Packs glyph quads into batches of fixed size that are handed over whole. A reset only sets the
 * counts to 0, so each frame has to run `ClearAllBuffer`, the `AddData` calls and then
 * `ClearBackBuffer`, which blanks old glyphs in the last batch.
 */
#include "objects/overlays/text/UICombineWordData.h"

#include <algorithm>

namespace LightQz {

void UICombineWordData::AddData(const Corners& corners, const runtime::Vec4& color) {
    // Glyph 10 fills corners 40 to 43 and colour 10.
    std::ranges::copy(corners, mPosUVs.begin() + 4 * mCount);
    mColors[mCount++] = color;
}

void UICombineWordData::ClearBackBuffer() {
    std::ranges::fill(std::span(mPosUVs).subspan(4 * mCount), runtime::Vec4());
    std::ranges::fill(std::span(mColors).subspan(mCount), runtime::Vec4());
}

void UICombineWordDataCollection::AddData(const UICombineWordData::Corners& corners, const runtime::Vec4& color) {
    if (mAllData.empty()) {
        mAllData.emplace_back();
    }
    mAllData[mRenderIndex].AddData(corners, color);
    // The 48th glyph moves the index from 0 to 1, and a batch is added only if none is left from
    // an earlier frame. The index thus stays valid.
    if (mAllData[mRenderIndex].IsFull() && ++mRenderIndex == std::ssize(mAllData)) {
        mAllData.emplace_back();
    }
}

void UICombineWordDataCollection::ClearAllBuffer() {
    mRenderIndex = 0;
    for (UICombineWordData& batch : mAllData) {
        batch.ClearAllBuffer();
    }
}

void UICombineWordDataCollection::ClearBackBuffer() {
    if (!mAllData.empty()) {
        mAllData[mRenderIndex].ClearBackBuffer();
    }
}

}  // namespace LightQz
