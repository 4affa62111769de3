#pragma once

#include <cstdint>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Object.h"

namespace runtime {
class VideoClip;
}

namespace LightQz {

// The values that integer settings of a video use.
enum class eVideoRenderType : int32_t { CameraFarPlane, CameraNearPlane, RenderTexture, MaterialOverride, APIOnly };
enum class eVideoAspectRatioType : int32_t {
    NoScaling,
    FitVertically,
    FitHorizontally,
    FitInside,
    FitOutside,
    Stretch
};
enum class eVideoAudioOutputType : int32_t { None, AudioSource, Direct };
enum class eVideo3DLayoutType : int32_t { No3D, SideBySide3D, OverUnder3D };
enum class eVideoSourceType : int32_t { VideoClip, Url };
enum class eVideoTimeReferenceType : int32_t { Freerun, InternalTime, ExternalTime };
enum class eVideoTimeSourceType : int32_t { AudioDSPTimeSource, GameTimeSource };

/// The playback settings with which an `EngineVideo` is created.
class VideoOption : public LeakTracker {
public:
    std::string strUrl;  // A path or a URL. If it is empty, the clip is played.
    runtime::Ref<runtime::VideoClip> clip;
    bool bAutoPlay = true;  // For the creator, who starts the video.
    bool bIsLooping = false;
    bool bPlayOnAwake = false;
    float fVolume = 1;
    bool bMute = false;
    int32_t iVideoRenderType = static_cast<int32_t>(eVideoRenderType::CameraNearPlane);
};

}  // namespace LightQz
