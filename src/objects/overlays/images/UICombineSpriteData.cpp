/*
 * Collects quads in fixed-size blocks that are reused after clearing. `ClearAllBuffer` only resets
 * the fill positions, so old values stay in the arrays until new quads or `ClearBackBuffer`
 * overwrite them. The latter belongs after the last `AddData` and before drawing.
 */
#include "objects/overlays/images/UICombineSpriteData.h"

#include <algorithm>

#include "runtime/core/Errors.h"

namespace LightQz {

int32_t UICombineSpriteData::GetMaxCount(eCombineType eType) {
    switch (eType) {
        case eCombineType::eCT_Shadow: return 100;
        case eCombineType::eCT_ImageTrans: return S_MAX_COUNT_PER_TRANS_OBJECT;
        case eCombineType::eCT_ImageUnTrans: return S_MAX_COUNT_PER_UNTRANS_OBJECT;
        case eCombineType::eCT_Object: return 1;
        default: return 0;
    }
}

// The other arrays take their length from `mOffset`, which must stay declared before them.
UICombineSpriteData::UICombineSpriteData(eCombineType eType)
    : mOffset(GetMaxCount(eType)), mUVOffset(mOffset.size()), mColor(mOffset.size(), {1, 1, 1, 1}) {}

void UICombineSpriteData::ClearBackBuffer() {
    std::ranges::fill(std::span(mOffset).subspan(mPosition), runtime::Vec4());
    std::ranges::fill(std::span(mUVOffset).subspan(mPosition), runtime::Vec4());
    std::ranges::fill(std::span(mColor).subspan(mPosition), runtime::Vec4{1, 1, 1, 1});
}

UICombineSpriteDataCollection::UICombineSpriteDataCollection(eCombineType eType) : mType(eType) {
    // A new block is full only if it has no slots, and `AddData` relies on a free one.
    if (mAllData.emplace_back(eType).IsFull()) {
        throw runtime::ArgumentError("This combine type has no quads.");
    }
}

void UICombineSpriteDataCollection::OpenNextBlock() {
    // The 80th transparent quad opens block 1, which is created only if none is left from earlier
    // use.
    if (++mRenderIndex == std::ssize(mAllData)) {
        mAllData.emplace_back(mType);
    }
}

void UICombineSpriteDataCollection::ClearAllBuffer() {
    mRenderIndex = 0;
    for (UICombineSpriteData& block : mAllData) {
        block.ClearAllBuffer();
    }
}

}  // namespace LightQz
