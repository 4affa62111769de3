#include "ui/controls/drag/UIDragCamera.h"

#include "ui/controls/drag/UIDraggableCamera.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragCamera>();

namespace LightQz {

static const runtime::Described<UIDragCamera> describedUIDragCamera;

void UIDragCamera::Describe(runtime::TypeInfo<UIDragCamera>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragCamera")
        .Base<StreamDataBehaviour>()
        .Field("draggableCamera", &UIDragCamera::draggableCamera)
        .Message("OnPress", &UIDragCamera::OnPress)
        .Message("OnDrag", &UIDragCamera::OnDrag)
        .Message("OnScroll", &UIDragCamera::OnScroll);
}

void UIDragCamera::Wake() {
    if (!draggableCamera) {
        draggableCamera = GetNode().GetAbove<UIDraggableCamera>(true);
    }
}

bool UIDragCamera::CanForward() const {
    return WgtTools::IsActive(this) && draggableCamera;
}

void UIDragCamera::OnDisable() {
    if (std::exchange(mPressed, false) && draggableCamera) {
        draggableCamera->Press(false);  // An inactive node does not receive the release.
    }
}

void UIDragCamera::OnPress(bool isPressed) {
    if (CanForward()) {
        mPressed = isPressed;
        draggableCamera->Press(isPressed);
    }
}

void UIDragCamera::OnDrag(runtime::Vec2 delta) {
    if (CanForward()) {
        draggableCamera->Drag(delta);
    }
}

void UIDragCamera::OnScroll(float delta) {
    if (CanForward()) {
        draggableCamera->Scroll(delta);
    }
}

}  // namespace LightQz
