#pragma once

#include "cutscenes/data/CameraCutSceneData.h"
#include "cutscenes/items/CutSceneItem.h"

namespace LightQz {

class CameraWorld;

/// Takes over the screen with the cut-scene camera, or borrows the main camera for a cut in the true world, and lends
/// the camera's node to its key callbacks.
class CameraSceneItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;

    /// Chooses and prepares the camera.
    void Init() override;
    /// Gives the screen back to the main camera, unless another camera item has taken over or another cut follows.
    void Destroy() override;

    runtime::Node* ItemSceneNode() const override;
    runtime::Camera* CutSceneCamera() const;
    const CameraWorld& CamWorld() const { return *_camWorld; }
    /// The control data that has placed the cut, or null.
    const CutSceneCtrlData* CtrlData() const { return Data().CtrlData(); }

    /// Puts the camera under a base node with this placement. A clip animates the camera's local pose, so the base
    /// moves the whole clip.
    void EnterCameraBase(runtime::Vec3 position, float yAngle);
    /// Puts the camera back under its own parent, without moving it.
    void LeaveCameraBase();

private:
    void Start(float time) override;
    const CameraCutSceneData& Data() const { return static_cast<const CameraCutSceneData&>(ItemData()); }

    std::shared_ptr<CameraWorld> _camWorld;
    runtime::Ref<runtime::Node> mCameraBase;
    runtime::Ref<runtime::Node> mOldCamParent;
};

}  // namespace LightQz
