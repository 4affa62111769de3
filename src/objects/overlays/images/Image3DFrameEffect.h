#pragma once

#include <span>
#include <vector>

#include "objects/overlays/images/Image3D.h"
#include "objects/overlays/images/Image3DElement.h"

namespace LightQz {

/// A flip-book animation of sprites from the transparent atlas, centred on its point of a panel. One that does not loop
/// ends on its first frame, and then no longer follows the panel.
class Image3DFrameEffect final : public Image3DElement {
public:
    int32_t FrameIndex() const { return mFrameIndex; }
    /// A rate of 0 or less freezes the animation.
    int32_t FPS() const { return mFPS; }
    void SetFPS(int32_t fps) { mFPS = fps; }
    bool MLoop() const { return mLoop; }
    void SetMLoop(bool loop) { mLoop = loop; }
    bool IsFinished() const { return m_isFinished; }
    void SetIsFinished(bool finished) { m_isFinished = finished; }
    /// It is only stored.
    eCombineType CombineType() const { return mCombineType; }
    void SetCombineType(eCombineType type) { mCombineType = type; }
    /// Appends the sprites with these atlas indexes to the frames. Those that the atlas lacks are logged.
    void SetClipData(std::span<const int32_t> indexes);

    void Play();
    void Update(float dTime) override;
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const {
        mImage.CollectAllData(trans, unTrans);
    }
    void Destroy() override;

private:
    void Advance(float dTime);

    std::vector<AtlasInfo> mInfos;
    Image3D mImage;
    float mDelta = 0;  // the seconds that count towards the next frame
    int32_t mFPS = 30;
    int32_t mFrameIndex = 0;
    bool mLoop = true;
    bool m_isFinished = false;
    bool m_isPlaying = false;
    eCombineType mCombineType = eCombineType::eCT_ImageTrans;
};

}  // namespace LightQz
