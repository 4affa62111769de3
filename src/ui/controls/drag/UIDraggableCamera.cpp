/*
 * Moves a camera against the pointer, so that the content seems to follow it, and lets the camera
 * coast after the release. Dragging moves it at once and builds momentum, while the wheel only
 * stores an amount that the frame update turns into momentum. The limits come from a stored
 * measurement of the content, which is taken at the press and again after each coasting step; the
 * correction relies on it being current.
 */
#include "ui/controls/drag/UIDraggableCamera.h"

#include "kernel/core/LDebug.h"
#include "runtime/graphics/Camera.h"
#include "ui/controls/drag/DragMomentum.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDraggableCamera>();

namespace LightQz {

static const runtime::Described<UIDraggableCamera> describedUIDraggableCamera;

void UIDraggableCamera::Describe(runtime::TypeInfo<UIDraggableCamera>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDraggableCamera")
        .Base<StreamDataBehaviour>()
        .Field("rootForBounds", &UIDraggableCamera::rootForBounds)
        .Field("scale", &UIDraggableCamera::scale)
        .Field("scrollWheelFactor", &UIDraggableCamera::scrollWheelFactor)
        .Field("dragEffect", &UIDraggableCamera::dragEffect)
        .Field("smoothDragStart", &UIDraggableCamera::smoothDragStart)
        .Field("momentumAmount", &UIDraggableCamera::momentumAmount);
}

void UIDraggableCamera::Start() {
    mCam = GetNode().Get<runtime::Camera>();
    mRoot = GetNode().GetAbove<UIRoot>(true);
    if (!rootForBounds) {
        LDebug::Error(WgtTools::GetHierarchy(&GetNode()) +
                      " needs the Root For Bounds parameter to be set UIDraggableCamera");
        SetEnabled(false);
    }
}

void UIDraggableCamera::Press(bool isPressed) {
    if (isPressed) {
        mDragStarted = false;
    }
    if (!rootForBounds) {
        return;
    }
    mPressed = isPressed;
    if (isPressed) {
        // The content is measured once here for the whole drag. Momentum, scroll and spring are
        // dropped so that the camera stops under the pointer.
        mBounds = WgtMath::CalculateAbsoluteWidgetBounds(rootForBounds.Get());
        mMomentum = {};
        mScroll = 0;
        DragMomentum::CancelSpring(GetNode());
    } else if (dragEffect == UIEnum::eDragEffect::eMomentumAndSpring) {
        // Only the spring effect can leave the view outside the bounds at this point, since the
        // others are corrected during the drag.
        ConstrainToBounds(false);
    }
}

void UIDraggableCamera::Drag(runtime::Vec2 delta) {
    if (smoothDragStart && !mDragStarted) {
        mDragStarted = true;
        return;
    }
    if (UICamera::currentTouch != nullptr) {
        UICamera::currentTouch->clickNotification = UIEnum::eClickNotification::eBasedOnDelta;
    }
    if (mRoot) {
        delta *= mRoot->pixelSizeAdjustment();
    }
    // The minus sign makes the camera go the opposite way: a delta of (10, 0), an adjustment of
    // 1.5 and a scale of (1, 1) give (-15, 0).
    const runtime::Vec2 offset = Scale(delta, -scale);
    MoveBy(offset);
    mMomentum = DragMomentum::AfterDrag(mMomentum, offset, momentumAmount);
    if (dragEffect != UIEnum::eDragEffect::eMomentumAndSpring && ConstrainToBounds(true)) {
        // At the edge the speed is dropped, or the camera would push against it after the release.
        mMomentum = {};
        mScroll = 0;
    }
}

void UIDraggableCamera::Scroll(float delta) {
    if (WgtTools::IsActive(this)) {
        // Turning the wheel back takes effect at once. With a stored 0.5, a factor of 0.1 and a
        // delta of -1, the result is -0.1 and not 0.4.
        if ((mScroll < 0) != (delta < 0)) {
            mScroll = 0;
        }
        mScroll += scrollWheelFactor * delta;
    }
}

void UIDraggableCamera::Update() {
    const float deltaTime = RealTime::deltaTime();
    if (mPressed) {
        DragMomentum::CancelSpring(GetNode());
    } else {
        mMomentum += scale * (mScroll * 20);
        mScroll = WgtMath::SpringLerpFloat(mScroll, 0, DragMomentum::kScrollDamping, deltaTime);
    }
    // This is decided before the damping, which changes `mMomentum`. The damping runs while
    // pressed as well, so a pause before the release takes speed away.
    const bool coasting = !mPressed && Length(mMomentum) > 0.01f;
    const runtime::Vec2 distance = WgtMath::SpringDampenVec2(mMomentum, DragMomentum::kDamping, deltaTime);
    if (!coasting) {
        mScroll = 0;
        return;
    }
    MoveBy(distance);
    mBounds = WgtMath::CalculateAbsoluteWidgetBounds(rootForBounds.Get());
    if (!ConstrainToBounds(dragEffect == UIEnum::eDragEffect::eNone)) {
        // The view is within the bounds, so an earlier spring has no more work and would only
        // fight the coasting.
        DragMomentum::CancelSpring(GetNode());
    }
}

bool UIDraggableCamera::ConstrainToBounds(bool immediate) {
    if (!rootForBounds || !mCam) {
        return false;
    }
    const auto flat = [](runtime::Vec3 point) { return runtime::Vec2{point.x, point.y}; };
    // Two opposite corners of the viewport give the visible rectangle in world units. Only x and y
    // are compared.
    const runtime::Vec2 offset =
        WgtMath::ConstrainRect(flat(mBounds.Min()), flat(mBounds.Max()), flat(mCam->ViewportToWorld({0, 0, 0})),
                               flat(mCam->ViewportToWorld({1, 1, 0})));
    if (offset == runtime::Vec2{}) {
        return false;
    }
    // The offset would move the content into the view, so the camera moves the other way.
    const runtime::Vec3 position = Transform().Position() - runtime::Vec3{offset.x, offset.y, 0};
    if (immediate) {
        Transform().SetPosition(position);
    } else {
        SpringPosition* spring = SpringPosition::Begin(GetNode(), position, 13);
        // The goal was computed from the world position, so the spring must work in world space
        // too.
        spring->ignoreTimeScale = spring->worldSpace = true;
    }
    return true;
}

void UIDraggableCamera::MoveBy(runtime::Vec2 offset) {
    Transform().SetLocalPosition(Transform().LocalPosition() + runtime::Vec3{offset.x, offset.y, 0});
}

}  // namespace LightQz
