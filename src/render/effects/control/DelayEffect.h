#pragma once

#include "render/effects/control/BaseEffect.h"

namespace LightQz {

/// Keeps its node active only during one interval of the effect. Its `EffectControl` drives it.
class DelayEffect final : public BaseEffect {
public:
    void F_Update(float fTime) override;

    static void Describe(runtime::TypeInfo<DelayEffect>& type);

    // The start and the length of the interval, in seconds at speed 1.
    float v_ShowTime = 0;
    float v_ShowTimeLen = 5;
};

}  // namespace LightQz
