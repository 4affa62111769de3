#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Transform;
}

namespace LightQz {

/// Sets node transforms from matrices in the layout of `MathProxy::Decompose`.
class TransformHelper : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    /// Sets the local transform from a matrix that has its axes in the rows and its translation in the bottom row.
    static void SetLocalTransform(runtime::Transform& tr, runtime::Mat4 value);

    static constexpr float m_smallestNumber = 1e-10f;
};

}  // namespace LightQz
