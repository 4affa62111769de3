#pragma once

#include <cstdint>
#include <unordered_map>

#include "kernel/core/Singleton.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

class EngineObject;
class EngineVideo;
class VideoObject;

/// Called with the video object at the end of every pass.
using VideoPlayEndCall = runtime::Delegate<void(EngineObject*)>;

/// The video service. It plays video resources in front of the main camera, one `VideoObject` for each request, and
/// destroys a video when it ends unless it loops. Handle 0 means the video that was created last. Until a video's
/// resource has loaded, and after the video is destroyed, commands do nothing and queries return false or 0.
class VideoSingleton : public Singleton {
public:
    static inline VideoSingleton* Inst = nullptr;

    VideoSingleton();
    void InitSingleton() override {}
    void UnInitSingleton() override;

    uint32_t VideoCreate(int32_t resId, VideoPlayEndCall endCall, bool autoPlay, bool loop);
    /// A video that is still loading is destroyed too.
    void VideoDestroy(uint32_t handle);

    void VideoPlay(uint32_t handle);
    void VideoResume(uint32_t handle) { VideoPlay(handle); }
    void VideoPause(uint32_t handle);
    void VideoStop(uint32_t handle);
    bool VideoIsPlaying(uint32_t handle) const;
    bool VideoIsLooping(uint32_t handle) const;
    void VideoSetLooping(uint32_t handle, bool loop);
    bool VideoGetMute(uint32_t handle) const;
    void VideoSetMute(uint32_t handle, bool mute);
    float VideoGetVolume(uint32_t handle) const;
    void VideoSetVolume(uint32_t handle, float volume);

private:
    struct Request {
        VideoPlayEndCall endCall;
        bool autoPlay = true;
        bool loop = false;
        runtime::Ref<VideoObject> object;  // Null until the video is built.
    };

    VideoObject* FindVideo(uint32_t handle) const;
    void _OnVideoCreated(EngineObject* object);
    void _PlayEnd(EngineObject* object);

    uint32_t _uHanle = 0;
    std::unordered_map<uint32_t, Request> _mapVideos;
};

}  // namespace LightQz
