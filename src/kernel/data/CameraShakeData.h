#pragma once

namespace LightQz {

/// Parameters of a camera shake. The decay values are the strength lost per second.
struct CameraShakeData {
    /// Whether the world's focus point shakes too, rather than only the camera's node.
    bool _bIsShakeFocus = false;
    float _fDuration = 1;  // seconds
    float _fXSpeed = 0.5f, _fYSpeed = 0.5f, _fZSpeed = 0.5f;
    float _fXDecay = 0, _fYDecay = 0, _fZDecay = 0;
};

}  // namespace LightQz
