#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "objects/engine/BoneName.h"
#include "objects/overlays/images/Image3DContainer.h"

namespace LightQz {

class AnimationClipData;
class DisplayObjectQz;
class OverlayView;

/// The properties that the clip of a floating text can animate.
enum class eFloatStringEffectProp : int32_t {
    eError,
    ePositionX,
    ePositionY,
    ePositionZ,
    eScaleX,
    eScaleY,
    eScaleZ,
    eColorR,
    eColorG,
    eColorB,
    eColorA,
};

struct FloatStringEffectProp {
    static constexpr eFloatStringEffectProp IntToType(int32_t value) {
        return value >= 1 && value <= 10 ? static_cast<eFloatStringEffectProp>(value) : eFloatStringEffectProp::eError;
    }
};

/// One floating text: a row of sprites from the transparent atlas, which a clip moves, scales and fades. It stays where
/// its target was at the start. `FloatStringManager` owns and reuses it.
class Image3DFloatStringEffect {
public:
    static constexpr float s_maxPlayTime = 5;  // seconds

    /// `flow` holds the atlas indexes of the sprites, and `posOffset` is in world units. It does nothing without a
    /// clip.
    void SetFlowEffect(std::span<const int32_t> flow, const DisplayObjectQz* target, eBoneName posName,
                       runtime::Vec3 posOffset, std::shared_ptr<const AnimationClipData> clipData, eImage3DAlign align);
    void Play();
    bool IsFinished() const { return m_isFinished; }
    bool IsPlaying() const { return m_isPlaying; }

    /// `now` is the game time. The clip starts at the first call.
    void Update(double now, const OverlayView& view);
    /// Evaluates the clip at the game time and finishes the text at its end, without moving the sprites.
    void UpdateFrameInfo(double now);
    /// Applies every curve at this time of the clip, interpolating linearly, and returns the length of the clip.
    float UpdateProperty(float time);
    void SetCurTimeProperty(eFloatStringEffectProp property, float value);
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const {
        mContainer.CollectAllData(trans, unTrans);
    }
    /// Makes the object ready for another text.
    void Destroy();

private:
    std::vector<eFloatStringEffectProp> m_propIndexList;  // for each curve of the clip
    Image3DContainer mContainer;
    std::shared_ptr<const AnimationClipData> m_ClipData;
    runtime::Vec3 m_vAnimPos;
    runtime::Vec3 m_vAnimScale{1, 1, 1};
    runtime::Color m_color = runtime::kWhite;
    runtime::Vec3 m_TargetPos;
    runtime::Vec3 m_vPosition;  // the offset from `m_TargetPos`
    std::optional<double> m_startTime;
    bool m_isFinished = true;
    bool m_isPlaying = false;
};

}  // namespace LightQz
