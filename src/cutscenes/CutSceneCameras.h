#pragma once

#include <memory>

#include "kernel/data/WorldType.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class CameraWorld;
class CutSceneData;

/// The operations on the render service's cameras that the player and the preview share.
struct CutSceneCameras {
    /// How far ahead of itself a node looks when it is aimed along a direction. It scales the effect of a shake.
    static constexpr float kLookDistance = 20;

    /// Creates a camera world for cuts, with an inactive node.
    static std::shared_ptr<CameraWorld> NewCutSceneWorld();
    /// The render service's camera world for cuts, which is created on first use and shared by all cuts.
    static std::shared_ptr<CameraWorld> SharedCutSceneWorld();
    /// The layers that a cut outside the true world shows.
    static uint32_t CullingMask(const CutSceneData& cut);
    /// Activates or deactivates the camera's node. Null is ignored.
    static void SetActive(runtime::Camera* camera, bool active);
    /// Gives the screen back to the main camera.
    static void ShowMainCamera();
};

}  // namespace LightQz
