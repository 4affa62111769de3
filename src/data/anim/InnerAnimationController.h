#pragma once

#include <cstdint>
#include <vector>

#include "kernel/data/ObjectTypes.h"
#include "runtime/animation/Curve.h"
#include "runtime/math/Matrix.h"

namespace LightQz {

/// A part of a merged effect: a child of one of the merged objects, which draws it.
struct MergedChild {
    int32_t combineId = 0;
    int32_t objectId = 0;
};

/// One curve. Values of several numbers have as many curves in a row, and the last one's targets. A curve without
/// targets is an empty place in the row.
struct ANIMCURVEESET {
    eAnimKeyFrameType propetryId = eAnimKeyFrameType::eUnKnow;
    runtime::AnimationCurve animCurve;
    int32_t segment = 0;  // where the curve was last
    std::vector<MergedChild> targets;
};

/// A movement, as one matrix for each frame.
struct ANIMTRANSSET {
    std::vector<runtime::Mat4> arrTransMatrix;
    std::vector<MergedChild> targets;
};

/// What one animation component did before its effect was merged.
struct InnerAnimationController {
    runtime::WrapMode warpMode = runtime::WrapMode::Default;
    std::vector<ANIMCURVEESET> arrCurveSet;
    std::vector<ANIMTRANSSET> arrTransSet;
    int32_t m_nAnimClipLen = 0;  // in frames
};

}  // namespace LightQz
