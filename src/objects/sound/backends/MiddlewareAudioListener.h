#pragma once

#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// Moves the middleware's listener with its node, which is a camera. The listener keeps the world's axes, so turning
/// the camera does not move the sounds between the ears.
class MiddlewareAudioListener : public RuvoBehaviour {
public:
    void Update() override;
    static void Describe(runtime::TypeInfo<MiddlewareAudioListener>& type);

    /// The middleware has only the listener 0.
    int32_t cameraIndex = 0;

protected:
    void OnEnable() override { Update(); }
};

}  // namespace LightQz
