#pragma once

#include <string>

#include "objects/sound/video/EngineVideo.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace ZUroz {

/// The looping movie of `FirstLoadingView`. It plays on the view's child "movie", into a texture of the screen's size
/// that is shown inside the child "bgmask". The destructor removes the nodes and releases the texture.
class LoadingMovie {
public:
    /// Starts to prepare the movie, which stays hidden.
    LoadingMovie(runtime::Node& view, const std::string& path);
    ~LoadingMovie();

    /// Showing it plays the movie as soon as it is prepared.
    void SetVisible(bool visible);
    /// Whether it is shown and has neither reached its end once nor failed.
    bool IsPending() const { return _bPlaying && !_bPlayedOnce && !m_failed; }
    bool HasFailed() const { return m_failed; }

private:
    void CreateImage(runtime::Node& frame);
    void PlayIfWanted();

    runtime::Ref<runtime::Node> m_playerNode;
    LightQz::EngineVideo _videoPlayer;
    runtime::TemporaryTexture _movieRenderTex;
    runtime::Ref<runtime::Node> _movieImageGo;
    bool _bPlaying = false;  // The movie style has been asked for.
    bool _bPlayedOnce = false;
    bool m_failed = false;
};

}  // namespace ZUroz
