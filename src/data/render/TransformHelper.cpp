/*
 * Splits a matrix into position, Euler angles and scale and applies them to a scene node.
 */
#include "data/render/TransformHelper.h"

#include "kernel/math/MathConsts.h"
#include "kernel/math/MathProxy.h"
#include "kernel/math/MatrixProxy.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

void TransformHelper::SetLocalTransform(runtime::Transform& tr, runtime::Mat4 value) {
    // Works on a by-value copy, so the caller's matrix keeps its zero.
    if (MathConsts::NumberEqual(value.m[0], 0)) {
        value.m[0] = m_smallestNumber;  // Decompose divides by the x scale
    }
    const auto& [translation, rotation, scale] = MathProxy::Decompose(value, MatrixProxy::OrientationStyleEuler);
    tr.SetLocalPosition({translation.x, translation.y, translation.z});
    // The factor is 180/π: an angle of 1.5708 radians becomes about 90 degrees.
    tr.SetLocalEuler(runtime::Vec3{rotation.x, rotation.y, rotation.z} * 57.295776f);
    tr.SetLocalScale({scale.x, scale.y, scale.z});
}

}  // namespace LightQz
