#pragma once

#include <cstdint>
#include <vector>

#include "kernel/data/ObjectTypes.h"
#include "runtime/animation/Curve.h"
#include "runtime/math/Matrix.h"

namespace LightQz {

/// Identifies one child of one merged object.
struct MergedChild {
    int32_t combineId = 0;
    int32_t objectId = 0;
};

/// One curve slot. A value with several components uses that many consecutive slots and is written to the targets of
/// the last one. A slot without targets is empty.
struct ANIMCURVEESET {
    eAnimKeyFrameType propetryId = eAnimKeyFrameType::eUnKnow;
    runtime::AnimationCurve animCurve;
    int32_t segment = 0;  // cache of the last evaluated segment
    std::vector<MergedChild> targets;
};

/// A baked transform animation, with one matrix per frame.
struct ANIMTRANSSET {
    std::vector<runtime::Mat4> arrTransMatrix;
    std::vector<MergedChild> targets;
};

/// The curves and baked transforms of one animation component of the original effect.
struct InnerAnimationController {
    runtime::WrapMode warpMode = runtime::WrapMode::Default;
    std::vector<ANIMCURVEESET> arrCurveSet;
    std::vector<ANIMTRANSSET> arrTransSet;
    int32_t m_nAnimClipLen = 0;  // in frames
};

}  // namespace LightQz
