#pragma once

#include <string>

#include "objects/sound/video/VideoOption.h"
#include "runtime/core/Delegate.h"

namespace runtime {
class Node;
class VideoPlayer;
}  // namespace runtime

namespace LightQz {

class EngineVideo;
using EngineVideoEndCall = runtime::Delegate<void(EngineVideo&)>;

/// Drives the video player of a node, for `VideoObject` and the loading screen. Two videos on one node share its
/// player. Once the player is gone, commands do nothing and queries return false or 0.
class EngineVideo : public LeakTracker {
public:
    /// Adds a player and an audio source unless the node has them. It does not start playing.
    EngineVideo(runtime::Node& node, const VideoOption& option);
    ~EngineVideo() override;
    /// Removes the player and the audio source from the node.
    void Destroy() override;

    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const;
    bool IsLooping() const;
    void SetIsLooping(bool looping);
    bool IsMute() const;
    void SetIsMute(bool mute);
    float Volume() const;
    void SetVolume(float volume);
    std::string url() const;
    void Seturl(std::string url);
    runtime::VideoPlayer* Player() const;

    /// Called at the end of every pass. It may destroy the video.
    EngineVideoEndCall PlayEnd;

private:
    void _OnPlayEnd(runtime::VideoPlayer& player);
    void Unsubscribe();

    runtime::Ref<runtime::VideoPlayer> _player;
};

}  // namespace LightQz
