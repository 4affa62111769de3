#pragma once

#include <string>
#include <vector>

#include "runtime/animation/Curve.h"

namespace ZUroz {

/// How the curve of an item is changed: not at all, section by section, or as a whole.
enum class eMyUIAnimType : int32_t { eFix, ePartExtend, eAllScale };
void Describe(runtime::TypeInfo<eMyUIAnimType>& type);

/// The new range of a whole curve. The two scales are used only if the old or the new range is empty.
struct MyUIAnimationItemScaleData {
    static void Describe(runtime::TypeInfo<MyUIAnimationItemScaleData>& type);

    float valFrom = 0, valTo = 0;
    bool isFixTime = false;
    float timeScale = 0;
    bool isFixSpeed = false;
    float speedScale = 0;
};

/// A new value for one key of a curve; the keys behind it move by the same amount. A scale multiplies the change since
/// the previous key. If the scale is 0, or there is no previous key, the value is `valTo`.
struct MyUIAnimationSectionStruct {
    static void Describe(runtime::TypeInfo<MyUIAnimationSectionStruct>& type);

    int32_t extendKey = 0;
    float valTo = 0, timeScale = 0, speedScale = 0;
    bool isFixTime = false, isFixSpeed = false;
};

/// The sections of a curve.
struct MyAnimationItemPartExtendData {
    /// Returns the last section for the key, or null.
    const MyUIAnimationSectionStruct* SectionOf(std::size_t key) const;
    static void Describe(runtime::TypeInfo<MyAnimationItemPartExtendData>& type);

    /// This curve decides the key times of all curves of the clip that have sections.
    bool isStandard = false;
    std::vector<MyUIAnimationSectionStruct> sections;
};

/// One animated property of a `MyUIAnimationStruct`: its source curve, and the curve that is rebuilt from it.
struct MyUIAnimationItemStruct {
    const runtime::AnimationCurve& GetTargetCurve() const { return isFix ? curves : targetCurve; }
    bool isStandard() const { return isPartExtend && partExtendData.isStandard; }
    /// Makes the flag that was newly set the only one, and stores its type in `curType`.
    void AdjustAnimType();
    /// Returns the component type that `typeName` names, or null. The name may end in a comma and a library name.
    const runtime::Type* GetType() const;

    /// Rebuilds `targetCurve`. Sections need the clip's standard curve, and throw IndexError if it has too few keys.
    void ReCalcTargetCurve(const runtime::AnimationCurve* standardCurve);
    /// Applies the sections to the source curve. One with a fixed speed delays the keys from its own on.
    runtime::AnimationCurve GetStandardExtendCurve() const;

    static void Describe(runtime::TypeInfo<MyUIAnimationItemStruct>& type);

    /// The path of the animated node below the animator.
    std::string path;
    std::string propertyName, typeName;
    bool isFix = true, isAllScale = false, isPartExtend = false;
    eMyUIAnimType curType = eMyUIAnimType::eFix;
    MyUIAnimationItemScaleData scaleData;
    MyAnimationItemPartExtendData partExtendData;
    /// The source curve.
    runtime::AnimationCurve curves;
    runtime::AnimationCurve targetCurve;

private:
    void ScaleCurve();
    void PartExtendCurve(const runtime::AnimationCurve& standardCurve);
};

}  // namespace ZUroz
