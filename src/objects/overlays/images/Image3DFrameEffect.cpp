/*
 * Plays a list of atlas sprites through one image. `SetClipData` fills the list and `Play` lets
 * `Update` run, which picks the frame, centres it and moves it to the anchor. Before the first
 * frame is picked, the image has no texture window and draws nothing.
 */
#include "objects/overlays/images/Image3DFrameEffect.h"

#include <algorithm>

namespace LightQz {

void Image3DFrameEffect::SetClipData(std::span<const int32_t> indexes) {
    mImage = {};
    mImage.InitImage3D(eCombineType::eCT_ImageTrans);
    for (const int32_t index : indexes) {
        if (const AtlasInfo* info = Atlas::GetInst().GetAtlasInfoOrLog(index, mImage.mType)) {
            mInfos.push_back(*info);
        }
    }
}

void Image3DFrameEffect::Play() {
    m_isFinished = false;
    m_isPlaying = true;
}

void Image3DFrameEffect::Update(float dTime) {
    if (m_isFinished || !m_isPlaying) {
        return;
    }
    // An empty list has no frame to index, and `Advance` divides by the rate.
    if (!mInfos.empty() && mFPS > 0) {
        Advance(dTime);
        mImage.SetSprite(mInfos[mFrameIndex]);
        mImage.X = -0.5f * mImage.Width;
        mImage.Y = -0.5f * mImage.Height;
    }
    mImage.SetGlobalXY(Anchor().x, Anchor().y);
}

void Image3DFrameEffect::Advance(float dTime) {
    // A step counts as one second at most. At 10 frames a second, 0.25 moves on two frames and
    // leaves about 0.05.
    mDelta += std::min(1.0f, dTime);
    const float frameTime = 1 / static_cast<float>(mFPS);
    while (frameTime < mDelta) {
        mDelta -= frameTime;
        if (++mFrameIndex >= std::ssize(mInfos)) {
            // The call ends at the wrap, so it passes the end of the clip at most once.
            mFrameIndex = 0;
            m_isFinished = !mLoop;
            return;
        }
    }
}

void Image3DFrameEffect::Destroy() {
    mImage = {};
    mInfos.clear();
    mFrameIndex = 0;
    m_isPlaying = false;
    m_isFinished = true;
}

}  // namespace LightQz
