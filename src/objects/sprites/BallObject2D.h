#pragma once

#include "objects/sprites/AnimationObject2D.h"

namespace LightQz {

/// A body of the ball game that plays clips. The node of its body bone always shows the heading, while the model stays
/// upright unless it needs rotation.
class BallObject2D : public AnimationObject2D {
public:
    using AnimationObject2D::AnimationObject2D;

    /// An object that does not need rotation also turns its followers.
    void SetDirection(runtime::Vec3 destination) override;

protected:
    void OnInited() override;
    void __InnerSetRot() override;
    void __InnerSetEuler() override;
    void __PlayAnim(int32_t nameid, float /*fFade*/, double /*offset*/) override { PlayClip(nameid); }
};

}  // namespace LightQz
