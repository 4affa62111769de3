/*
 * Controls the video player component of a node. The constructor finds or adds the component,
 * applies the options and subscribes to the end of a pass, which `_OnPlayEnd` forwards to
 * `PlayEnd`. `Destroy` takes the components off the node, while the destructor only ends the
 * subscription and leaves them there.
 */
#include "objects/sound/video/EngineVideo.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/data/ObjectTypes.h"
#include "runtime/scene/Node.h"
#include "runtime/video/VideoPlayer.h"

namespace LightQz {

EngineVideo::EngineVideo(runtime::Node& node, const VideoOption& option)
    : _player(node.GetOrAdd<runtime::VideoPlayer>()) {
    runtime::VideoPlayer& player = *_player;
    player.audioOutput = runtime::VideoAudioOutput::AudioSource;
    // The video's sound goes through this source, which may be one that the node already had.
    player.targetAudioSource = node.GetOrAdd<runtime::AudioSource>();
    player.volume = option.fVolume;
    player.mute = option.bMute;
    player.playOnAwake = option.bPlayOnAwake;
    player.renderMode = VideoRenderModeFun::IntToType(option.iVideoRenderType);
    // A URL takes precedence, and the clip is then ignored.
    if (option.strUrl.empty()) {
        player.SetClip(option.clip.Get());
    } else {
        player.SetUrl(option.strUrl);
    }
    player.looping = option.bIsLooping;
    // The subscription refers to this object, so it has to end before the object does. Both
    // `Destroy` and the destructor see to that.
    player.passEnded.Add(runtime::Bind<&EngineVideo::_OnPlayEnd>(this));
}

EngineVideo::~EngineVideo() {
    Unsubscribe();
}

void EngineVideo::Unsubscribe() {
    if (_player) {
        _player->passEnded.Remove(runtime::Bind<&EngineVideo::_OnPlayEnd>(this));
    }
}

void EngineVideo::Destroy() {
    Unsubscribe();
    // Emptied before the components go, so a second `Destroy` returns early and the destructor
    // finds nothing to unsubscribe from.
    const runtime::Ref<runtime::VideoPlayer> player = std::exchange(_player, nullptr);
    if (!player) {
        return;
    }
    // Both components are collected before either is destroyed, because the node is reached
    // through the player.
    runtime::Component* const components[] = {player->GetNode().Get<runtime::AudioSource>(), player.Get()};
    for (runtime::Component* component : components) {
        if (GlobalConfig::UseDevelop()) {
            runtime::DestroyLater(component);
        } else {
            runtime::Destroy(component);
        }
    }
}

void EngineVideo::_OnPlayEnd(runtime::VideoPlayer& /*player*/) {
    // Calls a copy, because the callback may destroy this object and `PlayEnd` with it. Nothing
    // may use the object after the call.
    if (const EngineVideoEndCall callback = PlayEnd) {
        callback(*this);
    }
}

void EngineVideo::Play() {
    if (_player) {
        _player->Play();
    }
}

void EngineVideo::Pause() {
    if (_player) {
        _player->Pause();
    }
}

void EngineVideo::Stop() {
    if (_player) {
        _player->Stop();
    }
}

bool EngineVideo::IsPlaying() const {
    return _player && _player->IsPlaying();
}

bool EngineVideo::IsLooping() const {
    return _player && _player->looping;
}

void EngineVideo::SetIsLooping(bool looping) {
    if (_player) {
        _player->looping = looping;
    }
}

bool EngineVideo::IsMute() const {
    return _player && _player->mute;
}

void EngineVideo::SetIsMute(bool mute) {
    if (_player) {
        _player->mute = mute;
    }
}

float EngineVideo::Volume() const {
    return _player ? _player->volume : 0;
}

void EngineVideo::SetVolume(float volume) {
    if (_player) {
        _player->volume = volume;
    }
}

// Returns an empty string once the player is gone.
std::string EngineVideo::url() const {
    return _player ? _player->Url() : "";
}

void EngineVideo::Seturl(std::string url) {
    if (_player) {
        _player->SetUrl(std::move(url));
    }
}

// Null after `Destroy`, so callers have to check it.
runtime::VideoPlayer* EngineVideo::Player() const {
    return _player.Get();
}

}  // namespace LightQz
