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
        if (checkedAt_ != writes_) {
            Refresh();
        }
        return world_;
    }
    Mat4 WorldToLocal() const { return Inverse(World()); }
    Vec3 ToWorld(Vec3 point) const { return World().AffinePoint(point); }
    Vec3 ToLocal(Vec3 point) const { return DirectionToLocal(point - Position()); }
    /// Turned and scaled, not moved.
    Vec3 DirectionToWorld(Vec3 direction) const { return World().Direction(direction); }
    Vec3 DirectionToLocal(Vec3 direction) const;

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
    bool Changed() const {
        World();
        return changed_;
    }
    void SetChanged(bool changed) {
        World();
        changed_ = changed;
    }

    static void Describe(TypeInfo<Transform>& type);

private:
    friend class Node;

    void SetParent(runtime::Transform* parent);
    void CopyPlacement(const Transform& other);
    void Touch() {
        madeAt_ = 0;
        ++writes_;
    }
    void Refresh() const;

    // A write marks its own transform only, so moving a large tree costs nothing until somebody looks. The first look
    // after any write, anywhere, asks whether the parent's world matrix is younger than this one. What that look needs
    // lies together, and nothing is padded: reading thousands of these is a matter of memory.
    inline static uint64_t writes_ = 1;
    mutable bool turned_ = false;  // rotation or scale are newer than the axes
    mutable bool changed_ = true;
    mutable bool eulerKnown_ = true;
    runtime::Transform* parent_ = nullptr;  // of the parent node
    mutable uint64_t checkedAt_ = 0;        // the count of writes at the last look
    mutable uint64_t madeAt_ = 0;           // the one when world_ was made; 0 when it must be made again
    mutable Mat4 world_ = kIdentity;
    mutable Vec3 axes_[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // turned and scaled
    Vec3 position_;
    Quat rotation_ = kNoRotation;
    Vec3 scale_{1, 1, 1};
    mutable Vec3 euler_;
};

extern template const Type& TypeOf<Transform>();

}  // namespace runtime
