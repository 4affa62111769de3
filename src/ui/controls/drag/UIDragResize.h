#pragma once

#include "runtime/math/Shapes.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UIWidget;

/// Makes its node a handle that resizes `target`. `UICamera` sends it the pointer events.
class UIDragResize : public StreamDataBehaviour {
public:
    void OnDragStart();
    void OnDrag();
    void OnDragEnd() { mDragging = false; }

    static void Describe(runtime::TypeInfo<UIDragResize>& type);

    runtime::Ref<UIWidget> target;
    /// The edge or corner that the handle moves.
    UIEnum::ePivot pivot = UIEnum::ePivot::eBottomRight;
    int32_t minWidth = 100, minHeight = 100, maxWidth = 100000, maxHeight = 100000;
    /// Updates the anchors at and below the target after each step.
    bool updateAnchors = false;

private:
    /// Finds the point of `mPlane` under the pointer, and returns whether there is one.
    bool FindPointer(runtime::Vec3& point) const;

    runtime::Plane mPlane;
    // The pointer and the target at the start of the drag.
    runtime::Vec3 mRayPos, mLocalPos;
    int32_t mWidth = 0, mHeight = 0;
    bool mDragging = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragResize>();
