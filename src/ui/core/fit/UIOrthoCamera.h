#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Sizes the camera of its node so that one local unit is one pixel. It is the alternative to a `UIRoot`, which
/// disables one that it finds below itself.
class UIOrthoCamera : public StreamDataBehaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIOrthoCamera>& type);

private:
    runtime::Ref<runtime::Camera> mCam;
};

}  // namespace LightQz
