#pragma once

#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
struct RaycastHit;
}  // namespace runtime

namespace LightQz {

/// A hit of `UPhysics` or of a quick 2D collider. Callers keep arrays of these and reuse them for each query.
class RayCastInfo {
public:
    RayCastInfo() = default;
    RayCastInfo(runtime::Node* node, float distance, runtime::Vec3 point) { _Reset(node, distance, point); }

    void _Reset(runtime::Node* node, float distance, runtime::Vec3 point);
    void _ResetFromRayCastHit(const runtime::RaycastHit& hit);

    runtime::Node* scenenode() const;
    float distance() const { return m_distance; }
    runtime::Vec3 point() const { return m_point; }

private:
    runtime::Ref<runtime::Node> m_scenenode;
    float m_distance = 0;
    runtime::Vec3 m_point;
};

}  // namespace LightQz
