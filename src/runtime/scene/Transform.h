#pragma once

#include "runtime/math/Matrix.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// Where a node is, how it is turned and scaled, within its parent. Every node has exactly one, first among its
/// components.
class Transform final : public Component {
public:
    Vec3 LocalPosition() const { return position_; }
    void SetLocalPosition(Vec3 position);
    Quat LocalRotation() const { return rotation_; }
    void SetLocalRotation(Quat rotation);
    Vec3 LocalScale() const { return scale_; }
    void SetLocalScale(Vec3 scale);
    /// Degrees. They read back as written; after a turn by other means, each lies in [0, 360).
    Vec3 LocalEuler() const;
    void SetLocalEuler(Vec3 degrees);

    Vec3 Position() const;
    void SetPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(Quat rotation);
    Vec3 Euler() const;
    void SetEuler(Vec3 degrees);
    /// The product of the scales up the chain, per axis.
    Vec3 Scale() const;

    /// From local to world space, computed when first asked for after a change.
    const Mat4& World() const {
        if (stale_) {
            Refresh();
        }
        return world_;
    }
    Mat4 WorldToLocal() const { return Inverse(World()); }
    Vec3 ToWorld(Vec3 point) const { return World().AffinePoint(point); }
    Vec3 ToLocal(Vec3 point) const { return WorldToLocal().AffinePoint(point); }
    /// Turned and scaled, not moved.
    Vec3 DirectionToWorld(Vec3 direction) const { return World().Direction(direction); }
    Vec3 DirectionToLocal(Vec3 direction) const { return WorldToLocal().Direction(direction); }

    // The node's own axes in world space, unit length. Writing one turns the node the shortest way.
    Vec3 Right() const { return Rotation() * Vec3{1, 0, 0}; }
    Vec3 Up() const { return Rotation() * Vec3{0, 1, 0}; }
    Vec3 Forward() const { return Rotation() * Vec3{0, 0, 1}; }
    void SetRight(Vec3 axis);
    void SetUp(Vec3 axis);
    void SetForward(Vec3 axis);

    /// Turns z to the point. Its own position changes nothing; a direction along `up` keeps the right axis.
    void LookAt(Vec3 point, Vec3 up = {0, 1, 0});
    void Rotate(Vec3 degrees);
    void RotateAround(Vec3 point, Vec3 axis, float degrees);
    void Translate(Vec3 offset);  // along its own axes

    /// Set at creation and by every write to this or an ancestor's placement. Whoever uses it clears it.
    bool Changed() const { return changed_; }
    void SetChanged(bool changed);

    static void Describe(TypeInfo<Transform>& type);

private:
    friend class Node;

    void Touch();
    void CopyPlacement(const Transform& other);
    void Refresh() const;

    runtime::Transform* parent_ = nullptr;  // of the parent node
    mutable Mat4 world_ = kIdentity;
    Vec3 position_;
    Quat rotation_ = kNoRotation;
    Vec3 scale_{1, 1, 1};
    mutable Vec3 euler_;
    mutable bool eulerKnown_ = true;
    // Stale means that everything below is stale and changed, too: a write may stop where it finds that.
    mutable bool stale_ = true;
    mutable bool changed_ = true;
};

}  // namespace runtime
