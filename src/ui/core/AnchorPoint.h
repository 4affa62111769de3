#pragma once

#include <array>
#include <optional>

#include "runtime/math/Vectors.h"
#include "ui/core/IUIScriptDataStruct.h"

namespace runtime {
class Camera;
class Transform;
}  // namespace runtime

namespace LightQz {

class UIRect;

/// Four corners (bottom left, top left, top right, bottom right) or four side midpoints (left, top, right, bottom).
using Quad = std::array<runtime::Vec3, 4>;

/// Ties one side of a UIRect to a position on a target, plus an offset in pixels.
class AnchorPoint : public IUIScriptDataStruct {
public:
    explicit AnchorPoint(float relativePosition = 0) : relative(relativePosition) {}

    void Set(float fRelative, float fAbsolute);
    void SetRelative(runtime::Transform* newTarget, float fRelative, float fAbsolute);
    void SetTarget(runtime::Transform* newTarget);
    void SetToNearestAbs(float abs0, float abs1, float abs2);
    void SetToNearestRelAbs(float rel0, float rel1, float rel2, float abs0, float abs1, float abs2);
    /// Recomputes the offset so that the side lies at a position in the parent's space.
    void SetHorizontal(runtime::Transform* parent, float localX);
    void SetVertical(runtime::Transform* parent, float localY);
    /// Moves the side by the nearest whole number of pixels, if it has a target.
    void Shift(double pixels);
    /// Returns the sides of the target's rectangle or camera; none if it has neither.
    std::optional<Quad> GetSides(runtime::Transform* relativeTo) const;
    /// Refreshes _HasTarget and _HasRect, and returns the former.
    bool CheckTarget();

    bool UnSerializable(RuvoStream& stream) override;
    bool BuildRef(const InstedObjects& instedObjects) override;
    static void Describe(runtime::TypeInfo<AnchorPoint>& type);

    /// The id of the target in UI data, or -1.
    int32_t TargetIdQz = 0;
    runtime::Ref<runtime::Transform> target;
    /// The position on the target: 0 is its left or bottom edge, 1 its right or top edge.
    float relative;
    int32_t absolute = 0;
    // The owning rectangle caches these.
    runtime::Ref<UIRect> rect;
    runtime::Ref<runtime::Camera> targetCam;
    bool _HasTarget = false;
    bool _HasRect = false;
    /// False for the placeholders of a rectangle whose anchors were neither created nor loaded.
    bool created = true;
};

}  // namespace LightQz
