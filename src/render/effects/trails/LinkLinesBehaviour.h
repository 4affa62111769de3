#pragma once

#include <vector>

#include "render/effects/trails/EffectMaterilBehaviour.h"

namespace LightQz {

/// What `LightingBoltBehaviour` and `LinkTargetBehaviour` share: up to ten lines between two points. The mesh is built
/// once, and the shape goes to the shader as arrays that are randomised every `randomInterval` seconds.
class LinkLinesBehaviour : public EffectMaterilBehaviour {
public:
    static constexpr int32_t S_MAX_LINK_NUM = 10;

    void CloneTo(RuvoBehaviour* other) const override;
    void Update() override;
    static void Describe(runtime::TypeInfo<LinkLinesBehaviour>& type);

    // The owner writes these world positions every frame. Disabling the effect clears them.
    runtime::Vec3 srcPos, destPos;

    // The lists have one entry for each line. The vectors are ranges, and missing entries are 0.
    std::vector<int32_t> segementNum;
    std::vector<float> uvSpeed;
    std::vector<runtime::Vec2> randomCenterPos, randomWidth, randomRotate;
    float randomInterval = 0.03f;

protected:
    /// Draws new values for the lines and sends them to the material.
    virtual void GetRandomValue() = 0;
};

}  // namespace LightQz
