/*
 * Projects two markers through the source camera and turns their screen positions into the
 * viewport of the node's own camera. This is repeated in every late update, so the viewport
 * follows the markers and the screen size.
 */
#include "ui/core/fit/UIViewport.h"

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using namespace runtime;

static const Described<UIViewport> describedUIViewport;

void UIViewport::Start() {
    mCam = GetNode().Get<Camera>();
    if (!sourceCamera) {
        sourceCamera = Camera::Main();
    }
}

void UIViewport::LateUpdate() {
    if (!topLeft || !bottomRight) {
        return;
    }
    const bool isShown = topLeft->GetNode().ActiveInTree();
    if (isShown) {
        const Vec3 a = sourceCamera->WorldToScreen(topLeft->Position());
        const Vec3 b = sourceCamera->WorldToScreen(bottomRight->Position());
        const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
        // On a 1000x500 screen, markers at (250, 400) and (750, 100) give the viewport (0.25, 0.2,
        // 0.5, 0.6).
        mCam->SetViewport({a.x / width, b.y / height, (b.x - a.x) / width, (a.y - b.y) / height});
        // Reads the viewport that was just set, so the order matters. Scaling with its height
        // keeps the drawn content equally large on screen when the viewport grows or shrinks.
        mCam->orthographicSize = fullSize * mCam->Viewport().height;
    }
    mCam->SetEnabled(isShown);
}

void UIViewport::Describe(TypeInfo<UIViewport>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIViewport")
        .Base<StreamDataBehaviour>()
        .Field("sourceCamera", &UIViewport::sourceCamera)
        .Field("topLeft", &UIViewport::topLeft)
        .Field("bottomRight", &UIViewport::bottomRight)
        .Field("fullSize", &UIViewport::fullSize);
}

}  // namespace LightQz
