/*
 * Turns a loaded video resource into a player and relays playback commands to it. The resource
 * step picks the source, builds the player, hooks up its end event and marks the object ready.
 * Each command tests for the player first, so it may arrive before that step.
 */
#include "objects/sound/video/VideoObject.h"

#include "render/camera/RenderSingleton.h"
#include "resources/core/VideoResource.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "runtime/video/VideoClip.h"

namespace LightQz {

void VideoObject::_GetSceneNodeByRes(Resource& resource) {
    VideoOption option;
    // A URL resource fills `strUrl` and leaves the clip null, while any other video resource does
    // the reverse. The remaining options keep their defaults, so looping has to be set afterwards.
    if (auto* video = dynamic_cast<VideoResource*>(&resource); video != nullptr && video->IsUseUrl()) {
        option.strUrl = _strUrl = video->strVidePath;
    } else if (video != nullptr) {
        option.clip = m_res.Content<runtime::VideoClip>();
    }
    _video = std::make_unique<EngineVideo>(runtime::Required(RenderSingleton::Inst->GetMainCamera()).GetNode(), option);
    _video->PlayEnd = runtime::Bind<&VideoObject::_VideoPlayEndCall>(this);
    m_nObjectState = eObjectState::eReady;
}

void VideoObject::_VideoPlayEndCall(EngineVideo& /*video*/) {
    // The local copy keeps the callback alive while it runs, because the receiver may destroy this
    // object or replace `PlayEndCall`.
    if (const VideoPlayEndCall callback = PlayEndCall) {
        callback(this);
    }
}

void VideoObject::Destroy() {
    if (_video != nullptr) {
        _video->Destroy();
    }
    DynamicObject::Destroy();
}

void VideoObject::Play() {
    if (_video != nullptr) {
        _video->Play();
    }
}

void VideoObject::Pause() {
    if (_video != nullptr) {
        _video->Pause();
    }
}

void VideoObject::Stop() {
    if (_video != nullptr) {
        _video->Stop();
    }
}

void VideoObject::SetIsLooping(bool looping) {
    if (_video != nullptr) {
        _video->SetIsLooping(looping);
    }
}

void VideoObject::SetIsMute(bool mute) {
    if (_video != nullptr) {
        _video->SetIsMute(mute);
    }
}

void VideoObject::SetVolume(float volume) {
    if (_video != nullptr) {
        _video->SetVolume(volume);
    }
}

ObjectWrapper* VideoObjectFactory::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    return info != nullptr && handle != 0 ? runtime::Make<VideoObject>(handle, std::move(info), std::move(notify))
                                          : nullptr;
}

}  // namespace LightQz
