#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Makes the camera of its node draw into the part of the screen between two marker nodes. The camera is disabled while
/// the top left marker is inactive.
class UIViewport : public StreamDataBehaviour {
public:
    void Start() override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIViewport>& type);

    /// The camera that sees the markers. By default it is the main camera.
    runtime::Ref<runtime::Camera> sourceCamera;
    runtime::Ref<runtime::Transform> topLeft, bottomRight;
    /// The orthographic size for a viewport as high as the screen.
    float fullSize = 1;

private:
    runtime::Ref<runtime::Camera> mCam;
};

}  // namespace LightQz
