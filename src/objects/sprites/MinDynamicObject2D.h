#pragma once

#include <vector>

#include "objects/sprites/PlanarObject.h"

namespace LightQz {

/// A light object of 2D games that plays clips and has neither a leader nor followers. Its node always turns, in the
/// opposite sense to that of an `AnimationObject2D`. It may use an animation-event tree.
class MinDynamicObject2D final : public PlanarObject {
public:
    using PlanarObject::PlanarObject;

    // These give it the same hooks as an `AnimationObject2D`.
    bool NeedRotation() const { return true; }
    void SetNeedRotation(bool /*need*/) {}
    bool IsPlaying() const { return true; }
    void SetSortingOrders(const std::vector<int32_t>* /*orders*/) {}

private:
    void __InnerSetRot() override { TurnNode(-GetRotate()); }
    void __PlayAnim(int32_t nameid, float /*fFade*/, double /*offset*/) override { PlayClip(nameid); }
};

}  // namespace LightQz
