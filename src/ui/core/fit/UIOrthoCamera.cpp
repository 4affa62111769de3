/*
 * Makes the node's camera orthographic at the start and then recomputes its size in every update,
 * so that it follows changes of the screen height, the viewport and the node's scale.
 */
#include "ui/core/fit/UIOrthoCamera.h"

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using namespace runtime;

static const Described<UIOrthoCamera> describedUIOrthoCamera;

void UIOrthoCamera::Start() {
    mCam = GetNode().Get<Camera>();
    mCam->orthographic = true;
}

void UIOrthoCamera::Update() {
    const float pixels = mCam->Viewport().height * static_cast<float>(Screen::Height());
    // The orthographic size is half the visible height: a full viewport on a 720 pixel high screen
    // gives 360 at scale 1.
    mCam->orthographicSize = pixels * 0.5f * Transform().Scale().y;
}

void UIOrthoCamera::Describe(TypeInfo<UIOrthoCamera>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIOrthoCamera").Base<StreamDataBehaviour>();
}

}  // namespace LightQz
