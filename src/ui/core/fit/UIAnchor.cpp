/*
 * Turns a side and two offsets into a point of the rectangle from `ContainerRect`, and moves the
 * node there. `Fit` hands the point to `PlaceInContainer` if there is a container, and otherwise
 * to `PlaceOnScreen`, which goes through the camera. Both keep the node's depth and compare before
 * they write.
 */
#include "ui/core/fit/UIAnchor.h"

#include <cmath>

#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

namespace LightQz {

using namespace runtime;

static const Described<UIAnchor> describedUIAnchor;

namespace {

/// The position of a side in a rectangle, from 0 to 1.
Vec2 FractionOfSide(UIEnum::eSide side) {
    using enum UIEnum::eSide;
    const bool left = side == eBottomLeft || side == eLeft || side == eTopLeft;
    const bool right = side == eBottomRight || side == eRight || side == eTopRight;
    const bool bottom = side == eBottomLeft || side == eBottom || side == eBottomRight;
    const bool top = side == eTopLeft || side == eTop || side == eTopRight;
    // A side that is neither left nor right is centred horizontally, and likewise vertically:
    // `eTop` gives (0.5, 1) and `eCenter` gives (0.5, 0.5).
    return {left ? 0 : right ? 1 : 0.5f, bottom ? 0 : top ? 1 : 0.5f};
}

Vec3 OnWholePixels(Vec3 point) {
    return {std::nearbyint(point.x), std::nearbyint(point.y), point.z};
}

}  // namespace

void UIAnchor::OnEnable() {
    mAnim = GetNode().Get<ClipPlayer>();
    // The callback can arrive before `Start` has run; `ScreenSizeChanged` ignores it then.
    UICamera::RegistOnScreenResize(Bind<&UIAnchor::ScreenSizeChanged>(this));
}

void UIAnchor::OnDisable() {
    UICamera::RemoveOnScreenResize(Bind<&UIAnchor::ScreenSizeChanged>(this));
}

bool UIAnchor::Fit() {
    // Returning false keeps a component with `runOnlyOnce` enabled, so it is placed once the
    // animation has stopped.
    if (mAnim && mAnim->Enabled() && mAnim->Playing()) {
        return false;
    }
    const std::optional<Rect> rect = ContainerRect(container ? container->Parent() : nullptr);
    if (!rect) {
        return false;
    }
    // For a rectangle at (100, 0) of 400x200, `eTopRight`, a relative offset of (-0.1, 0) and a
    // pixel offset of (0, -10), the fraction is (0.9, 1), the offset (360, 190) and the point
    // (460, 190).
    const Vec2 offset = Scale(FractionOfSide(side) + relativeOffset, {rect->width, rect->height}) + pixelOffset;
    const Vec3 point{rect->x + offset.x, rect->y + offset.y, 0};
    if (container) {
        PlaceInContainer(point);
    } else {
        PlaceOnScreen(point);
    }
    return true;
}

// A position is only written if it differs, because every write makes the widgets below transform their vertices again.

void UIAnchor::PlaceOnScreen(Vec3 point) {
    runtime::Transform& transform = Transform();
    // The camera is set here, since `ContainerRect` returns nothing when both container and camera
    // are missing. The node's present screen depth is needed for the way back to world space.
    point.z = uiCamera->WorldToScreen(UISpace::PositionOf(transform)).z;
    const Vec3 world = uiCamera->ScreenToWorld(uiCamera->orthographic ? OnWholePixels(point) : point);
    // The world point is rounded once more in the parent's space, because whole screen pixels need
    // not be whole local units there.
    if (const Node* parent = GetNode().Parent(); parent != nullptr && uiCamera->orthographic) {
        if (const Vec3 local = OnWholePixels(UISpace::ToLocal(parent->Transform(), world));
            local != transform.LocalPosition()) {
            transform.SetLocalPosition(local);
        }
    } else if (world != UISpace::PositionOf(transform)) {
        UISpace::MoveTo(transform, world);
    }
}

void UIAnchor::PlaceInContainer(Vec3 point) {
    // The point must be converted from the space of its rectangle. A panel's clip region is in the
    // panel's own space, while the bounds of other containers were requested relative to their
    // parent.
    const Node* space = container->Get<UIPanel>() != nullptr ? container.Get() : container->Parent();
    Vec3 world = UISpace::Convert(OnWholePixels(point), space != nullptr ? &space->Transform() : nullptr, nullptr);
    const Vec3 current = UISpace::PositionOf(Transform());
    // Done before the comparison, so that a difference in depth alone does not count as a move.
    world.z = current.z;
    if (world != current) {
        UISpace::MoveTo(Transform(), world);
    }
}

void UIAnchor::Describe(TypeInfo<UIAnchor>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIAnchor")
        .Base<ContainerFitter>()
        .Field("side", &UIAnchor::side)
        .Field("relativeOffset", &UIAnchor::relativeOffset)
        .Field("pixelOffset", &UIAnchor::pixelOffset);
}

}  // namespace LightQz
