/*
 * Plays a list of sprites by moving an index once its due time has passed. Play and Update both
 * end in UpdateSprite, which sets the next due time, wraps the index and hands the frame to the
 * components found on the node. The enabled state doubles as the playing state, so a stop at the
 * end is undone by Play.
 */
#include "ui/controls/animation/UI2DSpriteAnimation.h"

#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/UI2DSprite.h"

namespace LightQz {

static const runtime::Described<UI2DSpriteAnimation> describedUI2DSpriteAnimation;

void UI2DSpriteAnimation::Describe(runtime::TypeInfo<UI2DSpriteAnimation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UI2DSpriteAnimation")
        .Base<StreamDataBehaviour>()
        .Field("frameIndex", &UI2DSpriteAnimation::frameIndex)
        .Field("framerate", &UI2DSpriteAnimation::framerate)
        .Field("ignoreTimeScale", &UI2DSpriteAnimation::ignoreTimeScale)
        .Field("loop", &UI2DSpriteAnimation::loop)
        .Field("frames", &UI2DSpriteAnimation::frames)
        .Message("Play", &UI2DSpriteAnimation::Play)
        .Message("Pause", &UI2DSpriteAnimation::Pause)
        .Message("ResetToBeginning", &UI2DSpriteAnimation::ResetToBeginning);
}

void UI2DSpriteAnimation::Play() {
    if (frames.empty()) {
        return;
    }
    if (!Enabled() && IsAtEnd()) {
        frameIndex = FirstIndex();
    }
    SetEnabled(true);
    UpdateSprite();
}

void UI2DSpriteAnimation::ResetToBeginning() {
    frameIndex = FirstIndex();
    if (!frames.empty()) {
        UpdateSprite();
    }
}

void UI2DSpriteAnimation::Update() {
    if (frames.empty()) {
        SetEnabled(false);
    } else if (framerate != 0 && mUpdate < Now()) {
        if (IsAtEnd()) {
            // The last frame stays visible. Play finds the component disabled at its end and
            // starts again.
            SetEnabled(false);
        } else {
            // Wrapped before the step because the index may be out of range. The result may be one
            // outside the list: with 4 frames, 3 becomes 4, which UpdateSprite wraps to 0.
            frameIndex = WgtMath::RepeatIndex(frameIndex, FrameCount()) + Step();
            UpdateSprite();
        }
    }
}

bool UI2DSpriteAnimation::IsAtEnd() const {
    // Widened so that the step cannot overflow at the limits of the index.
    const int64_t next = int64_t{frameIndex} + Step();
    return !loop && (next < 0 || next >= FrameCount());
}

double UI2DSpriteAnimation::Now() const {
    return ignoreTimeScale ? runtime::Time::UnscaledNow() : runtime::Time::Now();
}

void UI2DSpriteAnimation::UpdateSprite() {
    if (!mNativeSprite && !mWgtSprite) {
        mNativeSprite = GetNode().Get<runtime::SpriteRenderer>();
        mWgtSprite = GetNode().Get<UI2DSprite>();
        if (!mNativeSprite && !mWgtSprite) {
            SetEnabled(false);
            return;
        }
    }
    if (framerate != 0) {
        // Counted from now, so a late frame delays the following ones instead of skipping any. A
        // rate of -20 also gives 0.05 seconds.
        mUpdate = Now() + std::abs(1.0 / framerate);
    }
    frameIndex = WgtMath::RepeatIndex(frameIndex, FrameCount());
    if (mNativeSprite) {
        mNativeSprite->SetSprite(frames[frameIndex].Get());
    }
    if (mWgtSprite) {
        mWgtSprite->nextSprite = frames[frameIndex];
    }
}

}  // namespace LightQz
