#pragma once

#include "objects/engine/AnimationObject.h"

namespace LightQz {

/// An animation object that moves in the x/y plane. Its heading is an angle about the view axis: 0 degrees point along
/// +y, and 90 along -x. It holds what `AnimationObject2D` and `MinDynamicObject2D` have in common.
class PlanarObject : public AnimationObject {
public:
    using AnimationObject::AnimationObject;

    /// Moves in a line to (x, y, 0). Warns and returns false during another such move.
    bool MoveTo(float x, float y, float speed) override;
    void SetDirection(runtime::Vec3 destination) override;
    void RotateByDir(runtime::Vec3 direction, float time) override;

protected:
    /// Removes the outline and the tint.
    void _SetSleep() override;
    runtime::Vec3 WithoutHeight(runtime::Vec3 point) const override { return {point.x, point.y, 0}; }
    runtime::Vec3 OnGround(runtime::Vec3 point) const override { return point; }
    /// Sets the z angle of the root node and keeps the other two.
    void TurnNode(float degrees);
    /// Plays a clip from its beginning. It fades in over the object's fade time, unless it is the running clip.
    void PlayClip(int32_t index);
};

}  // namespace LightQz
