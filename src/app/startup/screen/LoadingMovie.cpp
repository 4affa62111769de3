/*
 * Plays a looping movie into a texture and shows that texture inside the loading view. The
 * constructor builds the nodes, connects the player's events and starts preparing, while
 * SetVisible records whether the movie is wanted. Preparation and the wish can come in either
 * order, so both lead to PlayIfWanted, which starts playback once both are met. A failure hides
 * the movie for good.
 */
#include "app/startup/screen/LoadingMovie.h"

#include "kernel/core/LDebug.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenImage.h"
#include "runtime/video/VideoPlayer.h"

namespace ZUroz {
namespace {

runtime::Node& FindOrCreateMovieNode(runtime::Node& view) {
    runtime::Node* node = view.Child("movie");
    return node != nullptr ? *node : *runtime::Node::Create("movie", &view);
}

struct LoadingMovieOption : LightQz::VideoOption {
    explicit LoadingMovieOption(const std::string& path) {
        strUrl = path;
        bIsLooping = true;
        iVideoRenderType = static_cast<int32_t>(LightQz::eVideoRenderType::RenderTexture);
    }
};

}  // namespace

// The player's initialiser uses m_playerNode, so that member has to stay declared before
// _videoPlayer.
LoadingMovie::LoadingMovie(runtime::Node& view, const std::string& path)
    : m_playerNode(&FindOrCreateMovieNode(view)), _videoPlayer(*m_playerNode, LoadingMovieOption(path)) {
    if (runtime::Node* frame = view.Child("bgmask")) {
        CreateImage(*frame);
    }
    // The player is destroyed with this object, so its handlers cannot outlive it.
    runtime::VideoPlayer& player = *_videoPlayer.Player();
    // Set after CreateImage, which makes the texture. Without a frame there is none.
    player.targetTexture = _movieRenderTex.Get();
    player.aspect = runtime::VideoAspect::FitHorizontally;
    player.prepared.Add([this](runtime::VideoPlayer&) { PlayIfWanted(); });
    // The movie loops, but the flag stays set, so IsPending is false from the end of the first
    // pass on.
    player.passEnded.Add([this](runtime::VideoPlayer&) { _bPlayedOnce = true; });
    player.failed.Add([this](runtime::VideoPlayer&) {
        // Set before the call, and kept, so that later requests to show the movie have no effect.
        m_failed = true;
        SetVisible(false);
    });
    player.Prepare();
}

LoadingMovie::~LoadingMovie() {
    _videoPlayer.Stop();
    runtime::Destroy(m_playerNode.Get());
    // This node hangs below the view's frame, which outlives the movie, so it has to be removed
    // separately.
    runtime::Destroy(_movieImageGo.Get());
}

void LoadingMovie::CreateImage(runtime::Node& frame) {
    using runtime::Node;
    _movieRenderTex = {runtime::Screen::Width(), runtime::Screen::Height(), runtime::PixelFormat::Rgba32};
    _movieImageGo = Node::Create("MovieTex", &frame);
    _movieImageGo->SetActive(false);
    // Black fills whatever the picture leaves free. The picture is its child, and both stretch
    // over the whole frame.
    auto* background = Node::Create("moviebg", _movieImageGo.Get())->Add<runtime::ScreenImage>();
    background->color = {0, 0, 0, 1};
    auto* picture = Node::Create("tex", &background->GetNode())->Add<runtime::ScreenImage>();
    picture->texture = _movieRenderTex.Get();
    for (runtime::ScreenImage* image : {background, picture}) {
        image->size = {};
        image->stretch = {1, 1};
    }

    // A pooled texture still holds the picture of its previous user.
    runtime::Texture2D* black = runtime::Make<runtime::Texture2D>(1, 1);
    runtime::Blit(black, _movieRenderTex.Get());
    runtime::Destroy(black);
}

void LoadingMovie::SetVisible(bool visible) {
    // Holds the wish to play, which can be true while the player is still preparing.
    _bPlaying = visible && !m_failed;
    if (_movieImageGo) {
        _movieImageGo->SetActive(_bPlaying);
    }
    if (_bPlaying) {
        _videoPlayer.Player()->Prepare();  // Hiding the whole screen has closed the movie.
        PlayIfWanted();
    } else {
        _videoPlayer.Pause();
    }
}

void LoadingMovie::PlayIfWanted() {
    // The last test keeps a repeated request from starting a running movie again.
    if (_bPlaying && _videoPlayer.Player()->IsPrepared() && !_videoPlayer.IsPlaying()) {
        _videoPlayer.Play();
        LightQz::LDebug::Error("play video: " + _videoPlayer.url());
    }
}

}  // namespace ZUroz
