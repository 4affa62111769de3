/*
 * Stores local placement and derives world placement from it on demand. A write marks its own
 * transform stale and raises the shared counter `writes_`; the next `World` call on any transform
 * notices the new count and lets `Refresh` decide whether its matrix must be rebuilt. Placement
 * writes of a `DeferredPlacement` are applied by `Settled` before local values are used. World
 * setters convert into the parent's space and end in the local setters, which do the marking.
 */
#include "runtime/scene/Transform.h"

#include "runtime/scene/Node.h"

namespace runtime {

template const Type& TypeOf<Transform>();
static const Described<Transform> describedTransform;

void DeferredPlacement::SetPending() {
    pending_ = true;
    ++Transform::writes_;  // Cached world matrices must be checked again.
}

bool DeferredPlacement::Claim(runtime::Transform& transform) {
    // The first claim wins, and claiming again with the same object succeeds.
    if (transform.deferred_ == nullptr) {
        transform.deferred_ = this;
    }
    return transform.deferred_ == this;
}

void DeferredPlacement::Release(runtime::Transform& transform) {
    if (transform.deferred_ == this) {
        transform.deferred_ = nullptr;
    }
}

void Transform::Describe(TypeInfo<Transform>& type) {
    type.Name("NativeEngine.Transform")
        .Base<Component>()
        .Property("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        .Property("localEulerAngles", &Transform::LocalEuler, &Transform::SetLocalEuler)
        .Property("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation)
        .Property("localScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .Computed("position", &Transform::Position, &Transform::SetPosition)
        .Computed("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Computed("eulerAngles", &Transform::Euler, &Transform::SetEuler);
}

void Transform::SetParent(runtime::Transform* parent) {
    parent_ = parent;
    Invalidate();
}

void Transform::CopyPlacement(const runtime::Transform& other) {
    // `Settled` has to come first: it applies the source's pending writes, so the fields copied
    // after it are current.
    position_ = other.Settled().position_;
    rotation_ = other.rotation_;
    scale_ = other.scale_;
    axesDirty_ = true;
    euler_ = other.euler_;
    eulerKnown_ = other.eulerKnown_;
    Invalidate();
}

void Transform::Refresh() const {
    // The order matters. Settling can write to transforms and raise `writes_`, and so can the
    // parent's `World`, which refreshes the ancestors recursively. The count is therefore recorded
    // only after both.
    Settled();
    const Mat4& above = parent_ != nullptr ? parent_->World() : kIdentity;
    checkedAt_ = writes_;
    // The matrix is still good if nothing was written here and the parent's is not newer. With
    // this one computed at 10 and the parent's at 8, it is kept. If the parent then moves at write
    // 11, its matrix is recomputed at 11 and this one follows. Equal counts are fine, because the
    // parent is computed first.
    if (computedAt_ != 0 && (parent_ == nullptr || parent_->computedAt_ <= computedAt_)) {
        return;
    }
    if (axesDirty_) {
        axes_[0] = rotation_ * Vec3{scale_.x, 0, 0};
        axes_[1] = rotation_ * Vec3{0, scale_.y, 0};
        axes_[2] = rotation_ * Vec3{0, 0, scale_.z};
        axesDirty_ = false;
    }
    world_ = AffineProduct(above, axes_[0], axes_[1], axes_[2], position_);
    computedAt_ = writes_;
    // Also reached when only an ancestor was written, which is how `Changed` covers ancestors.
    changed_ = true;
}

Vec3 Transform::DirectionToLocal(Vec3 direction) const {
    const Mat4& world = World();
    const Vec3 x{world.m[0], world.m[1], world.m[2]};
    const Vec3 y{world.m[4], world.m[5], world.m[6]};
    const Vec3 z{world.m[8], world.m[9], world.m[10]};
    // Solves x * a + y * b + z * c = direction by Cramer's rule, with the matrix's scaled axes as
    // columns and `volume` as the determinant. With x = (2, 0, 0), unit y and z, and direction (4,
    // 0, 0), the volume is 2 and the result is (2, 0, 0).
    const float volume = Dot(x, Cross(y, z));
    if (volume == 0) {
        return {};  // a zero scale cannot be inverted
    }
    return Vec3{Dot(direction, Cross(y, z)), Dot(direction, Cross(z, x)), Dot(direction, Cross(x, y))} / volume;
}

Vec3 Transform::LocalEuler() const {
    if (!Settled().eulerKnown_) {
        euler_ = ToEuler(rotation_);
        eulerKnown_ = true;
    }
    return euler_;
}

void Transform::SetLocalEuler(Vec3 degrees) {
    SetLocalRotation(FromEuler(degrees));
    // Must follow `SetLocalRotation`, which clears `eulerKnown_`. An angle of 370 thus reads back
    // as 370.
    euler_ = degrees;
    eulerKnown_ = true;
}

Vec3 Transform::Position() const {
    const Mat4& world = World();
    return {world.m[12], world.m[13], world.m[14]};
}

void Transform::SetPosition(Vec3 position) {
    SetLocalPosition(parent_ != nullptr ? parent_->ToLocal(position) : position);
}

Quat Transform::Rotation() const {
    Quat rotation = LocalRotation();
    // Combines the quaternions up the tree instead of reading the matrix, so scales, even zero,
    // have no influence.
    for (const runtime::Transform* above = parent_; above != nullptr; above = above->parent_) {
        rotation = above->LocalRotation() * rotation;
    }
    return rotation;
}

void Transform::SetRotation(Quat rotation) {
    // World rotation is parent * local, so the parent's inverse goes on the left. Normalizing
    // removes the rounding error of the products.
    SetLocalRotation(parent_ != nullptr ? Normalize(Inverse(parent_->Rotation()) * rotation) : rotation);
}

Vec3 Transform::Euler() const {
    // A root returns its stored angles as written; below a parent they are derived from the
    // combined quaternion.
    return parent_ != nullptr ? ToEuler(Rotation()) : LocalEuler();
}

void Transform::SetEuler(Vec3 degrees) {
    if (parent_ != nullptr) {
        SetRotation(FromEuler(degrees));
    } else {
        SetLocalEuler(degrees);
    }
}

Vec3 Transform::Scale() const {
    Vec3 scale = LocalScale();
    for (const runtime::Transform* above = parent_; above != nullptr; above = above->parent_) {
        // Rotations are ignored: 2 on the parent's x axis and 3 on the child's give 6, even if the
        // child is turned. The qualified name is needed because the member `Scale` hides the
        // function.
        scale = runtime::Scale(above->LocalScale(), scale);
    }
    return scale;
}

void Transform::SetRight(Vec3 axis) {
    SetRotation(FromTo(Right(), axis) * Rotation());
}

void Transform::SetUp(Vec3 axis) {
    SetRotation(FromTo(Up(), axis) * Rotation());
}

void Transform::SetForward(Vec3 axis) {
    // Builds the rotation from the axis with (0, 1, 0) as up, whereas `SetRight` and `SetUp` turn
    // the present rotation.
    SetRotation(LookRotation(axis, {0, 1, 0}, Right()));
}

void Transform::LookAt(Vec3 point, Vec3 up) {
    const Vec3 direction = point - Position();
    if (Length(direction) > kNoLength) {
        SetRotation(LookRotation(direction, up, Right()));
    }
}

void Transform::Rotate(Vec3 degrees) {
    // Multiplying on the right turns about the node's own axes; `RotateAround` multiplies on the
    // left to turn about a world axis.
    SetLocalRotation(LocalRotation() * FromEuler(degrees));
}

void Transform::RotateAround(Vec3 point, Vec3 axis, float degrees) {
    const Quat turn = AngleAxis(degrees, axis);
    // Turns the offset from `point`: a node at (3, 0, 0) turned by 180 degrees about the y axis
    // through (1, 0, 0) has its offset (2, 0, 0) become (-2, 0, 0) and lands at (-1, 0, 0).
    SetPosition(point + turn * (Position() - point));
    SetRotation(turn * Rotation());
}

void Transform::Translate(Vec3 offset) {
    // The offset is rotated but not scaled, so its length is in world units.
    SetPosition(Position() + Rotation() * offset);
}

}  // namespace runtime
