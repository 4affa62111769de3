#pragma once

#include "runtime/math/Matrix.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// Writes to transforms that are put off until one of these transforms is next read or written. The animation of a
/// character that no camera shows then costs almost nothing, and no caller can tell the difference.
class DeferredPlacement {
public:
    /// Performs the pending writes, if there are any.
    void Settle() {
        if (pending_) {
            pending_ = false;
            Apply();
        }
    }

protected:
    ~DeferredPlacement() = default;

    virtual void Apply() = 0;
    /// Announces that `Apply` has something to write to the transforms that were claimed.
    void SetPending();
    /// Returns false if another object has claimed the transform.
    bool Claim(runtime::Transform& transform);
    /// Every claimed transform must be released before this object is destroyed.
    void Release(runtime::Transform& transform);

private:
    bool pending_ = false;
};

/// The position, rotation and scale of a node relative to its parent. Every node has exactly one, as its first
/// component.
class Transform final : public Component {
public:
    Vec3 LocalPosition() const { return Settled().position_; }
    void SetLocalPosition(Vec3 position) {
        Settled();
        position_ = position;
        Invalidate();
    }
    Quat LocalRotation() const { return Settled().rotation_; }
    void SetLocalRotation(Quat rotation) {
        Settled();
        rotation_ = rotation;
        axesDirty_ = true;
        eulerKnown_ = false;
        Invalidate();
    }
    Vec3 LocalScale() const { return Settled().scale_; }
    void SetLocalScale(Vec3 scale) {
        Settled();
        scale_ = scale;
        axesDirty_ = true;
        Invalidate();
    }
    /// Euler angles in degrees. They read back as written; after any other change of rotation, each is in [0, 360).
    Vec3 LocalEuler() const;
    void SetLocalEuler(Vec3 degrees);

    Vec3 Position() const;
    void SetPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(Quat rotation);
    Vec3 Euler() const;
    void SetEuler(Vec3 degrees);
    /// The product of this scale and those of all ancestors, per axis.
    Vec3 Scale() const;

    /// The local-to-world matrix. It is recomputed on the first read after a change.
    const Mat4& World() const {
        if (checkedAt_ != writes_) {
            Refresh();
        }
        return world_;
    }
    Mat4 WorldToLocal() const { return Inverse(World()); }
    Vec3 ToWorld(Vec3 point) const { return World().AffinePoint(point); }
    Vec3 ToLocal(Vec3 point) const { return DirectionToLocal(point - Position()); }
    /// Applies rotation and scale, but no translation.
    Vec3 DirectionToWorld(Vec3 direction) const { return World().Direction(direction); }
    Vec3 DirectionToLocal(Vec3 direction) const;

    // The node's unit axes in world space. Setting one applies the shortest rotation that gives that axis.
    Vec3 Right() const { return Rotation() * Vec3{1, 0, 0}; }
    Vec3 Up() const { return Rotation() * Vec3{0, 1, 0}; }
    Vec3 Forward() const { return Rotation() * Vec3{0, 0, 1}; }
    void SetRight(Vec3 axis);
    void SetUp(Vec3 axis);
    void SetForward(Vec3 axis);

    /// Points the z axis at `point`. Does nothing if that is the node's own position. If the direction is parallel to
    /// `up`, the right axis is kept.
    void LookAt(Vec3 point, Vec3 up = {0, 1, 0});
    void Rotate(Vec3 degrees);
    void RotateAround(Vec3 point, Vec3 axis, float degrees);
    void Translate(Vec3 offset);  // along its own axes

    /// Set at creation and by every write to this transform or an ancestor. The code that uses the flag must clear it.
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
    friend class DeferredPlacement;
    friend class Node;

    const Transform& Settled() const {
        if (deferred_ != nullptr) {
            deferred_->Settle();
        }
        return *this;
    }
    void SetParent(runtime::Transform* parent);
    void CopyPlacement(const Transform& other);
    void Invalidate() {
        computedAt_ = 0;
        ++writes_;
    }
    void Refresh() const;

    // A write marks only its own transform, so moving a large tree costs nothing until it is read. The first read after
    // any write, to any transform, checks whether the parent's world matrix is newer than this one. The members for
    // that check are adjacent and unpadded, because reading thousands of transforms is limited by memory bandwidth.
    inline static uint64_t writes_ = 1;
    mutable bool axesDirty_ = false;  // rotation or scale changed since axes_ was computed
    mutable bool changed_ = true;
    mutable bool eulerKnown_ = true;
    runtime::Transform* parent_ = nullptr;  // of the parent node
    DeferredPlacement* deferred_ = nullptr;
    mutable uint64_t checkedAt_ = 0;   // value of writes_ at the last read
    mutable uint64_t computedAt_ = 0;  // value of writes_ when world_ was computed; 0 if it is stale
    mutable Mat4 world_ = kIdentity;
    mutable Vec3 axes_[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // rotated and scaled
    Vec3 position_;
    Quat rotation_ = kNoRotation;
    Vec3 scale_{1, 1, 1};
    mutable Vec3 euler_;
};

extern template const Type& TypeOf<Transform>();

}  // namespace runtime
