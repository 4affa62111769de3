/*
 * Drives the loading screen: it loads a background picture, switches between bar, spinner and
 * movie, and shows progress. Wake empties the bar and requests the background, which arrives in
 * LoadImgBgComplete; until then the template's own images are hidden. The style methods toggle
 * child nodes that are found by name. Progress has two sources that share SetProgress: Update
 * follows the single download of FirstMeet, and FixedUpdate runs a timed imitation only while
 * there is no such download. UnLoad gives back the picture and the movie.
 */
#include "app/startup/screen/FirstLoadingView.h"

#include <algorithm>
#include <cmath>

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/LoadingMovie.h"
#include "app/startup/screen/SafeAreaPanel.h"
#include "host/config/BuildConfig.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "host/util/StartConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenImage.h"
#include "runtime/screen/ScreenText.h"

namespace ZUroz {

using LightQz::LDebug;
using runtime::Node;
using runtime::ScreenImage;
using runtime::Time;

static const runtime::Described<FirstLoadingView> describedFirstLoadingView;

namespace {

// Images of the package.
constexpr char s_IMG_BG_DEFAULT[] = "/firstloading/tex_first_loading_default.jpg";
constexpr char s_IMG_BG_CENTER_SPE[] = "/firstloading/tex_first_loading_01.jpg";
constexpr char s_REPLEACE_LOGIN_BG[] = "/loginview/tex_replace_loginbg.jpg";
constexpr char s_REPLEACE_LOGIN_BG_NAME[] = "tex_replace_loginbg.jpg";

constexpr char kLoadingMoviePath[] = "/movie/loading.mp4";

// The bits of the start configuration's tag.
constexpr int32_t kEffectStyle = 1, kMovieStyle = 2;

constexpr float kSpinnerDegreesPerSecond = 180;

// The check for an earlier copy and the write both take the path from here, so they cannot
// disagree.
std::string LoginBackgroundCopy() {
    return BuildConfig::GetWritePath() + "/" + s_REPLEACE_LOGIN_BG_NAME;
}

}  // namespace

// Defined here because the header only declares LoadingMovie, and the unique_ptr needs the full
// type to delete it.
FirstLoadingView::FirstLoadingView() = default;
FirstLoadingView::~FirstLoadingView() = default;

void FirstLoadingView::Wake() {
    bar_loading->Transform().SetLocalScale({0, 1, 1});
    lab_prog->text.clear();
    lab_desc->text.clear();
    InitNewImgBg();
    if (BuildConfig::IsAndroid()) {
        CheckAndroidLoginView();
    }
    SafeAreaPanel::ShowSplitPackBackground(*img_bg);
}

void FirstLoadingView::Update() {
    // A finished request counts as full, whatever progress it reports.
    if (const NativeWebRequestDecorator* download = SingleDownload()) {
        SetProgress(download->IsDone() ? 1 : download->downloadProgress());
    }
    if (m_effect && m_effect->Active()) {
        runtime::Transform& spinner = m_effect->Transform();
        // At 180 degrees a second a turn takes 2 seconds. The remainder keeps the angle below 360
        // however long the start-up lasts.
        spinner.SetLocalEuler(
            {0, 0, std::fmod(spinner.LocalEuler().z + kSpinnerDegreesPerSecond * Time::Delta(), 360.0f)});
    }
    // Repeated in each frame, so that the picture still fits after the screen has changed its
    // size.
    CoverScreen();
}

// Backgrounds ----------------------------------------------------------------------------------------------------

void FirstLoadingView::InitNewImgBg() {
    // The image stays disabled until its texture has arrived.
    m_newBackground = Node::Create("bg_new", &img_bg->GetNode())->Add<ScreenImage>();
    m_newBackground->SetEnabled(false);
    if (BuildConfig::IsAndroid()) {
        // Tells LoadImgBgComplete to fall back to the default picture if this one fails.
        isAndroidDownSpeImg = true;
        LoadImgBg(BuildConfig::GetStreamingAssetsPath() + s_IMG_BG_CENTER_SPE);
    } else {
        LoadDefaultImgBg();
    }
}

void FirstLoadingView::LoadDefaultImgBg() {
    // Cleared first, so that a failure of the default picture ends the attempts instead of
    // starting another.
    isAndroidDownSpeImg = false;
    const std::string& package = runtime::Files::StreamingFolder();
    if (BuildConfig::IsEditor()) {
        LoadImgBg(package + "/../OriginLoad/FirstLoading/tex_first_loading_default.jpg");
    } else {
        LoadImgBg((BuildConfig::IsIos() ? "file://" : "") + package + s_IMG_BG_DEFAULT);
    }
}

void FirstLoadingView::LoadImgBg(const std::string& url) {
    HttpUtils::Inst().GetTextureStr(url, runtime::Bind<&FirstLoadingView::LoadImgBgComplete>(this));
    // LoadImgBgComplete shows the images again, so it has to run after this line.
    SetBGVisible(false);
}

void FirstLoadingView::LoadImgBgComplete(const std::string& /*url*/, runtime::Texture2D* texture) {
    // Done on failure too, so that the template's own images remain as the background when no
    // picture can be loaded.
    SetBGVisible(true);
    if (texture != nullptr) {
        m_newBackground->texture = texture;
        m_newBackground->SetEnabled(true);
        CoverScreen();
    } else if (isAndroidDownSpeImg) {
        LoadDefaultImgBg();
    }
}

// Switches the images and not their nodes, so that bg_new, a child of img_bg, keeps its own state.
void FirstLoadingView::SetBGVisible(bool visible) {
    img_bg->SetEnabled(visible);
    if (const Node* second = img_bg->GetNode().Child("bg")) {
        second->Get<ScreenImage>()->SetEnabled(visible);
    }
}

/// Sizes the package's background so that it covers the screen and keeps its proportions. Its parent fills the screen.
void FirstLoadingView::CoverScreen() {
    const runtime::Texture* texture = m_newBackground->texture.Get();
    if (texture == nullptr || runtime::Screen::Width() <= 0 || runtime::Screen::Height() <= 0) {
        return;
    }
    // The ratio of the two proportions tells which side has to overhang. A 2000x1000 texture on a
    // 1600x1200 screen gives 2 / 1.33 = 1.5, so the stretch is {1.5, 1} and the picture measures
    // 2400x1200. A square texture on a 2000x1000 screen gives 0.5, so the stretch is {1, 2}.
    const float excessWidth = float(texture->Width()) / float(texture->Height()) /
                              (float(runtime::Screen::Width()) / float(runtime::Screen::Height()));
    m_newBackground->size = {};
    m_newBackground->stretch = {std::max(excessWidth, 1.0f), std::max(1 / excessWidth, 1.0f)};
}

void FirstLoadingView::UnLoad() {
    // This can run twice, by a direct call and again from OnNodeDestroyed. The image is disabled
    // before its texture goes, so that it does not draw a destroyed one.
    if (m_newBackground) {
        m_newBackground->SetEnabled(false);
        runtime::Destroy(m_newBackground->texture.Get());
    }
    HideLoadingMovie();
}

/// Copies the package's login background into the writable folder, where the Lua login view looks for it.
void FirstLoadingView::CheckAndroidLoginView() {
    // An existing copy is kept as it is, without a comparison with the package's picture.
    if (runtime::Files::Exists(LoginBackgroundCopy())) {
        LDebug::Log("登录页贴图早已存在持久化：", LoginBackgroundCopy());
        return;
    }
    const std::string source = BuildConfig::GetStreamingAssetsPath() + s_REPLEACE_LOGIN_BG;
    LDebug::Log("尝试下载登录页贴图：", source);
    HttpUtils::Inst().GetTextureStr(source, &LoadCheckLoginViewCom);
}

// Static, so the result can arrive after the view has gone. A failed load writes no file, so a
// later start tries again.
void FirstLoadingView::LoadCheckLoginViewCom(const std::string& /*url*/, runtime::Texture2D* texture) {
    if (texture == nullptr) {
        LDebug::Log("下载登录页贴图完毕：贴图为空");
        return;
    }
    LDebug::Log("下载登录页贴图成功");
    FileUtils::CreateFile(LoginBackgroundCopy(), "", runtime::EncodeJpeg(texture->ToImage()));
    LDebug::Log("尝试转移登录页贴图：", LoginBackgroundCopy());
    // The texture only carried the picture into the file, and no image shows it.
    runtime::Destroy(texture);
}

// Styles ---------------------------------------------------------------------------------------------------------

void FirstLoadingView::ShowConfiguredStyle() {
    // The spinner wins if both bits are set: a tag of 3 shows the spinner, 2 the movie, and 0 or 4
    // the bar.
    if ((StartConfig::tag & kEffectStyle) != 0) {
        ShowLoadingEffect();
    } else if ((StartConfig::tag & kMovieStyle) != 0) {
        ShowLoadingMovie();
    } else {
        ShowLoadingBar();
    }
}

void FirstLoadingView::ShowLoadingBar() {
    SetChildActive("eff_loading", false);
    SetMovieVisible(false);
    SetBarVisible(true);
}

void FirstLoadingView::ShowLoadingEffect() {
    LDebug::Error("show loading effect");
    // The spinner is made on first use and later only switched on.
    if (!m_effect) {
        runtime::Sprite* sprite = runtime::BuiltIn::LoadSprite("eff_loading/tex_eff_loading_01_02");
        if (sprite == nullptr) {
            return;
        }
        m_effect = Node::Create("eff_loading", &GetNode());
        auto* image = m_effect->Add<ScreenImage>();
        image->sprite = sprite;
        image->size = {100, 100};
    }
    m_effect->SetActive(true);
    SetMovieVisible(false);
    SetBarVisible(false);
}

void FirstLoadingView::ShowLoadingMovie() {
    SetMovieVisible(true);
    SetBarVisible(false);
}

void FirstLoadingView::PrepareMovie() {
    for (const std::string& folder : {runtime::Files::PersistentFolder(), runtime::Files::StreamingFolder()}) {
        // The writable folder comes first, and the null check lets a movie found there win over
        // the package's.
        if (m_movie == nullptr && runtime::Files::Exists(folder + kLoadingMoviePath)) {
            m_movie = std::make_unique<LoadingMovie>(GetNode(), folder + kLoadingMoviePath);
        }
    }
}

void FirstLoadingView::SetMovieVisible(bool visible) {
    SetChildActive("bgmask", visible);
    if (m_movie != nullptr) {
        m_movie->SetVisible(visible);
    }
    // The text gives way only to a movie that exists and has not failed.
    lab_desc->GetNode().SetActive(!visible || m_movie == nullptr || m_movie->HasFailed());
}

bool FirstLoadingView::IsMoviePending() const {
    return m_movie != nullptr && m_movie->IsPending();
}

void FirstLoadingView::HideLoadingMovie() {
    // Runs the destructor of LoadingMovie, after which PrepareMovie can open the movie again.
    m_movie = nullptr;
}

void FirstLoadingView::SetBarVisible(bool visible) {
    SetChildActive("bg2", visible);
    SetChildActive("bg3", visible);
    lab_prog->GetNode().SetActive(visible);
    bar_loading->GetNode().SetActive(visible);
}

void FirstLoadingView::SetChildActive(std::string_view name, bool active) {
    // A missing child is passed over, as eff_loading is until the spinner has been made.
    if (Node* child = GetNode().Child(name)) {
        child->SetActive(active);
    }
}

// Progress -------------------------------------------------------------------------------------------------------

void FirstLoadingView::SetDesc(std::string_view text) {
    lab_desc->text = text;
}

void FirstLoadingView::SetProgress(float val) {
    // The value is not clamped here, so callers have to keep it from 0 to 1. For 0.5 the bar gets
    // half its width and the label reads 50%.
    bar_loading->Transform().SetLocalScale({val, 1, 1});
    lab_prog->text = runtime::ToText(runtime::ToInt(val * 100)) + "%";
}

void FirstLoadingView::StartFakeLoader(float time) {
    FakeLoaderTime = time;
    FakeLoaderEndTime = Time::Real() + time;
}

void FirstLoadingView::FixedUpdate() {
    const double secondsLeft = FakeLoaderEndTime - Time::Real();
    // With 6 seconds started at 100, the end is 106, and at 103 the bar stands at 1 - 3 / 6 = 0.5.
    // The test for 0 also guards the division. The clock runs on during a download, so the
    // imitation resumes further along, and once the time is up the bar keeps its last value.
    if (FakeLoaderTime != 0 && secondsLeft > 0 && SingleDownload() == nullptr) {
        SetProgress(1 - static_cast<float>(secondsLeft) / FakeLoaderTime);
    }
}

const NativeWebRequestDecorator* FirstLoadingView::SingleDownload() const {
    // The result of GetAbove is used unchecked, so the view has to sit below the node of
    // FirstMeet, as BuildLoadingScreen arranges it.
    return GetNode().GetAbove<FirstMeet>()->webRequest.get();
}

void FirstLoadingView::Describe(runtime::TypeInfo<FirstLoadingView>& type) {
    type.Name("ZUroz.Main.FirstLoadingView")
        .Base<runtime::Behaviour>()
        .Field("bar_loading", &FirstLoadingView::bar_loading)
        .Field("img_bg", &FirstLoadingView::img_bg)
        .Field("lab_prog", &FirstLoadingView::lab_prog)
        .Field("lab_desc", &FirstLoadingView::lab_desc);
}

}  // namespace ZUroz
