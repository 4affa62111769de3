#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Transform;
}

namespace LightQz {

/// Places nodes by matrices in the layout of the older display API, see MathProxy::Decompose.
class TransformHelper : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    /// Places a node by a matrix that holds its axes in the rows and its translation in the bottom row.
    static void SetLocalTransform(runtime::Transform& tr, runtime::Mat4 value);

    static constexpr float m_smallestNumber = 1e-10f;
};

}  // namespace LightQz
