#pragma once

#include <cstdint>

#include "objects/display/features/Feature.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Colours the body of a display, and the meshes on its bone nodes.
class ColorfulFeature final : public Feature {
public:
    using Feature::Feature;

    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// The colour is 0xRRGGBB.
    void SetColor(uint32_t color);
    void SetVecColor(float r, float g, float b);
    runtime::Vec4 GetColorScale() const;
    /// Returns false until the body is ready. The body receives the scale in any case.
    bool SetVecColorScale(runtime::Vec4 scale);
    void UseDefaultColorScale();

private:
    void SetBoneColors(runtime::Vec3 color);

    runtime::Vec3 m_scale{1, 1, 1};  // for the meshes on the bone nodes
};

}  // namespace LightQz
