/*
 * Plays a movie by polling two track readers, one for pictures and one for sound, from a per-frame
 * step. Prepare opens the readers, Step waits for their first blocks, and Advance then moves the
 * clock, queues sound ahead of it and takes the pictures that are due. The newest picture goes
 * into one texture, which is handed to a material, drawn into a render texture, or drawn by two
 * camera callbacks around the scene. Stop discards all of this at once. Events are raised as the
 * last act of a step, because a handler may destroy the player.
 */
#include "runtime/video/VideoPlayer.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/SoundStream.h"
#include "runtime/video/TrackReader.h"

namespace runtime {

template const Type& TypeOf<VideoPlayer>();
static const Described<VideoPlayer> describedVideoPlayer;

namespace {

/// Samples go to the device this many seconds ahead, so that a long frame does not interrupt them.
constexpr double kAudioLead = 0.5;
/// Samples that are later than this are dropped, which keeps the sound in step with the pictures.
constexpr double kAudioLateness = 0.1;
/// Keeps a time that is a sum of frame times from missing a time stamp by a rounding error.
constexpr double kVideoTimeSlack = 1e-4;

// Centres the scaled picture in the area and rounds to whole pixels. A 1920x1080 picture in an
// 800x800 area has the ratios 0.417 and 0.741: FitInside takes the smaller and gives 800x450 at y
// = 175, FitOutside takes the larger and gives 1422x800 at x = -311, so it overhangs both sides.
Rect FitPicture(Vec2 size, Rect area, VideoAspect aspect) {
    const float horizontal = area.width / size.x, vertical = area.height / size.y;
    switch (aspect) {
        case VideoAspect::NoScaling: break;
        case VideoAspect::FitVertically: size *= vertical; break;
        case VideoAspect::FitHorizontally: size *= horizontal; break;
        case VideoAspect::FitInside: size *= std::min(horizontal, vertical); break;
        case VideoAspect::FitOutside: size *= std::max(horizontal, vertical); break;
        case VideoAspect::Stretch: return area;
    }
    return {std::round(area.x + (area.width - size.x) / 2), std::round(area.y + (area.height - size.y) / 2),
            std::round(size.x), std::round(size.y)};
}

/// If several players draw behind the scene of one camera, only the first of them has saved the camera's own flags.
void RestoreClearFlags(Camera& camera, ClearFlags saved) {
    // A player that saved Depth came after another had already switched the camera. Skipping it
    // makes the order in which the players restore irrelevant.
    if (saved != ClearFlags::Depth) {
        camera.clearFlags = saved;
    }
}

}  // namespace

// Holds what belongs to one opening of the movie, so that resetting a single pointer drops the
// readers, the queued sound and the clock together. Times are in seconds from the start of the
// current pass.
struct VideoPlayer::Playback {
    explicit Playback(const MediaSource& source) : video(source, TrackKind::Video), audio(source, TrackKind::Audio) {}

    TrackReader video;
    TrackReader audio;  // In a movie without sound it fails, and so is always at its end.
    SoundStream stream;
    MediaBlock picture;
    MediaBlock samples;
    double time = 0;
    double end = 0;  // of the latest block taken in this pass
    bool prepared = false;
    bool clockRunning = false;  // The clock waits for the first blocks of each pass.
};

// The constructor and destructor are defined here because the unique_ptr needs the complete
// Playback type, which the header only declares.
VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::SetClip(VideoClip* clip) {
    Stop();
    clip_ = clip;
    url_.clear();
}

void VideoPlayer::SetUrl(std::string url) {
    Stop();
    clip_ = nullptr;
    url_ = std::move(url);
}

void VideoPlayer::Prepare() {
    const MediaSource source{clip_ ? clip_->GetFile() : nullptr, url_};
    // An open playback is kept, so calling Play on a paused or prepared movie does not start it
    // over.
    if (playback_ == nullptr && ActiveAndEnabled() && (source.file != nullptr || !source.url.empty())) {
        playback_ = std::make_unique<Playback>(source);
    }
}

bool VideoPlayer::IsPrepared() const {
    return playback_ != nullptr && playback_->prepared;
}

double VideoPlayer::Time() const {
    return playback_ != nullptr ? playback_->time : 0;
}

void VideoPlayer::Play() {
    Prepare();
    // Without a playback, because the player is disabled or has no source, the playing flag stays
    // false.
    if (playback_ != nullptr) {
        playing_ = true;
        playback_->stream.SetPaused(false);
    }
}

void VideoPlayer::Pause() {
    playing_ = false;
    if (playback_ != nullptr) {
        // Up to half a second of sound is already queued, so stopping the clock alone would let it
        // play on.
        playback_->stream.SetPaused(true);
    }
}

void VideoPlayer::Stop() {
    playing_ = false;
    playback_ = nullptr;
    Destroy(picture_.Get());
    // Detaching also gives the camera its clear flags back if the stop comes between its two
    // callbacks.
    AttachTo(nullptr);
}

void VideoPlayer::OnEnable() {
    Animated::OnEnable();
    if (playOnAwake) {
        Play();
    }
}

void VideoPlayer::OnDisable() {
    Stop();
    Animated::OnDisable();
}

// Handles one state per step: a failure first, then preparation, then playing. The step's own
// seconds are ignored because Advance reads the unscaled delta.
void VideoPlayer::Step(float /*seconds*/) {
    if (playback_ == nullptr) {
        return;
    }
    // Only the picture track can fail the movie. A failed audio track counts as a silent one.
    if (const std::optional<std::string> failure = playback_->video.Failure()) {
        Log::Error("The video " + (clip_ ? clip_->Name() : url_) + " cannot be played: " + *failure);
        Stop();
        failed(*this);
    } else if (!playback_->prepared) {
        if (playback_->video.Ready() && !playback_->video.AtEnd() && playback_->audio.Ready()) {
            playback_->prepared = true;
            prepared(*this);
        }
    } else if (playing_) {
        Advance();
    }
}

void VideoPlayer::Advance() {
    Playback& playback = *playback_;
    // The step that starts the clock adds no time, so each pass begins at exactly 0. Time spent
    // waiting for the decoder is not counted and makes no picture late.
    if (playback.clockRunning) {
        playback.time += runtime::Time::UnscaledDelta();
    } else if (playback.video.Ready() && playback.audio.Ready()) {
        playback.clockRunning = true;
    } else {
        return;
    }
    FeedAudio();
    const double now = playback.time + kVideoTimeSlack;
    bool changed = false;
    // Each picture taken overwrites the one before, so a slow frame skips pictures instead of
    // falling behind. At 25 pictures a second, a frame of 0.12 s makes three due, and just the
    // last is uploaded.
    while (playback.video.Take(now, playback.picture)) {
        playback.end = std::max(playback.end, playback.picture.end);
        changed = true;
    }
    if (changed) {
        ShowPicture();
    }
    // The readers reach their ends before the clock does, since sound is taken ahead. Waiting for
    // the end time lets the last picture and the queued sound run their full length.
    if (now >= playback.end && playback.video.AtEnd() && playback.audio.AtEnd()) {
        EndPass();
    }
}

void VideoPlayer::FeedAudio() {
    Playback& playback = *playback_;
    // Silence is a gain of 0, not a halt in feeding: the audio track must still be consumed, or it
    // would never reach its end and the pass could not finish.
    float gain = mute || audioOutput == VideoAudioOutput::None ? 0 : volume;
    if (audioOutput == VideoAudioOutput::AudioSource) {
        const AudioSource* source = targetAudioSource.Get();
        // A missing, disabled or muted source silences the movie. Otherwise the volumes multiply:
        // 0.5 here and 0.8 on the source give 0.4.
        gain *= source != nullptr && source->ActiveAndEnabled() && !source->mute ? source->volume : 0;
    }
    playback.stream.SetGain(gain);
    while (playback.audio.Take(playback.time + kAudioLead, playback.samples)) {
        playback.end = std::max(playback.end, playback.samples.end);
        // At time 2.0 a block that ends at 1.85 is dropped and one that ends at 1.95 is still
        // queued. Dropped blocks count towards the end time all the same.
        if (playback.samples.end > playback.time - kAudioLateness) {
            playback.stream.Push(playback.samples.bytes, MediaBlock::kAudioRate);
        }
    }
}

// Both tracks are rewound even without looping, so a later Play starts from the beginning. All
// state is settled before the event, whose handler may stop, restart or destroy the player.
void VideoPlayer::EndPass() {
    Playback& playback = *playback_;
    playback.video.Rewind();
    playback.audio.Rewind();
    playback.time = playback.end = 0;
    playback.clockRunning = false;
    playing_ = looping;
    passEnded(*this);
}

void VideoPlayer::ShowPicture() {
    const MediaBlock& block = playback_->picture;
    // The texture object is reused, and resized if need be, so references to it stay valid from
    // picture to picture.
    if (!picture_) {
        picture_ = Make<Texture2D>(block.width, block.height);
    } else if (picture_->Width() != block.width || picture_->Height() != block.height) {
        picture_->Resize(block.width, block.height);
    }
    picture_->SetRaw(block.bytes);

    const bool onCamera =
        renderMode == VideoRenderMode::CameraFarPlane || renderMode == VideoRenderMode::CameraNearPlane;
    // The target is chosen anew for each picture. A changed render mode therefore takes effect
    // with the next one, and leaving the camera modes removes the callbacks.
    AttachTo(onCamera ? GetNode().Get<Camera>() : nullptr);
    if (renderMode == VideoRenderMode::RenderTexture && targetTexture) {
        const Color black{0, 0, 0, 1};
        DrawFitted(targetTexture.Get(), {0, 0, float(targetTexture->Width()), float(targetTexture->Height())}, &black);
    } else if (renderMode == VideoRenderMode::MaterialOverride) {
        auto* renderer = GetNode().Get<Renderer>();
        if (Material* material = renderer != nullptr ? renderer->OwnMaterial() : nullptr) {
            material->SetMainTexture(picture_.Get());
        }
    }
}

void VideoPlayer::AttachTo(Camera* camera) {
    // This runs for every picture, so without the early return the callbacks would be removed and
    // added again each time.
    if (camera_ == camera) {
        return;
    }
    if (camera_) {
        camera_->beforeCull.Remove(Bind<&VideoPlayer::DrawBehindScene>(this));
        camera_->afterRender.Remove(Bind<&VideoPlayer::DrawOverScene>(this));
        if (std::exchange(drawnBehind_, false)) {
            RestoreClearFlags(*camera_, cameraClearFlags_);
        }
    }
    camera_ = camera;
    if (camera != nullptr) {
        camera->beforeCull.Add(Bind<&VideoPlayer::DrawBehindScene>(this));
        camera->afterRender.Add(Bind<&VideoPlayer::DrawOverScene>(this));
    }
}

/// On the far plane the picture replaces the camera's background, so the camera clears only the depth this time.
void VideoPlayer::DrawBehindScene(Camera& camera) {
    // The flag keeps a second call before the matching afterRender from saving Depth as if it were
    // the camera's own setting.
    if (renderMode == VideoRenderMode::CameraFarPlane && !drawnBehind_) {
        DrawFitted(camera.Target(), camera.PixelViewport(), &camera.background);
        cameraClearFlags_ = std::exchange(camera.clearFlags, ClearFlags::Depth);
        drawnBehind_ = true;
    }
}

void VideoPlayer::DrawOverScene(Camera& camera) {
    // The flag decides here, not the render mode, so the clear flags come back even if the mode
    // changed between the two callbacks.
    if (std::exchange(drawnBehind_, false)) {
        RestoreClearFlags(camera, cameraClearFlags_);
    } else if (RenderTexture* scene = camera.Scene()) {  // The camera has image steps.
        DrawFitted(scene, {0, 0, float(scene->Width()), float(scene->Height())}, nullptr);
    } else {
        DrawFitted(camera.Target(), camera.PixelViewport(), nullptr);
    }
}

// With a background colour the area is cleared first, which fills the bars beside a picture that
// does not cover it. With null, whatever was drawn there stays visible around the picture.
void VideoPlayer::DrawFitted(RenderTexture* target, Rect area, const Color* background) {
    if (!picture_) {
        return;
    }
    if (background != nullptr) {
        View view;
        view.target = target;
        view.pixels = area;
        GraphicsDevice::Current().Begin(view);
        GraphicsDevice::Current().Clear(true, false, *background);
    }
    BlitInto(picture_.Get(), target, FitPicture({float(picture_->Width()), float(picture_->Height())}, area, aspect));
}

void Describe(TypeInfo<VideoRenderMode>& type) {
    type.Name("NativeEngine.VideoRenderMode")
        .Value("CameraFarPlane", VideoRenderMode::CameraFarPlane)
        .Value("CameraNearPlane", VideoRenderMode::CameraNearPlane)
        .Value("RenderTexture", VideoRenderMode::RenderTexture)
        .Value("MaterialOverride", VideoRenderMode::MaterialOverride)
        .Value("APIOnly", VideoRenderMode::ApiOnly);
}

void Describe(TypeInfo<VideoAspect>& type) {
    type.Name("NativeEngine.VideoAspectRatio")
        .Value("NoScaling", VideoAspect::NoScaling)
        .Value("FitVertically", VideoAspect::FitVertically)
        .Value("FitHorizontally", VideoAspect::FitHorizontally)
        .Value("FitInside", VideoAspect::FitInside)
        .Value("FitOutside", VideoAspect::FitOutside)
        .Value("Stretch", VideoAspect::Stretch);
}

void Describe(TypeInfo<VideoAudioOutput>& type) {
    type.Name("NativeEngine.VideoAudioOutputMode")
        .Value("None", VideoAudioOutput::None)
        .Value("AudioSource", VideoAudioOutput::AudioSource)
        .Value("Direct", VideoAudioOutput::Direct);
}

// The registered names are separate strings and differ from some members, such as "isLooping" for
// looping. Clip and url are bound to the members themselves, not to their setters.
void VideoPlayer::Describe(TypeInfo<VideoPlayer>& type) {
    type.Name("NativeEngine.VideoPlayer")
        .Base<Animated>()
        .Field("clip", &VideoPlayer::clip_)
        .Field("url", &VideoPlayer::url_)
        .Field("renderMode", &VideoPlayer::renderMode)
        .Field("aspectRatio", &VideoPlayer::aspect)
        .Field("targetTexture", &VideoPlayer::targetTexture)
        .Field("isLooping", &VideoPlayer::looping)
        .Field("playOnAwake", &VideoPlayer::playOnAwake)
        .Field("audioOutputMode", &VideoPlayer::audioOutput)
        .Field("targetAudioSource", &VideoPlayer::targetAudioSource)
        .Field("volume", &VideoPlayer::volume)
        .Field("mute", &VideoPlayer::mute);
}

}  // namespace runtime
