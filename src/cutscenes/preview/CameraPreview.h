#pragma once

#include "cutscenes/preview/BaseItemPreview.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Shows the cut through a camera of its own, so that the game's cameras keep their state. All camera previews share
/// one camera for the true world and one for the cut-scene world.
class CameraPreview final : public BaseItemPreview {
public:
    using BaseItemPreview::BaseItemPreview;

    void InitItem() override;
    void UpDate(float currentTime) override;
    void Destroy() override;
    void SetItemActive(bool isActive, float curTime) override;

    /// Makes the camera of the cut's world the one in use.
    void CutCameraWorld();
    /// Deactivates all other cameras except the UI camera.
    void ProhibitSceneCams();
    /// Null before `InitItem`.
    runtime::Camera* CurCamera() const;

    /// Destroys the shared cameras. The tool calls it when it closes its last preview.
    static void Reset();

private:
    void ApplySceneCamera();

    bool isOnlyCutScene = false;  // As last applied.
};

}  // namespace LightQz
