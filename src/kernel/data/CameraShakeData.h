#pragma once

namespace LightQz {

/// How a camera shakes. Strength is lost per second.
struct CameraShakeData {
    /// Shakes the world's focus along with the camera, not the camera's node alone.
    bool _bIsShakeFocus = false;
    float _fDuration = 1;  // seconds
    float _fXSpeed = 0.5f, _fYSpeed = 0.5f, _fZSpeed = 0.5f;
    float _fXDecay = 0, _fYDecay = 0, _fZDecay = 0;
};

}  // namespace LightQz
