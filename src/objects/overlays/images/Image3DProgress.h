#pragma once

#include <optional>

#include "objects/overlays/images/Image3D.h"
#include "objects/overlays/images/Image3DElement.h"

namespace LightQz {

/// A bar on a panel: a back sprite, and a fill sprite that is scaled to a value from 0 to 1. Its anchor is its lower
/// left corner. Nothing is shown until both sprites are set.
class Image3DProgress final : public Image3DElement {
public:
    /// The atlas and batch of the bar. It must be set before the sprites.
    eCombineType CombineType() const { return mType; }
    void SetCombineType(eCombineType type) { mType = type; }
    /// The atlas index of the back.
    int32_t SpriteIndex() const { return mSpriteIndex; }
    void SetSpriteIndex(int32_t index);
    /// The atlas index of the fill.
    int32_t StrPreSprite() const { return mPreSpriteIndex; }
    void SetStrPreSprite(int32_t index);

    /// Shows the value at once, or with `isTween` moves there from the previous value in `tweenTime` seconds.
    void SetValue(float value, bool isTween, float tweenTime);
    /// Scales the fill without changing the value.
    void SetPreSpriteScale(float value);

    void Update(float dTime) override;
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const;

private:
    void _FreshSprite();
    void FreshChange();

    int32_t mSpriteIndex = -1, mPreSpriteIndex = -1;
    Image3D mBackSprite, mPreSprite;
    eCombineType mType = eCombineType::eCT_ImageTrans;
    float mValue = 1;  // During a timed change it is the target.
    float mStartValue = 0;
    float mTweenTime = 0;
    std::optional<double> mStartTime;  // of the timed change that is running
};

}  // namespace LightQz
