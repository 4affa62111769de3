#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

class CameraRotation;

/// Keeps its node parallel to the screen, with the z axis towards the viewer. All instances follow one
/// `CameraRotation`, by default the main camera's, and do nothing while there is none.
class FaceCamera final : public runtime::Behaviour {
public:
    /// The `CameraRotation` that all instances follow, or null.
    static CameraRotation* V_CameraRote();
    /// Follows the result of `FindCameraRot` from now on, unless that is null.
    static void SetCameraRot(runtime::Node& node);
    /// The first `CameraRotation` on the node or below it, or null.
    static CameraRotation* FindCameraRot(runtime::Node& node);

    void Update() override;
    static void Describe(runtime::TypeInfo<FaceCamera>& type);

private:
    void Wake() override;
};

}  // namespace LightQz
