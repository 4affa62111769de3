/*
 * Shows a value as the horizontal scale of a fill image over a back image. `SetValue` either
 * applies the value at once or notes the start value, duration and start time of a change.
 * `Update` then derives the scale from the clock in `GlobalConfig` and not from its own time step.
 */
#include "objects/overlays/images/Image3DProgress.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathConsts.h"
#include "kernel/math/MathEx.h"

namespace LightQz {

void Image3DProgress::SetSpriteIndex(int32_t index) {
    mSpriteIndex = index;
    _FreshSprite();
}

void Image3DProgress::SetStrPreSprite(int32_t index) {
    mPreSpriteIndex = index;
    _FreshSprite();
}

void Image3DProgress::_FreshSprite() {
    if (mSpriteIndex == -1 || mPreSpriteIndex == -1) {
        return;
    }
    const auto fresh = [this](Image3D& image, int32_t index) {
        if (const AtlasInfo* info = Atlas::GetInst().GetAtlasInfo(index, mType)) {
            image.InitImage3D(mType);
            image.SetSprite(*info);
        }
    };
    fresh(mBackSprite, mSpriteIndex);
    fresh(mPreSprite, mPreSpriteIndex);
}

void Image3DProgress::SetValue(float value, bool isTween, float tweenTime) {
    value = MathEx::Clamp01(value);
    if (!isTween) {
        mStartTime.reset();
        SetPreSpriteScale(value);
    } else if (MathConsts::NumberEqual(value, mValue)) {
        // The value is already the target, so a running change goes on undisturbed.
        return;
    } else {
        mStartValue = mValue;
        mTweenTime = tweenTime;
        mStartTime = GlobalConfig::Time();
    }
    mValue = value;
}

// The fill's X stays 0, so its left edge holds still and the whole picture is squeezed towards it,
// not cropped.
void Image3DProgress::SetPreSpriteScale(float value) {
    mPreSprite.ScaleX = MathEx::Clamp01(value);
}

void Image3DProgress::FreshChange() {
    if (!mStartTime) {
        return;
    }
    const auto elapsed = static_cast<float>(GlobalConfig::Time() - *mStartTime);
    if (elapsed < mTweenTime) {
        // Going from 1 to 0.5 in 2 seconds, the scale after 0.5 seconds is 0.875. A duration of 0
        // never gets here, so the division is valid.
        SetPreSpriteScale(MathEx::LerpNumber(mStartValue, mValue, elapsed / mTweenTime));
    } else {
        SetPreSpriteScale(mValue);
        mStartTime.reset();
    }
}

void Image3DProgress::Update(float /*dTime*/) {
    FreshChange();
    const runtime::Vec2 anchor = Anchor();
    mBackSprite.SetGlobalXY(anchor.x, anchor.y);
    mPreSprite.SetGlobalXY(anchor.x, anchor.y);
}

void Image3DProgress::CollectAllData(UICombineSpriteDataCollection& trans,
                                     UICombineSpriteDataCollection& unTrans) const {
    mBackSprite.CollectAllData(trans, unTrans);
    mPreSprite.CollectAllData(trans, unTrans);
}

}  // namespace LightQz
