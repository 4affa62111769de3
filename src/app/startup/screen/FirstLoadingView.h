#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "runtime/scene/Component.h"

namespace runtime {
class ScreenImage;
class ScreenText;
class Texture2D;
}  // namespace runtime

namespace ZUroz {

class LoadingMovie;
class NativeWebRequestDecorator;

/// The screen that covers the start-up: a background, a line of text, and a progress bar, a spinner or a movie.
/// `FirstMeet` owns it, and the steps set its text and progress. It needs neither the engine nor Lua.
class FirstLoadingView : public runtime::Behaviour {
public:
    FirstLoadingView();
    ~FirstLoadingView() override;

    // The styles.
    /// Chooses the style that the start configuration's tag asks for.
    void ShowConfiguredStyle();
    void ShowLoadingBar();
    /// Keeps the current style if the package has no spinner.
    void ShowLoadingEffect();
    /// Without a movie it shows only the frame and the text.
    void ShowLoadingMovie();
    /// The look of the very first frame, which has no bar.
    void ShowStartUp() { SetBarVisible(false); }

    void SetDesc(std::string_view text);
    /// From 0 to 1.
    void SetProgress(float val);
    /// Fills the bar within so many seconds, except while the loader's single download drives it.
    void StartFakeLoader(float time);
    void StopFakeLoader() { FakeLoaderEndTime = FakeLoaderTime = 0; }

    /// Opens "movie/loading.mp4" of the writable folder or else of the package, if there is one and it is not open yet.
    void PrepareMovie();
    /// Whether the movie has been asked for and has not reached its end yet.
    bool IsMoviePending() const;
    void HideLoadingMovie();

    /// Releases the background that was loaded from the package, and the movie.
    void UnLoad();

    void FixedUpdate() override;
    void Update() override;

    static void Describe(runtime::TypeInfo<FirstLoadingView>& type);

    runtime::Ref<runtime::ScreenImage> bar_loading;  // its horizontal scale is the progress
    runtime::Ref<runtime::ScreenImage> img_bg;
    runtime::Ref<runtime::ScreenText> lab_prog, lab_desc;
    double FakeLoaderEndTime = 0;  // real time
    float FakeLoaderTime = 6;      // 0 switches the fake progress off

private:
    void Wake() override;
    void OnNodeDestroyed() override { UnLoad(); }

    void InitNewImgBg();
    void LoadDefaultImgBg();
    void LoadImgBg(const std::string& url);
    void LoadImgBgComplete(const std::string& url, runtime::Texture2D* texture);
    void SetBGVisible(bool visible);
    void CoverScreen();
    static void CheckAndroidLoginView();
    static void LoadCheckLoginViewCom(const std::string& url, runtime::Texture2D* texture);

    /// Shows the movie and its frame in place of the text, or the other way round.
    void SetMovieVisible(bool visible);
    void SetBarVisible(bool visible);
    void SetChildActive(std::string_view name, bool active);
    const NativeWebRequestDecorator* SingleDownload() const;

    runtime::Ref<runtime::ScreenImage> m_newBackground;
    runtime::Ref<runtime::Node> m_effect;
    std::unique_ptr<LoadingMovie> m_movie;
    bool isAndroidDownSpeImg = false;  // the special background is being tried
};

}  // namespace ZUroz
