#pragma once

#include <vector>

#include "ui/controls/tween/UITweener.h"
#include "ui/core/UIGeometry.h"

namespace LightQz {

class UILabel;
class UIWidget;

/// One animation of a `TweenLetters`: the order and timing of the letters, and the pose from which each one settles.
class AnimationProperties : public IUIScriptDataStruct {
public:
    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<AnimationProperties>& type);

    UIEnum::eAnimationLetterOrder animationOrder = UIEnum::eAnimationLetterOrder::eALO_Random;
    /// With 0, the letters move one after another. With 1, they all move at once.
    float overlap = 0.5f;
    /// Give each letter a random start and end, instead of using the order and the overlap.
    bool randomDurations = false;
    /// The latest random start and the earliest random end, as fractions of the tween's duration.
    runtime::Vec2 randomness{0.25f, 0.75f};
    /// The largest random displacement that a letter gets in addition to `pos`.
    runtime::Vec2 offsetRange;
    // The starting pose. The rotation is in Euler degrees.
    runtime::Vec3 pos, rot, scale{1, 1, 1};
    float alpha = 1;
};

/// The timing of one letter of a `TweenLetters`, in seconds, and its random displacement.
class LetterProperties : public IUIScriptDataStruct {
public:
    /// Returns how far the letter has come at the time, from 0 to 1.
    float ProgressAt(float time) const;

    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<LetterProperties>& type);

    float start = 0, duration = 0;
    runtime::Vec2 offset;
};

/// Moves, turns, scales and fades each letter of its node's label into place, by changing the label's vertices after
/// every fill. While it is enabled, it owns the label's `onPostFill`. UI data sets it up, and it plays like any tween.
class TweenLetters : public UITweener {
public:
    /// Plays `hoverOver` forward, or `hoverOut` backward.
    void Play(bool forward) override;
    static float ScaleRange(float value, float baseMax, float limitMax) { return value * limitMax / baseMax; }
    static void Describe(runtime::TypeInfo<TweenLetters>& type);

    AnimationProperties hoverOver, hoverOut;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate(float factor, bool isFinished) override;

private:
    const AnimationProperties& Current() const { return mPlaysForward ? hoverOver : hoverOut; }
    void OnPostFill(UIWidget* widget, int offset, VertexList& verts, UvList& uvs, ColorList& cols);
    void LayOutLetters(std::size_t count);
    /// Returns the letter indexes in the order in which they start.
    std::vector<std::size_t> LetterOrder() const;

    runtime::Ref<UILabel> mLabel;
    /// The length of the printed text for which the letters were laid out.
    int32_t mLastLen = -1;
    std::vector<LetterProperties> mLetter;
    bool mPlaysForward = true;
};

}  // namespace LightQz
