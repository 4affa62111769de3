#pragma once

#include "render/camera/CameraWorld.h"

namespace LightQz {

/// The camera world of one photo slot. The first stage that gets the slot creates it, and later stages reuse it.
class PhotoCameraWorld : public CameraWorld {
public:
    using CameraWorld::CameraWorld;

protected:
    /// The node is not tagged as a main camera.
    bool InitCameraNode() override;
    /// The slots 4 to 11 draw at the depths -4 to 3; the main camera has the depth 0.
    float GetDepth() const override { return static_cast<float>(m_world) - 8; }
};

}  // namespace LightQz
