/*
 * Hands the node's position to the middleware as that of the listener, on each update and on
 * enabling. Components with a `cameraIndex` other than 0 stay idle, so they do not compete for the
 * single listener.
 */
#include "objects/sound/backends/MiddlewareAudioListener.h"

#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Transform.h"
#include "runtime/sound/EventSystem.h"

namespace LightQz {

static const runtime::Described<MiddlewareAudioListener> describedMiddlewareAudioListener;

void MiddlewareAudioListener::Update() {
    if (cameraIndex == 0) {
        runtime::EventSystem::SetListener({.position = Transform().Position()});
    }
}

void MiddlewareAudioListener::Describe(runtime::TypeInfo<MiddlewareAudioListener>& type) {
    type.Name("LightQz.ObjectSystem.SoundSystem.MiddlewareAudioListener")
        .Base<RuvoBehaviour>()
        .Field("cameraIndex", &MiddlewareAudioListener::cameraIndex);
}

}  // namespace LightQz
