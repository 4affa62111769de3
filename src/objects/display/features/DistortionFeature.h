#pragma once

#include "objects/display/features/Feature.h"

namespace LightQz {

/// Marks a body that is an effect as casting distortion.
class DistortionFeature final : public Feature {
public:
    using Feature::Feature;

    bool CastDistortion() const { return m_bIsDistortion; }
    void SetCastDistortion(bool distortion);

private:
    bool m_bIsDistortion = false;
};

}  // namespace LightQz
