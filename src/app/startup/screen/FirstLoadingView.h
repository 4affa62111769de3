#pragma once

#include <string>
#include <string_view>

#include "runtime/scene/Component.h"

namespace runtime {
class ScreenImage;
class ScreenText;
class Texture2D;
}  // namespace runtime

namespace ZUroz {

class NativeWebRequestDecorator;

/// The screen that covers the start-up: a background, a line of text, and a progress bar or a spinner. `FirstMeet` owns
/// it, and the steps set its text and progress. It needs neither the engine nor Lua.
class FirstLoadingView : public runtime::Behaviour {
public:
    // The styles.
    /// Chooses the style that the start configuration's tag asks for.
    void ShowConfiguredStyle();
    void ShowLoadingBar();
    /// Keeps the current style if the package has no spinner.
    void ShowLoadingEffect();
    void ShowLoadingMovie();
    /// The look of the very first frame, which has no bar.
    void ShowStartUp() { SetBarVisible(false); }

    void SetDesc(std::string_view text);
    /// From 0 to 1.
    void SetProgress(float val);
    /// Fills the bar within so many seconds, except while the loader's single download drives it.
    void StartFakeLoader(float time);
    void StopFakeLoader() { FakeLoaderEndTime = FakeLoaderTime = 0; }

    /// Releases the background that was loaded from the package.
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

    void SetBarVisible(bool visible);
    void SetChildActive(std::string_view name, bool active);
    const NativeWebRequestDecorator* SingleDownload() const;

    runtime::Ref<runtime::ScreenImage> m_newBackground;
    runtime::Ref<runtime::Node> m_effect;
    bool isAndroidDownSpeImg = false;  // the special background is being tried
};

}  // namespace ZUroz
