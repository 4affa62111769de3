#pragma once

#include <vector>

#include "objects/display/features/Feature.h"
#include "objects/engine/BoneName.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Replaces some bone slots of the body by virtual points: free nodes that follow the display's position, and
/// optionally its rotation, but not its animation.
class VPFeature final : public Feature {
public:
    struct Point {
        eBoneName slot;
        runtime::Ref<runtime::Node> node;
        runtime::Ref<runtime::Node> replaced;  // what the slot held before
        runtime::Vec3 offset;                  // multiplied by the body's scale
        bool followPosition;                   // The offset turns with the display.
        bool followRotation;
    };

    using Feature::Feature;

    void OnDisplayBaseInited() override { Reset(); }
    /// The points of a hidden display stay where they are.
    void SetShow(bool bShow) override { _bShow = bShow; }
    /// Moves the points. The display calls it after the body has moved.
    void LateUpdate(double fTime, float fDTime);
    void Destroy() override;

    /// Builds the points from the display's row of the virtual-point table.
    bool Reset();
    /// Destroys the points and gives the slots their own nodes back.
    void Release();
    const std::vector<Point>& Points() const { return m_points; }

private:
    std::vector<Point> m_points;
    bool _bShow = false;
};

}  // namespace LightQz
