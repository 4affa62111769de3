#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UIPanel;
class UIRect;

/// Makes its node a handle that moves `target`, with momentum and optionally within a panel, such as the title bar of a
/// window. `UICamera` sends it the pointer events.
class UIDragObject : public StreamDataBehaviour {
public:
    /// The factor on the drag for each of the target's axes.
    runtime::Vec3 dragMovement() const { return scale; }
    void SetdragMovement(runtime::Vec3 value) { scale = value; }

    /// Within a panel, the target is placed on whole units.
    void Move(runtime::Vec3 worldDelta);
    /// Drops the momentum and rounds the target's position.
    void CancelMovement();
    void CancelSpring();
    /// Takes the nearest panel above the target. Without one, it turns `restrictWithinPanel` off.
    void FindPanel();
    /// Measures the content in the space of the panel.
    void UpdateBounds();

    // The messages of the event camera.
    void OnPress(bool pressed);
    void OnDrag();
    void OnScroll(float delta);

    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIDragObject>& type);

    runtime::Ref<runtime::Transform> target;
    runtime::Ref<UIPanel> panelRegion;
    /// The movement for each unit of the wheel.
    runtime::Vec3 scrollMomentum;
    bool restrictWithinPanel = false;
    /// The rectangle that must stay in the panel. By default it is the target's widget.
    runtime::Ref<UIRect> contentRect;
    UIEnum::eDragEffect dragEffect = UIEnum::eDragEffect::eMomentumAndSpring;
    float momentumAmount = 35;
    /// The older form of `scrollMomentum` in UI data. It is converted when the component is enabled.
    float scrollWheelFactor = 0;

protected:
    void OnEnable() override;
    void OnDisable() override { mStarted = mPressed = false; }

private:
    void BeginPress();
    void Coast(float deltaTime);
    bool IsRestricted() const { return restrictWithinPanel && panelRegion; }
    /// Brings the target back into the panel. If that was necessary, it cancels the movement and returns true.
    bool Constrain(bool immediate);

    runtime::Vec3 scale{1, 1, 0};
    runtime::Plane mPlane;
    /// The world position of the target before rounding.
    runtime::Vec3 mTargetPos;
    /// The pointer's last point on the plane.
    runtime::Vec3 mLastPos;
    runtime::Vec3 mMomentum, mScroll;
    runtime::Bounds mBounds;
    int32_t mTouchID = 0;
    /// The current press has had its first drag step.
    bool mStarted = false;
    bool mPressed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragObject>();
