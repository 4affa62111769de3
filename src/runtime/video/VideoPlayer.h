#pragma once

#include <memory>
#include <string>

#include "runtime/animation/Animated.h"
#include "runtime/core/Delegate.h"
#include "runtime/graphics/Camera.h"
#include "runtime/sound/AudioSource.h"
#include "runtime/video/VideoClip.h"

namespace runtime {

/// Where a player shows its pictures. The camera and the renderer are those of its own node.
enum class VideoRenderMode : int32_t { CameraFarPlane, CameraNearPlane, RenderTexture, MaterialOverride, ApiOnly };
/// How a picture is scaled to a camera's viewport or a render texture.
enum class VideoAspect : int32_t { NoScaling, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch };
enum class VideoAudioOutput : int32_t { None, AudioSource, Direct };
void Describe(TypeInfo<VideoRenderMode>& type);
void Describe(TypeInfo<VideoAspect>& type);
void Describe(TypeInfo<VideoAudioOutput>& type);

/// Plays a movie from a clip, a path or an HTTP URL in unscaled time. Worker threads decode it. Its events are raised
/// in step 7 of a frame, and a handler may destroy the player. Disabling the player stops it.
class VideoPlayer final : public Animated {
public:
    VideoPlayer();
    ~VideoPlayer() override;

    VideoRenderMode renderMode = VideoRenderMode::CameraNearPlane;
    VideoAspect aspect = VideoAspect::FitHorizontally;
    Ref<RenderTexture> targetTexture;
    bool looping = false;
    bool playOnAwake = true;  // whether it plays whenever it is enabled

    VideoAudioOutput audioOutput = VideoAudioOutput::Direct;
    Ref<AudioSource> targetAudioSource;  // With the output `AudioSource`, its volume and mute flag apply too.
    float volume = 1;
    bool mute = false;

    /// Raised when the first picture has been decoded.
    DelegateList<void(VideoPlayer&)> prepared;
    /// Raised at the end of every pass, also when looping.
    DelegateList<void(VideoPlayer&)> passEnded;
    /// Raised when the movie cannot be played, after the error has been logged.
    DelegateList<void(VideoPlayer&)> failed;

    // Setting either source clears the other one and stops the player.
    VideoClip* Clip() const { return clip_.Get(); }
    void SetClip(VideoClip* clip);
    const std::string& Url() const { return url_; }
    void SetUrl(std::string url);

    /// Opens the movie and decodes its start. It does nothing while the player is disabled or has no source.
    void Prepare();
    bool IsPrepared() const;
    /// Prepares first if necessary. After the end it plays from the beginning.
    void Play();
    void Pause();
    /// Closes the movie and removes its picture.
    void Stop();
    /// True from `Play` until a pause, a stop or the end, also while preparing.
    bool IsPlaying() const { return playing_; }
    double Time() const;
    /// The current picture, or null before the first one.
    Texture2D* Picture() const { return picture_.Get(); }

    static void Describe(TypeInfo<VideoPlayer>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Step(float seconds) override;

private:
    struct Playback;

    void Advance();
    void FeedAudio();
    void ShowPicture();
    void EndPass();
    void AttachTo(Camera* camera);
    void DrawBehindScene(Camera& camera);
    void DrawOverScene(Camera& camera);
    void DrawFitted(RenderTexture* target, Rect area, const Color* background);

    Ref<VideoClip> clip_;
    std::string url_;
    std::unique_ptr<Playback> playback_;  // null while stopped
    Ref<Texture2D> picture_;
    Ref<Camera> camera_;
    ClearFlags cameraClearFlags_ = ClearFlags::Color;  // saved while the camera draws over the picture
    bool drawnBehind_ = false;
    bool playing_ = false;
};

extern template const Type& TypeOf<VideoPlayer>();

}  // namespace runtime
