/*
 * Resizes a widget by the pointer's whole travel since the drag began, measured on the plane in
 * which the widget lies. The start of the drag records the plane, the pointer's point and the
 * widget's position and size, and later steps compare against that record. Steps are ignored
 * unless the start found a point.
 */
#include "ui/controls/drag/UIDragResize.h"

#include "ui/core/UIWidget.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragResize>();

namespace LightQz {

static const runtime::Described<UIDragResize> describedUIDragResize;

void UIDragResize::Describe(runtime::TypeInfo<UIDragResize>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragResize")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIDragResize::target)
        .Field("pivot", &UIDragResize::pivot)
        .Field("minWidth", &UIDragResize::minWidth)
        .Field("minHeight", &UIDragResize::minHeight)
        .Field("maxWidth", &UIDragResize::maxWidth)
        .Field("maxHeight", &UIDragResize::maxHeight)
        .Field("updateAnchors", &UIDragResize::updateAnchors)
        .Message("OnDragStart", &UIDragResize::OnDragStart)
        .Message("OnDrag", &UIDragResize::OnDrag)
        .Message("OnDragEnd", &UIDragResize::OnDragEnd);
}

void UIDragResize::OnDragStart() {
    if (!target) {
        return;
    }
    const Quad corners = target->GetWorldCorners();
    // Two sides that meet at the first corner span the plane, so a tilted widget can be resized
    // too.
    mPlane = runtime::Plane::Through(Cross(Normalize(corners[1] - corners[0]), Normalize(corners[3] - corners[0])),
                                     corners[0]);
    if (FindPointer(mRayPos)) {
        mLocalPos = target->Transform().LocalPosition();
        mWidth = target->width();
        mHeight = target->height();
        mDragging = true;
    }
}

void UIDragResize::OnDrag() {
    runtime::Vec3 point;
    if (!mDragging || !target || !FindPointer(point)) {
        return;
    }
    // Each step starts from the original rectangle, so that rounding and the size limits do not accumulate.
    UIWidget& widget = *target;
    runtime::Transform& transform = widget.Transform();
    transform.SetLocalPosition(mLocalPos);
    widget.Setwidth(mWidth);
    widget.Setheight(mHeight);

    // Moving the widget for a moment converts the world travel into its parent's units: under a
    // parent scaled by 2, a travel of 10 becomes 5. The inverse rotation then splits it along the
    // widget's own sides.
    transform.SetPosition(transform.Position() + (point - mRayPos));
    const runtime::Vec3 movement = Inverse(transform.LocalRotation()) * (transform.LocalPosition() - mLocalPos);
    // The trial move has to be undone before the resize, or it would count as part of the new
    // position.
    transform.SetLocalPosition(mLocalPos);

    WgtMath::ResizeWidgetMinMax(widget, pivot, movement.x, movement.y, minWidth, minHeight, maxWidth, maxHeight);
    if (updateAnchors) {
        widget.GetNode().Broadcast("UpdateAnchors");
    }
}

bool UIDragResize::FindPointer(runtime::Vec3& point) const {
    const runtime::Ray ray = UICamera::currentRay();
    float distance = 0;
    // On a miss, `point` is left unchanged.
    if (!Hit(ray, mPlane, distance)) {
        return false;
    }
    point = ray.At(distance);
    return true;
}

}  // namespace LightQz
