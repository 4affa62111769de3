/*
 * Registers the camera settings and the thumbnail under their field names, and tags the node when
 * the component starts. The settings are only held as data: nothing here applies them to a camera.
 */
#include "ui/core/binding/UISnapshotPoint.h"

#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<UISnapshotPoint> describedUISnapshotPoint;

void UISnapshotPoint::Start() {
    GetNode().SetTag("EditorOnly");
}

void UISnapshotPoint::Describe(runtime::TypeInfo<UISnapshotPoint>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UISnapshotPoint")
        .Base<StreamDataBehaviour>()
        .Field("isOrthographic", &UISnapshotPoint::isOrthographic)
        .Field("nearClip", &UISnapshotPoint::nearClip)
        .Field("farClip", &UISnapshotPoint::farClip)
        .Field("fieldOfView", &UISnapshotPoint::fieldOfView)
        .Field("orthoSize", &UISnapshotPoint::orthoSize)
        .Field("thumbnail", &UISnapshotPoint::thumbnail);
}

}  // namespace LightQz
