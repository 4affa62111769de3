/*
 * Computes an item's target curve from its source curve, either by scaling the whole curve or by
 * moving single keys. Each rebuild starts from `curves`, which stays unchanged, so repeated
 * changes do not add up. For partial extension, the standard item first works out key times with
 * `GetStandardExtendCurve`; the other items then take over these times key by key in
 * `PartExtendCurve`. Both use `SectionValue` for the new value of a key and carry its shift on to
 * the keys behind it.
 */
#include "ui/widgets/animation/MyUIAnimationItemStruct.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Errors.h"

namespace ZUroz {

using runtime::AnimationCurve;
using runtime::CurveKey;

namespace {

/// Ranges and scales up to this size count as 0.
constexpr float kSmallestCurveScale = 0.001f;

// A tangent is value change per time. It grows with a value factor, shrinks with a time factor,
// and stays the same if both are scaled alike.
void ScaleTangents(CurveKey& key, float factor) {
    key.inTangent *= factor;
    key.outTangent *= factor;
}

/// Returns the new value of a section's key. `offset` is the amount by which the previous key has moved.
float SectionValue(const std::vector<CurveKey>& keys, std::size_t index, float offset, float scale, float valTo) {
    // A scale of 0 means that `valTo` is the new value itself. The first key has no previous one
    // to scale from, so it takes `valTo` too.
    if (scale == 0 || index == 0) {
        return valTo;
    }
    const float previous = keys[index - 1].value;
    // If the source goes from 10 to 30, the previous key has moved by 5 and the scale is 2, the
    // result is 10 + 5 + 2 * 20 = 55.
    return previous + offset + scale * (keys[index].value - previous);
}

}  // namespace

// Descriptions.

static const runtime::Described<MyUIAnimationItemScaleData> describedMyUIAnimationItemScaleData;
static const runtime::Described<MyUIAnimationSectionStruct> describedMyUIAnimationSectionStruct;
static const runtime::Described<MyAnimationItemPartExtendData> describedMyAnimationItemPartExtendData;
static const runtime::Described<MyUIAnimationItemStruct> describedMyUIAnimationItemStruct;

void Describe(runtime::TypeInfo<eMyUIAnimType>& type) {
    type.Name("WgtExtend.Tween.eMyUIAnimType")
        .Value("eFix", eMyUIAnimType::eFix)
        .Value("ePartExtend", eMyUIAnimType::ePartExtend)
        .Value("eAllScale", eMyUIAnimType::eAllScale);
}

void MyUIAnimationItemScaleData::Describe(runtime::TypeInfo<MyUIAnimationItemScaleData>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimationItemScaleData")
        .Field("valFrom", &MyUIAnimationItemScaleData::valFrom)
        .Field("valTo", &MyUIAnimationItemScaleData::valTo)
        .Field("isFixTime", &MyUIAnimationItemScaleData::isFixTime)
        .Field("timeScale", &MyUIAnimationItemScaleData::timeScale)
        .Field("isFixSpeed", &MyUIAnimationItemScaleData::isFixSpeed)
        .Field("speedScale", &MyUIAnimationItemScaleData::speedScale);
}

void MyUIAnimationSectionStruct::Describe(runtime::TypeInfo<MyUIAnimationSectionStruct>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimationSectionStruct")
        .Field("extendKey", &MyUIAnimationSectionStruct::extendKey)
        .Field("valTo", &MyUIAnimationSectionStruct::valTo)
        .Field("timeScale", &MyUIAnimationSectionStruct::timeScale)
        .Field("speedScale", &MyUIAnimationSectionStruct::speedScale)
        .Field("isFixTime", &MyUIAnimationSectionStruct::isFixTime)
        .Field("isFixSpeed", &MyUIAnimationSectionStruct::isFixSpeed);
}

void MyAnimationItemPartExtendData::Describe(runtime::TypeInfo<MyAnimationItemPartExtendData>& type) {
    type.Name("WgtExtend.Tween.MyAnimationItemPartExtendData")
        .Field("isStandard", &MyAnimationItemPartExtendData::isStandard)
        .Field("sections", &MyAnimationItemPartExtendData::sections);
}

void MyUIAnimationItemStruct::Describe(runtime::TypeInfo<MyUIAnimationItemStruct>& type) {
    type.Name("WgtExtend.Tween.MyUIAnimationItemStruct")
        .Field("path", &MyUIAnimationItemStruct::path)
        .Field("propertyName", &MyUIAnimationItemStruct::propertyName)
        .Field("typeName", &MyUIAnimationItemStruct::typeName)
        .Field("isFix", &MyUIAnimationItemStruct::isFix)
        .Field("isAllScale", &MyUIAnimationItemStruct::isAllScale)
        .Field("scaleData", &MyUIAnimationItemStruct::scaleData)
        .Field("isPartExtend", &MyUIAnimationItemStruct::isPartExtend)
        .Field("partExtendData", &MyUIAnimationItemStruct::partExtendData)
        .Field("curves", &MyUIAnimationItemStruct::curves)
        .Field("targetCurve", &MyUIAnimationItemStruct::targetCurve)
        .Field("curType", &MyUIAnimationItemStruct::curType);
}

// Settings.

const MyUIAnimationSectionStruct* MyAnimationItemPartExtendData::SectionOf(std::size_t key) const {
    // The search runs from the back, so the last section for a key wins.
    const auto found = std::ranges::find(sections.rbegin(), sections.rend(), static_cast<int32_t>(key),
                                         &MyUIAnimationSectionStruct::extendKey);
    return found != sections.rend() ? &*found : nullptr;
}

void MyUIAnimationItemStruct::AdjustAnimType() {
    using enum eMyUIAnimType;
    // A flag that is on but differs from `curType` was switched on since the last call, and it
    // becomes the new type. If there are several, scaling comes before partial extension, and that
    // before the fixed type.
    if (isAllScale && curType != eAllScale) {
        curType = eAllScale;
    } else if (isPartExtend && curType != ePartExtend) {
        curType = ePartExtend;
    } else if (isFix && curType != eFix) {
        curType = eFix;
    } else {
        // No newly set flag: the flags stay as they are, even if all are off.
        return;
    }
    isFix = curType == eFix;
    isPartExtend = curType == ePartExtend;
    isAllScale = curType == eAllScale;
}

const runtime::Type* MyUIAnimationItemStruct::GetType() const {
    // Cuts the name at the first comma, so "A.B, C" is looked up as "A.B". Without a comma, the
    // whole name is used.
    return runtime::Types::Find(std::string_view(typeName).substr(0, typeName.find(',')));
}

// Rebuilding the curve.

void MyUIAnimationItemStruct::ReCalcTargetCurve(const AnimationCurve* standardCurve) {
    // Returns before the reset below, so a fixed item keeps the target curve it has.
    if (isFix) {
        return;
    }
    targetCurve = {};
    // If time and speed are both fixed, nothing may change and no keys are added. The check for
    // keys protects `front()` and `back()` in `ScaleCurve`.
    if (isAllScale && !(scaleData.isFixTime && scaleData.isFixSpeed) && !curves.Keys().empty()) {
        ScaleCurve();
    }
    if (isPartExtend && standardCurve != nullptr) {
        PartExtendCurve(*standardCurve);
    }
}

void MyUIAnimationItemStruct::ScaleCurve() {
    const auto& [valFrom, valTo, isFixTime, timeScale, isFixSpeed, speedScale] = scaleData;
    const float first = curves.Keys().front().value;
    const float range = curves.Keys().back().value - first;
    // A nearly flat source cannot be stretched by division, so it gets 0. Equal `valFrom` and
    // `valTo` also give 0, and both cases use the two separate factors below.
    const float stretch = std::abs(range) > kSmallestCurveScale ? std::abs((valTo - valFrom) / range) : 0;
    for (CurveKey key : curves.Keys()) {
        if (stretch > kSmallestCurveScale) {
            // With a source from 0 to 100 and a target from 50 to 250, the stretch is 2 and a key
            // at 40 becomes 50 + 2 * 40 = 130.
            key.value = valFrom + stretch * (key.value - first);
            if (isFixTime) {
                ScaleTangents(key, stretch);
            } else {
                // Time and value grow by the same factor, so the speed and the tangents stay as
                // they are.
                key.time *= stretch;
            }
        } else {
            if (!isFixTime && timeScale > kSmallestCurveScale) {
                key.time *= timeScale;
                if (isFixSpeed) {
                    // Keeping the speed over a longer time means a larger change: at a factor of
                    // 2, a change of 10 in 1 second becomes 20 in 2 seconds.
                    key.value = first + timeScale * (key.value - first);
                } else {
                    ScaleTangents(key, 1 / timeScale);
                }
            }
            // If neither is fixed, this follows the time scaling. Factors of 2 for time and 3 for
            // speed then multiply the tangents by 1.5.
            if (!isFixSpeed && speedScale > kSmallestCurveScale) {
                key.value = first + speedScale * (key.value - first);
                ScaleTangents(key, speedScale);
            }
        }
        targetCurve.Add(key);
    }
}

void MyUIAnimationItemStruct::PartExtendCurve(const AnimationCurve& standardCurve) {
    if (partExtendData.isStandard) {
        targetCurve = standardCurve;
        return;
    }
    const std::vector<CurveKey>& keys = curves.Keys();
    // Keys are paired by index, so the standard curve needs at least as many. Its surplus keys are
    // ignored.
    if (standardCurve.Keys().size() < keys.size()) {
        throw runtime::IndexError("The standard curve has fewer keys than the curve of " + propertyName);
    }
    float offset = 0;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        CurveKey key = keys[i];
        if (const MyUIAnimationSectionStruct* section = partExtendData.SectionOf(i)) {
            // The shift stays in force until the next section. With keys 0, 10, 20 and a section
            // that sets key 1 to 15, the result is 0, 15, 25.
            offset = SectionValue(keys, i, offset, section->speedScale, section->valTo) - key.value;
        }
        key.time = standardCurve.Keys()[i].time;
        key.value += offset;
        targetCurve.Add(key);
    }
}

AnimationCurve MyUIAnimationItemStruct::GetStandardExtendCurve() const {
    const std::vector<CurveKey>& keys = curves.Keys();
    AnimationCurve result;
    float offset = 0, delay = 0;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        CurveKey key = keys[i];
        const MyUIAnimationSectionStruct* section = partExtendData.SectionOf(i);
        if (section != nullptr && section->isFixTime) {
            // The time is fixed, so only the value moves and `delay` stays the same.
            offset = SectionValue(keys, i, offset, section->speedScale, section->valTo) - key.value;
        } else if (section != nullptr && section->isFixSpeed) {
            // At a fixed speed, a longer section changes the value in proportion, so the time
            // factor serves as the value factor here.
            const float newOffset = SectionValue(keys, i, offset, section->timeScale, section->valTo) - key.value;
            // The extra change takes its time at the slope of the source curve. A flat section has no speed to keep.
            if (i > 0 && key.value != keys[i - 1].value) {
                // For keys at (0 s, 0) and (1 s, 10) with a new value of 30, the extra change of
                // 20 takes 2 seconds, and the second key moves to 3 seconds. A smaller change
                // gives a negative delay.
                delay += (newOffset - offset) * (key.time - keys[i - 1].time) / (key.value - keys[i - 1].value);
            }
            // Replaced only now, because the delay needs the difference from the old shift.
            offset = newOffset;
        }
        // Later keys move by the same delay, so their distances in time stay the same unless
        // another section changes them.
        key.time += delay;
        key.value += offset;
        result.Add(key);
    }
    return result;
}

}  // namespace ZUroz
