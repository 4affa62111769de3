#pragma once

#include <cstdint>

#include "objects/display/features/Feature.h"

namespace LightQz {

/// Switches the body to the "_x_ray" twin of its shader, which also draws it where the scene hides it.
class XRayFeature final : public Feature {
public:
    using Feature::Feature;

    /// A new body has its own shaders.
    void OnDisplayBaseInited() override { m_bIsXRay = false; }

    /// The colour is 0xRRGGBB.
    void SetXRayColor(uint32_t color);
    /// The shaders are changed only if the body is ready and its shader has a twin.
    void SetXRayView(bool xray);

private:
    uint32_t m_vXRayColor = 0xFFFFFF;
    bool m_bIsXRay = false;  // The twin is in place.
};

}  // namespace LightQz
