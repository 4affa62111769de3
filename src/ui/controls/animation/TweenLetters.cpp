/*
 * Animates a label letter by letter on top of an ordinary tween. Each tween update only marks the
 * label as changed; the work happens in the callback after the label has refilled its vertices,
 * which poses every quad from fresh positions. The callback lays the letters out again when the
 * text's length or quad count differs from the last layout, and otherwise reuses the stored start
 * times, durations and offsets. The direction of play selects which of the two settings supplies
 * the starting pose.
 */
#include "ui/controls/animation/TweenLetters.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

#include "data/stream/RuvoStream.h"
#include "runtime/core/Random.h"
#include "runtime/core/Text.h"
#include "ui/text/UILabel.h"

namespace LightQz {

using runtime::Random;
using runtime::Vec3;

namespace {

const runtime::Described<AnimationProperties> describedAnimationProperties;
const runtime::Described<LetterProperties> describedLetterProperties;
const runtime::Described<TweenLetters> describedTweenLetters;

constexpr std::size_t kVerticesPerQuad = 4;

/// Returns a multiple of the rotation, along its shorter arc. The factor may lie outside 0 to 1.
runtime::Quat ScaledRotation(runtime::Quat rotation, float factor) {
    // A quaternion and its negation are the same rotation. Flipping the axis for a negative w
    // keeps the angle within 180 degrees: 270 degrees about z becomes 90 degrees about -z, and a
    // factor of 0.5 gives 45 degrees about -z.
    const Vec3 axis = Vec3{rotation.x, rotation.y, rotation.z} * (rotation.w < 0 ? -1.0f : 1.0f);
    const float degrees = 2 * std::atan2(runtime::Length(axis), std::abs(rotation.w)) * runtime::kRadToDeg;
    return runtime::AngleAxis(degrees * factor, axis);
}

/// Scales and rotates the quad about its centre, and then moves it.
void PoseQuad(std::span<Vec3> quad, Vec3 move, runtime::Quat rotation, Vec3 scale) {
    // The centre is taken before the loop, because the loop overwrites the vertices. Scaling comes
    // before rotation, so it acts along the quad's own unrotated axes.
    const Vec3 center = (quad[0] + quad[1] + quad[2] + quad[3]) * 0.25f;
    for (Vec3& vertex : quad) {
        vertex = center + move + rotation * runtime::Scale(vertex - center, scale);
    }
}

}  // namespace

// The records.

bool AnimationProperties::UnSerializable(RuvoStream& stream) {
    // The values are read by position, so the order and types of these reads must match the data
    // exactly. Swapping two lines would shift values into the wrong fields without an error.
    animationOrder = UIEnum::AnimationLetterOrder::IntToType(stream.ReadInt());
    overlap = stream.ReadFloat();
    randomDurations = stream.ReadBool();
    randomness = stream.ReadVector2();
    offsetRange = stream.ReadVector2();
    pos = stream.ReadVector3();
    rot = stream.ReadVector3();
    scale = stream.ReadVector3();
    alpha = stream.ReadFloat();
    return true;
}

void AnimationProperties::Describe(runtime::TypeInfo<AnimationProperties>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.AnimationProperties")
        .Field("animationOrder", &AnimationProperties::animationOrder)
        .Field("overlap", &AnimationProperties::overlap)
        .Field("randomDurations", &AnimationProperties::randomDurations)
        .Field("randomness", &AnimationProperties::randomness)
        .Field("offsetRange", &AnimationProperties::offsetRange)
        .Field("pos", &AnimationProperties::pos)
        .Field("rot", &AnimationProperties::rot)
        .Field("scale", &AnimationProperties::scale)
        .Field("alpha", &AnimationProperties::alpha);
}

float LetterProperties::ProgressAt(float time) const {
    // With a start of 0.5 and a duration of 0.25, time 0.6 gives 0.4. Random timing can produce a
    // duration of zero or less when the ranges of start and end overlap; such a letter jumps from
    // 0 to 1 at its start, which also avoids a division by zero and an inverted clamp range.
    if (duration > 0) {
        return std::clamp(time - start, 0.0f, duration) / duration;
    }
    return time < start ? 0 : 1;
}

bool LetterProperties::UnSerializable(RuvoStream& stream) {
    start = stream.ReadFloat();
    duration = stream.ReadFloat();
    offset = stream.ReadVector2();
    return true;
}

void LetterProperties::Describe(runtime::TypeInfo<LetterProperties>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.LetterProperties")
        .Field("start", &LetterProperties::start)
        .Field("duration", &LetterProperties::duration)
        .Field("offset", &LetterProperties::offset);
}

// The tween.

void TweenLetters::Describe(runtime::TypeInfo<TweenLetters>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.TweenLetters")
        .Base<UITweener>()
        .Field("hoverOver", &TweenLetters::hoverOver)
        .Field("hoverOut", &TweenLetters::hoverOut);
}

void TweenLetters::Wake() {
    mLabel = GetNode().Get<UILabel>();
}

void TweenLetters::OnEnable() {
    // No text has this length, so the next fill lays the letters out afresh, with new random
    // values.
    mLastLen = -1;
    if (mLabel) {
        mLabel->onPostFill = runtime::Bind<&TweenLetters::OnPostFill>(this);
    }
}

void TweenLetters::OnDisable() {
    UITweener::OnDisable();
    // Another tween may have taken over the label.
    if (mLabel && mLabel->onPostFill == runtime::Bind<&TweenLetters::OnPostFill>(this)) {
        mLabel->onPostFill = nullptr;
    }
}

void TweenLetters::Play(bool forward) {
    // Set before the base call, so that whatever that call triggers already sees the settings for
    // the new direction.
    mPlaysForward = forward;
    UITweener::Play(forward);
}

void TweenLetters::OnUpdate(float /*factor*/, bool /*isFinished*/) {
    if (mLabel) {
        // The pose is applied on top of the vertices as filled, so each step needs a new fill;
        // posing the same vertices twice would add up the movement. The arguments are unused,
        // because the callback reads the tween's factor itself.
        mLabel->MarkAsChanged();
    }
}

void TweenLetters::OnPostFill(UIWidget* /*widget*/, int /*offset*/, VertexList& verts, UvList& /*uvs*/,
                              ColorList& cols) {
    if (verts.empty() || !mLabel) {
        return;
    }
    // A shadow or an outline prints the whole text several times.
    const std::size_t passes = mLabel->quadsPerCharacter();
    // With 2 passes, 80 vertices make 10 letters.
    const std::size_t count = verts.size() / passes / kVerticesPerQuad;
    // Spaces and tags print no quads, so the count can change while the length stays.
    if (const int32_t length = runtime::text::Length(mLabel->printedText());
        length != mLastLen || count != mLetter.size()) {
        mLastLen = length;
        LayOutLetters(count);
    }

    const AnimationProperties& from = Current();
    const runtime::Quat fromRotation = runtime::FromEuler(from.rot);
    for (std::size_t i = 0; i < count; ++i) {
        const LetterProperties& letter = mLetter[i];
        // The tween's factor becomes a time in seconds, and the curve is applied to each letter's
        // own progress. A curve that overshoots makes t leave the range 0 to 1, and the pose then
        // goes beyond its target.
        const float t = animationCurve().At(letter.ProgressAt(tweenFactor() * duration));
        const Vec3 move = (from.pos + Vec3{letter.offset.x, letter.offset.y, 0}) * (1 - t);
        const runtime::Quat rotation = ScaledRotation(fromRotation, 1 - t);
        // Blends towards a scale of 1: a starting scale of 2 at t = 0.25 gives 1.75.
        const Vec3 scale = from.scale * (1 - t) + Vec3{t, t, t};
        for (std::size_t pass = 0; pass < passes; ++pass) {
            // The quads are grouped by pass, so letter 3 of 10 in pass 1 starts at vertex (10 + 3)
            // * 4 = 52. All passes share one pose, which keeps a shadow with its letter.
            const std::size_t first = (pass * count + i) * kVerticesPerQuad;
            PoseQuad(std::span(verts).subspan(first, kVerticesPerQuad), move, rotation, scale);
            for (runtime::Color& color : std::span(cols).subspan(first, kVerticesPerQuad)) {
                // The alpha is replaced, not multiplied, so it reaches 1 at t = 1.
                color.a = from.alpha * (1 - t) + t;
            }
        }
    }
}

void TweenLetters::LayOutLetters(std::size_t count) {
    const AnimationProperties& settings = Current();
    const runtime::Vec2 range = settings.offsetRange;
    mLetter.resize(count);
    for (LetterProperties& letter : mLetter) {
        letter.offset = {Random::Range(-range.x, range.x), Random::Range(-range.y, range.y)};
    }
    if (settings.randomDurations) {
        for (LetterProperties& letter : mLetter) {
            letter.start = Random::Range(0.0f, settings.randomness.x * duration);
            // A random end minus the start. For a tween of 2 seconds and a randomness of (0.25,
            // 0.75), letters start within 0 to 0.5 and end within 1.5 to 2.
            letter.duration = Random::Range(settings.randomness.y * duration, duration) - letter.start;
        }
        return;
    }
    // Measured in letter durations, each letter starts `stride` after the one before it.
    const float stride = 1 - settings.overlap;
    // The last letter starts after count - 1 strides and lasts one duration more, which sums to
    // count * stride + overlap. For 5 letters, an overlap of 0.5 and 3 seconds, that is 3 letter
    // durations of 1 second each; the starts are 0, 0.5, 1, 1.5 and 2, and the last letter ends at
    // 3.
    const float letterDuration = ScaleRange(1, static_cast<float>(count) * stride + settings.overlap, duration);
    float start = 0;
    for (const std::size_t index : LetterOrder()) {
        mLetter[index].start = start;
        mLetter[index].duration = letterDuration;
        start += letterDuration * stride;
    }
}

std::vector<std::size_t> TweenLetters::LetterOrder() const {
    // Takes its size from `mLetter`, which must have been resized before.
    std::vector<std::size_t> order(mLetter.size());
    std::iota(order.begin(), order.end(), 0);
    if (Current().animationOrder == UIEnum::eAnimationLetterOrder::eALO_Reverse) {
        std::ranges::reverse(order);
    } else if (Current().animationOrder == UIEnum::eAnimationLetterOrder::eALO_Random) {
        // A shuffle from the end: each round fixes the last open place with one of the first k
        // entries. The drawn index must stay below k. Orders other than reverse and random keep
        // the text's order.
        for (auto k = static_cast<int32_t>(order.size()); k >= 2; --k) {
            std::swap(order[Random::Range(0, k)], order[k - 1]);
        }
    }
    return order;
}

}  // namespace LightQz
