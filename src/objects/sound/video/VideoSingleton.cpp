/*
 * Keeps one request for each video under its object handle and drives the video through it.
 * Creation stores the caller's wishes, the loading notification applies them to the finished
 * object, and the end event calls the caller back and then destroys a video that does not loop.
 * Every command and query finds its object through `FindVideo`, so an unknown or still loading
 * video needs no special case.
 */
#include "objects/sound/video/VideoSingleton.h"

#include <utility>

#include "kernel/core/SingletonDeclare.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/video/VideoObject.h"

namespace LightQz {

VideoSingleton::VideoSingleton()
    : Singleton(false, eSingletonInitDeclare::eVideoSingleton, eSingletonDeclare::eVideoSingleton) {}

/// Videos that are still loading are deleted too, because their notifications refer to this service.
void VideoSingleton::UnInitSingleton() {
    // The exchange empties the map first, so a call that comes back during a deletion finds no
    // request and cannot disturb the loop.
    for (const auto& [handle, request] : std::exchange(_mapVideos, {})) {
        ObjectSingleton::Inst->_DeleteObject(handle, true, false);
    }
}

uint32_t VideoSingleton::VideoCreate(int32_t resId, VideoPlayEndCall endCall, bool autoPlay, bool loop) {
    Pooled<ObjectBaseInfo> info = Take<ObjectBaseInfo>();
    info->m_eResType = eResType::eVideo;
    info->m_uResID = resId;
    info->m_eObjectType = eObjectType::eVideoObject;
    _uHanle = ObjectSingleton::Inst->_CreateBaseObject(
        [this](EngineObject& object, uint32_t, const runtime::Value&) { _OnVideoCreated(&object); }, std::move(info));
    // Zero means that nothing was created, so no request is stored. Handle 0 then finds no video
    // until another creation succeeds, because 0 is never a key of the map.
    if (_uHanle != 0) {
        _mapVideos[_uHanle] = {std::move(endCall), autoPlay, loop, nullptr};
    }
    return _uHanle;
}

void VideoSingleton::_OnVideoCreated(EngineObject* object) {
    const auto found = _mapVideos.find(object->GetObjectHandle());
    // Without a request there are no settings to apply, so the object is left as it is.
    if (found == _mapVideos.end()) {
        return;
    }
    Request& request = found->second;
    request.object = static_cast<VideoObject*>(object);
    request.object->SetIsLooping(request.loop);
    if (request.autoPlay) {
        request.object->Play();
    }
    request.object->PlayEndCall = runtime::Bind<&VideoSingleton::_PlayEnd>(this);
}

void VideoSingleton::_PlayEnd(EngineObject* object) {
    const uint32_t handle = object->GetObjectHandle();
    if (const auto found = _mapVideos.find(handle); found != _mapVideos.end()) {
        // The delegate is copied because the callback may destroy the video, which erases the
        // request that holds it.
        if (const VideoPlayEndCall endCall = found->second.endCall) {
            endCall(object);
        }
    }
    // Looping is read after the callback, which can therefore still switch it on to keep the
    // video. If the callback has already destroyed the video, the query returns false and the
    // second destruction finds nothing to erase.
    if (!VideoIsLooping(handle)) {
        VideoDestroy(handle);
    }
}

VideoObject* VideoSingleton::FindVideo(uint32_t handle) const {
    // If handles 7 and 9 were created in that order, 0 selects 9. Once 9 is destroyed, 0 finds
    // nothing and does not fall back to 7.
    const auto found = _mapVideos.find(handle != 0 ? handle : _uHanle);
    return found != _mapVideos.end() ? found->second.object.Get() : nullptr;
}

void VideoSingleton::VideoDestroy(uint32_t handle) {
    const uint32_t id = handle != 0 ? handle : _uHanle;
    // Stopping comes before erasing, since it looks the object up in the map. The result of the
    // erasure ensures that a handle is deleted only once.
    VideoStop(id);
    if (_mapVideos.erase(id) != 0) {
        ObjectSingleton::Inst->_DeleteObject(id, true, false);
    }
}

void VideoSingleton::VideoPlay(uint32_t handle) {
    if (VideoObject* video = FindVideo(handle)) {
        video->Play();
    }
}

void VideoSingleton::VideoPause(uint32_t handle) {
    if (VideoObject* video = FindVideo(handle)) {
        video->Pause();
    }
}

void VideoSingleton::VideoStop(uint32_t handle) {
    if (VideoObject* video = FindVideo(handle)) {
        video->Stop();
    }
}

bool VideoSingleton::VideoIsPlaying(uint32_t handle) const {
    const VideoObject* video = FindVideo(handle);
    return video != nullptr && video->IsPlaying();
}

bool VideoSingleton::VideoIsLooping(uint32_t handle) const {
    const VideoObject* video = FindVideo(handle);
    return video != nullptr && video->IsLooping();
}

void VideoSingleton::VideoSetLooping(uint32_t handle, bool loop) {
    if (VideoObject* video = FindVideo(handle)) {
        video->SetIsLooping(loop);
    }
}

bool VideoSingleton::VideoGetMute(uint32_t handle) const {
    const VideoObject* video = FindVideo(handle);
    return video != nullptr && video->IsMute();
}

void VideoSingleton::VideoSetMute(uint32_t handle, bool mute) {
    if (VideoObject* video = FindVideo(handle)) {
        video->SetIsMute(mute);
    }
}

float VideoSingleton::VideoGetVolume(uint32_t handle) const {
    const VideoObject* video = FindVideo(handle);
    return video != nullptr ? video->Volume() : 0;
}

void VideoSingleton::VideoSetVolume(uint32_t handle, float volume) {
    if (VideoObject* video = FindVideo(handle)) {
        video->SetVolume(volume);
    }
}

}  // namespace LightQz
