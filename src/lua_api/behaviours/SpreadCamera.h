#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {
class BloomAndLensFlares;
}

namespace luaBridge {

/// Passes its two values to the `BloomAndLensFlares` of the main camera in every frame, so that the animation of an
/// effect can spread the flares.
class SpreadCamera final : public runtime::Behaviour {
public:
    float V_R = 1;
    float V_Delta = 1;

    void Update() override;
    static void Describe(runtime::TypeInfo<SpreadCamera>& type);

private:
    runtime::Ref<LightQz::BloomAndLensFlares> m_spread;
};

}  // namespace luaBridge
