/*
 * Turns pointer drags and wheel steps into movement of a target, by following the pointer's ray
 * across a plane that is fixed at the press. A press prepares the plane, the panel and the bounds;
 * drag steps then move the target at once and feed the momentum, which the frame update spends
 * after the release. The unrounded position is kept apart from the target's rounded one, so the
 * two have to be brought into line again whenever something else has moved the target.
 */
#include "ui/controls/drag/UIDragObject.h"

#include "runtime/graphics/Camera.h"
#include "ui/controls/drag/DragMomentum.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragObject>();

namespace LightQz {

static const runtime::Described<UIDragObject> describedUIDragObject;

void UIDragObject::Describe(runtime::TypeInfo<UIDragObject>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragObject")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIDragObject::target)
        .Field("panelRegion", &UIDragObject::panelRegion)
        .Field("scrollMomentum", &UIDragObject::scrollMomentum)
        .Field("restrictWithinPanel", &UIDragObject::restrictWithinPanel)
        .Field("contentRect", &UIDragObject::contentRect)
        .Field("dragEffect", &UIDragObject::dragEffect)
        .Field("momentumAmount", &UIDragObject::momentumAmount)
        .Field("scale", &UIDragObject::scale)
        .Field("scrollWheelFactor", &UIDragObject::scrollWheelFactor)
        .Message("OnPress", &UIDragObject::OnPress)
        .Message("OnDrag", &UIDragObject::OnDrag)
        .Message("OnScroll", &UIDragObject::OnScroll)
        .Message("CancelMovement", &UIDragObject::CancelMovement)
        .Message("CancelSpring", &UIDragObject::CancelSpring)
        .Message("FindPanel", &UIDragObject::FindPanel)
        .Message("UpdateBounds", &UIDragObject::UpdateBounds);
}

void UIDragObject::OnEnable() {
    // The old factor is cleared as it is converted, so enabling the component again does not
    // overwrite `scrollMomentum`. A scale of (1, 1, 0) and a factor of 2 give (2, 2, 0).
    if (scrollWheelFactor != 0) {
        scrollMomentum = scale * std::exchange(scrollWheelFactor, 0.0f);
    }
    if (target) {
        if (!contentRect) {
            contentRect = target->GetNode().Get<UIWidget>();
        }
        mTargetPos = UISpace::PositionOf(*target);
    }
}

void UIDragObject::OnPress(bool pressed) {
    const int32_t touchID = UICamera::currentTouchID;
    const float timeScale = runtime::Time::Scale();
    // A time scale of exactly 0 passes, so dragging still works while time is stopped.
    if (touchID == UICamera::kRightButton || touchID == UICamera::kMiddleButton ||
        (timeScale > 0 && timeScale < 0.01f) || !WgtTools::IsActive(this) || !target) {
        return;
    }
    // Only the touch that began the press can end it. A second touch that presses meanwhile is
    // ignored, because `mPressed` is already set.
    if (pressed && !mPressed) {
        BeginPress();
    } else if (!pressed && mPressed && mTouchID == touchID) {
        mPressed = false;
        if (IsRestricted() && dragEffect == UIEnum::eDragEffect::eMomentumAndSpring) {
            Constrain(false);
        }
    }
}

void UIDragObject::BeginPress() {
    mTouchID = UICamera::currentTouchID;
    mPressed = true;
    mStarted = false;
    CancelMovement();
    if (restrictWithinPanel && !panelRegion) {
        FindPanel();
    }
    // The flag is tested again because `FindPanel` clears it when there is no panel, and
    // `UpdateBounds` needs one.
    if (restrictWithinPanel) {
        UpdateBounds();
    }
    CancelSpring();
    const runtime::Transform& facing = panelRegion ? panelRegion->Transform() : UICamera::currentCamera->Transform();
    // The plane passes through the pressed point, so the target is dragged at the depth at which
    // it was touched.
    mPlane = runtime::Plane::Through(-facing.Forward(), UICamera::lastWorldPosition);
}

void UIDragObject::OnDrag() {
    const PointerRecord& touch = UICamera::currentTouch;
    if (!mPressed || mTouchID != UICamera::currentTouchID || touch == nullptr || !WgtTools::IsActive(this) || !target) {
        return;
    }
    touch->clickNotification = UIEnum::eClickNotification::eBasedOnDelta;
    const runtime::Ray ray = UICamera::currentCamera->ScreenRay(touch->pos);
    float distance = 0;
    if (!Hit(ray, mPlane, distance)) {
        return;
    }
    const runtime::Vec3 hit = ray.At(distance);
    // The first step only records the point. There is no earlier point to measure from, and a
    // stale one from the last press would make the target jump.
    runtime::Vec3 offset = mStarted ? hit - mLastPos : runtime::Vec3{};
    mLastPos = hit;
    mStarted = true;

    const runtime::Quat rotation = target->Rotation();
    // The factors apply to the target's own axes, so the offset is turned into its space and back.
    // With scale (1, 0, 0) and a target turned by 90 degrees about z, the offset (3, 4, 0) becomes
    // (0, 4, 0).
    offset = rotation * Scale(Inverse(rotation) * offset, scale);
    if (dragEffect != UIEnum::eDragEffect::eNone) {
        mMomentum = DragMomentum::AfterDrag(mMomentum, offset, momentumAmount);
    }
    const runtime::Vec3 before = target->LocalPosition();
    Move(offset);
    if (IsRestricted()) {
        // The bounds follow the distance really moved, rounding included, which saves measuring
        // the content on each drag step.
        mBounds.center += target->LocalPosition() - before;
        // With the spring effect the target may be pulled over the edge until the release. The
        // other effects hold it back at each step.
        if (dragEffect != UIEnum::eDragEffect::eMomentumAndSpring) {
            Constrain(true);
        }
    }
}

void UIDragObject::OnScroll(float delta) {
    if (WgtTools::IsActive(this)) {
        // The sign is turned here and again in `LateUpdate`, so a positive delta adds to the
        // momentum: with a `scrollMomentum` of 10 on y, a delta of 1 makes the scroll -0.5 and the
        // momentum gains 0.5.
        mScroll -= scrollMomentum * (delta * 0.05f);
    }
}

void UIDragObject::LateUpdate() {
    if (!target) {
        return;
    }
    const float deltaTime = RealTime::deltaTime();
    // The scroll feeds the momentum frame after frame while it fades, which spreads a wheel step
    // over time.
    mMomentum -= mScroll;
    mScroll = WgtMath::SpringLerpVec3(mScroll, {}, DragMomentum::kScrollDamping, deltaTime);
    constexpr float kMinMomentum = 0.0001f;
    if (Length(mMomentum) < kMinMomentum) {
        return;
    }
    if (!mPressed) {
        Coast(deltaTime);
    }
    // This also runs while the target is held, so keeping the pointer still before the release
    // weakens the throw.
    WgtMath::SpringDampenVec3(mMomentum, DragMomentum::kDamping, deltaTime);
    if (!mPressed && Length(mMomentum) < kMinMomentum) {
        CancelMovement();
    }
}

void UIDragObject::Coast(float deltaTime) {
    if (!panelRegion) {
        FindPanel();
    }
    Move(WgtMath::SpringDampenVec3(mMomentum, DragMomentum::kDamping, deltaTime));
    if (IsRestricted()) {
        // `Constrain` reads `mBounds`, so they are measured after the move. If no correction is
        // needed, a spring left from before is stopped, or it would pull against the coasting.
        UpdateBounds();
        if (!Constrain(dragEffect == UIEnum::eDragEffect::eNone)) {
            CancelSpring();
        }
    }
}

bool UIDragObject::Constrain(bool immediate) {
    const bool wasOutside = panelRegion->ConstrainTargetToBounds(target.Get(), mBounds, immediate);
    if (wasOutside) {
        // Without this, the leftover momentum would push the target out again. Callers must have
        // checked `IsRestricted`, since the panel is used untested.
        CancelMovement();
    }
    return wasOutside;
}

void UIDragObject::Move(runtime::Vec3 worldDelta) {
    if (!panelRegion) {
        UISpace::MoveTo(*target, UISpace::PositionOf(*target) + worldDelta);
        mTargetPos = UISpace::PositionOf(*target);  // The momentum may go on within a panel that is found later.
        return;
    }
    // Summing before rounding keeps slow drags alive. Three steps of 0.4 units add up to 1.2 and
    // put the target on 1, while rounding after each step would leave it on 0. Depth is not
    // rounded.
    mTargetPos += worldDelta;
    const runtime::Vec3 local = UISpace::Convert(mTargetPos, nullptr, WgtTools::ParentOf(*target));
    const runtime::Vec3 rounded = WgtTools::Round(local);
    target->SetLocalPosition({rounded.x, rounded.y, local.z});
    if (auto* scrollView = panelRegion->GetNode().Get<UIScrollView>()) {
        scrollView->UpdateScrollbars(true);
    }
}

void UIDragObject::CancelMovement() {
    if (target) {
        target->SetLocalPosition(WgtTools::Round(target->LocalPosition()));
        mTargetPos = UISpace::PositionOf(*target);
    }
    mMomentum = mScroll = {};
}

void UIDragObject::CancelSpring() {
    DragMomentum::CancelSpring(target->GetNode());
}

void UIDragObject::FindPanel() {
    // The search begins at the parent, so a panel on the target itself is not taken as the region
    // that confines it.
    const runtime::Node* parent = target ? target->GetNode().Parent() : nullptr;
    panelRegion = parent != nullptr ? parent->GetAbove<UIPanel>(true) : nullptr;
    if (!panelRegion) {
        restrictWithinPanel = false;
    }
}

void UIDragObject::UpdateBounds() {
    runtime::Transform& space = panelRegion->Transform();
    if (!contentRect) {
        mBounds = WgtMath::CalculateRelativeWidgetBounds(&space, target.Get(), false, true);
        return;
    }
    const Quad corners = UISpace::Convert(contentRect->GetLocalCorners(), &contentRect->Transform(), &space);
    // The box starts at the first corner so that the panel's origin is not drawn in. Corners from
    // (2, 3) to (10, 8) give the centre (6, 5.5).
    mBounds = {corners[0], {}};
    for (const runtime::Vec3 corner : corners) {
        mBounds.Include(corner);
    }
}

}  // namespace LightQz
