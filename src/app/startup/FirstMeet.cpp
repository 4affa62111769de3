/*
 * Drives the first start, the later check for updates and the reload, each as a list of steps in
 * one shared command queue behind one loading screen. A run begins with `AbandonRun`, which drops
 * whatever the previous run left open, then adds its steps and starts them with `DoCommand`. The
 * loader holds one single download or one batch, and refuses a new request while either counts as
 * running. The screen is created by the first call of `Instance` and forgotten when its node is
 * destroyed.
 */
#include "app/startup/FirstMeet.h"

#include "app/startup/CPUUseManager.h"
#include "app/startup/InitCommandQueue.h"
#include "app/startup/luapack/LoadLuaByZipMemoryStep.h"
#include "app/startup/luapack/LuaFirstUnPackStep.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "app/startup/screen/StartUpTemplates.h"
#include "app/startup/steps/ConfigSteps.h"
#include "app/startup/steps/EngineSteps.h"
#include "app/startup/steps/PreparationSteps.h"
#include "app/startup/update/CheckSteps.h"
#include "app/startup/update/DiffSteps.h"
#include "app/startup/update/DllHotLoaderStep.h"
#include "app/startup/update/LuaIntegralityCheck.h"
#include "app/startup/update/ReloadSteps.h"
#include "app/startup/update/ResourceSteps.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/core/LDebug.h"
#include "lua_api/app/CommonBridge.h"
#include "runtime/core/Clock.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/input/Input.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenText.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/facade/UIShowFacade.h"

namespace ZUroz {

static const runtime::Described<FirstMeet> describedFirstMeet;

namespace {

// The log is uploaded after so many frames with a touch within so many seconds.
constexpr int32_t kGestureFrames = 5;
constexpr double kGestureSeconds = 3;

void AppendCacheBuster(std::string& url) {
    // Appends "?" and the local time as fourteen digits, so the address differs from second to
    // second and a cache does not answer with an old copy. The address must not have a query yet.
    url += "?" + runtime::FormatLocalTime("yyyymmddhhmmss");
}

void LogLoaderConflict(const std::string& running, const std::string& refused) {
    runtime::Log::Error("FirstLoader冲突！正在加载" + running + "中，  无法加载：" + refused);
}

/// Adds the steps that update the scripts, in the form in which Lua is delivered.
void AddLuaUpdateSteps(InitCommandQueue& queue, bool isReload) {
    const std::string prefix = isReload ? "Reload " : "";
    // With separate files, updating and checking are two steps, coded 160000 and 161000 at the
    // start and 1060000 and 1061000 in a reload. The zip form does both in one step under the
    // first code.
    const int32_t code = isReload ? 1060000 : 160000;
    if (Global::isLoadLuaByDiscreteFile) {
        queue.AddCommand(prefix + "热更lua", std::make_shared<LuaDiffHotLoaderStep>(isReload), code);
        queue.AddCommand(prefix + "检测lua完整性", std::make_shared<LuaIntegralityCheckStep>(isReload), code + 1000);
    } else {
        queue.AddCommand(prefix + "热更lua并检测lua完整性", std::make_shared<LoadLuaByZipMemoryStep>(isReload), code);
    }
}

}  // namespace

FirstMeet::FirstMeet() : _initCmdQueue(std::make_shared<InitCommandQueue>()) {}

FirstMeet& FirstMeet::Instance() {
    // The screen is built on demand, so a call after `Unload` creates a new one and takes
    // `IsDestory` back.
    if (_Instance == nullptr) {
        IsDestory = false;
        _Instance = StartUpTemplates::MakeLoadingScreen().Get<FirstMeet>();
        _Instance->loadingview->PrepareMovie();
    }
    return *_Instance;
}

void FirstMeet::Wake() {
    loadingview->GetNode().SetActive(true);
}

void FirstMeet::Unload() {
    if (_Instance != nullptr) {
        // `_Instance` is not cleared here; `OnNodeDestroyed` does that.
        runtime::Destroy(&_Instance->GetNode());
    }
    IsDestory = true;
}

void FirstMeet::OnNodeDestroyed() {
    DisposeDownloads();
    // A screen that is no longer the current one must not clear the pointer to its successor, but
    // its own downloads are disposed in either case.
    if (_Instance == this) {
        _Instance = nullptr;
    }
}

// The runs -------------------------------------------------------------------------------------------------------

InitCommandQueue& FirstMeet::AbandonRun() {
    // An open dialog and running downloads belong to the old run and could call back into it, so
    // they go together with its steps. `OnComplete` is not set here; each run sets its own before
    // it starts.
    FirstAlert::Close();
    DisposeDownloads();
    _initCmdQueue->Clear();
    return *_initCmdQueue;
}

void FirstMeet::DoFirstMeet() {
    CLog::Info("CurrentCultureName:");  // The client always uses the invariant culture, whose name is empty.
    ClickStreamMgr::SendClickData(1);
    InitCommandQueue& queue = AbandonRun();
    queue.OnComplete = nullptr;  // The last step hands over to Lua.
    // Tasks queued on the manager wait for this call, and the Lua boot is among them.
    CPUUseManager::Instance->CPUFree();

    // The codes do not follow the sequence: 170000 stands before 130000, and 150000 and 180000 are
    // each used twice. Do not sort the steps by code.
    queue.AddCommand("数据中心下载", std::make_shared<CenterDataStep>(), InitProcessStep::kUnreported);
    queue.AddCommand("Game初始化", std::make_shared<InitGameStep>(), 110000);
    queue.AddCommand("buildconfig初始化", std::make_shared<InitBuildConfigStep>(), 120000);
    queue.AddCommand("lua首包解压", std::make_shared<LuaFirstUnPackStep>(), 170000);
    queue.AddCommand("审核版本配置", std::make_shared<VerConfigStep>(), 130000);
    queue.AddCommand("下载初始配置", std::make_shared<StartConfigStep>(), 140000);
    queue.AddCommand("热更DLL", std::make_shared<DllHotLoaderStep>(), 150000);
    queue.AddCommand("热更nlib", std::make_shared<NlibDiffHotLoaderStep>(), 150000);
    queue.AddCommand("引擎初始化", std::make_shared<InitEngineStep>(), 180000);
    // The scripts are updated before the Lua engine starts, so that it loads the new ones.
    AddLuaUpdateSteps(queue, false);
    queue.AddCommand("Lua引擎初始化", std::make_shared<InitLuaStep>(), 180000);
    queue.AddCommand("检测资源热更", std::make_shared<ResHotLoaderStep>(), 190000);
    queue.AddCommand("检测AB包", std::make_shared<CheckExtraPackageStep>(), 200000);
    queue.AddCommand("初始化Shader阶段", std::make_shared<InitShaderStep>(), 206000);
    queue.AddCommand("配置表延后初始化", std::make_shared<InitLazyCSVStep>(), 210000);
    queue.DoCommand();
}

void FirstMeet::ReCheckHotFix() {
    InitCommandQueue& queue = AbandonRun();
    ShowLoading("Investigating Hot patch, please wait.", true);
    // Unlike the first start, this run needs a completion callback, because it has no step that
    // boots Lua.
    queue.OnComplete = &CsCallLuaMgr::OffLineOpenLoginState;

    queue.AddCommand("审核版本配置", std::make_shared<VerConfigStep>(), 1120000);
    queue.AddCommand("下载初始配置", std::make_shared<StartConfigStep>(), 1130000);
    queue.AddCommand("热更DLL检测", std::make_shared<DllHotCheckStep>(), 1140000);
    queue.AddCommand("热更表格或资源检测", std::make_shared<CsvAndResCheckStep>(false), 1150000);
    queue.AddCommand("热更Lua检测", std::make_shared<LuaHotCheckStep>(), 1160000);
    queue.DoCommand();
}

void FirstMeet::DelayReloadProcess(bool serverExit) {
    isServerExit = serverExit;
    // Stopping the earlier timer means that several requests within the delay lead to one reload,
    // which uses the `serverExit` of the last.
    pendingReload.Stop();
    pendingReload = runtime::CallLater(this, 1, runtime::Bind<&FirstMeet::ReloadProcess>(this));
}

void FirstMeet::ReloadProcess() {
    CLog::Info("重加载流程开始");
    InitCommandQueue& queue = AbandonRun();
    ShowLoading("Reloading, please wait.", false, 1);
    queue.OnComplete = &CsCallLuaMgr::OffLineOpenLoginState;

    // Configuration and scripts are fetched again only after a server exit. Otherwise the reload
    // consists of the three steps below, with the scripts already present.
    if (isServerExit) {
        queue.AddCommand("Reload 审核版本配置", std::make_shared<VerConfigStep>(), 1030000);
        queue.AddCommand("Reload 下载初始配置", std::make_shared<StartConfigStep>(), 1040000);
        queue.AddCommand("Reload 热更资源检测", std::make_shared<CsvAndResCheckStep>(true), 1150000);
        AddLuaUpdateSteps(queue, true);
    }
    // Comes after any script update, so that the restarted Lua machine runs the updated scripts.
    queue.AddCommand("Reload lua数据清除，并重启lua虚拟机", std::make_shared<ReloadInitLuaStep>(isServerExit), 1170000);
    queue.AddCommand("Reload 清除所有UI界面", std::make_shared<ClearAllPanelStep>(), 1180000);
    queue.AddCommand("Reload lua配置初始化", std::make_shared<ReloadInitLazyCSVStep>(), 1190000);
    queue.DoCommand();
}

std::optional<std::string> FirstMeet::FindFailure() {
    // An open dialog without a countdown counts as the failure and takes precedence over the
    // queue's own. One with a countdown is passed over.
    if (const FirstAlert* dialog = FirstAlert::Instance; dialog != nullptr && !dialog->HasCountdown()) {
        // Puts the text on one line. Removing the space after a line break first turns "a\n b"
        // into "a b"; the second replacement alone would leave two spaces.
        return runtime::text::Replace(runtime::text::Replace(dialog->lab_content->text, "\n ", "\n"), "\n", " ");
    }
    // Reads `_Instance` directly, because `Instance()` would create a screen just to answer the
    // question.
    return _Instance != nullptr ? _Instance->_initCmdQueue->FindFailure() : std::nullopt;
}

void FirstMeet::ShowFailure(const std::string& failure) {
    Instance().GetNode().SetActive(true);  // The scripts may have hidden the loading screen already.
    FirstAlert::Show("The game cannot start. Please restart it!\n" + failure, &PhoneInterface::RestartApplication);
}

// The screen -----------------------------------------------------------------------------------------------------

void FirstMeet::ShowLoading(std::string_view str, bool rateFull, float fakeTime) {
    loadingview->SetDesc(str);
    // A full bar needs the fake loader stopped first, so that it cannot move the bar again.
    // `fakeTime` matters only in the other case.
    if (rateFull) {
        loadingview->StopFakeLoader();
        loadingview->SetProgress(1);
    } else {
        loadingview->StartFakeLoader(fakeTime);
    }
    GetNode().SetActive(true);
    loadingview->ShowConfiguredStyle();
}

void FirstMeet::HideView(float delayHide) {
    // Does nothing for a screen that is hidden already or has been replaced.
    if (_Instance == this && GetNode().Active()) {
        runtime::StartRoutine(this, Hide(delayHide));
    }
}

runtime::Steps FirstMeet::Hide(float delay) {
    co_yield runtime::Seconds(delay);
    // The delay is a minimum: a movie that is still pending keeps the screen up, and is asked
    // again each frame.
    while (loadingview->IsMoviePending()) {
        co_yield runtime::NextFrame();
    }
    GetNode().SetActive(false);
    loadingview->HideLoadingMovie();
}

void FirstMeet::UnPackErrorAlert() {
    // Both callbacks are this function itself, so either answer opens the dialog again.
    FirstAlert::Show("Failure to extract. Please restart the game!", &UnPackErrorAlert, &UnPackErrorAlert);
}

void FirstMeet::AlertNeedHotFix(FirstAlertCallback onOk) {
    FirstAlert::Show(
        "There is a new update. After restarting the game, the update will start.\n"
        "Would you like to proceed with the update right now?\n"
        "Upon confirmation, the game will be closed.",
        std::move(onOk));
}

void FirstMeet::Update() {
    // The failure is tested every frame, so the dialog waits until no other is open and is not
    // stacked on itself.
    if (luaBridge::UIShowFacade::HasRootFailed() && FirstAlert::Instance == nullptr) {
        FirstAlert::Show("The user interface is missing or damaged. Please try again.",
                         &luaBridge::UIShowFacade::RetryRoot);
    }
    // Frames without a touch are skipped but do not reset the count. Once server selection has
    // been reached, the gesture no longer works.
    if (Global::HasEnterSelectServer() || runtime::Input::Touches().empty()) {
        return;
    }
    const double now = runtime::Time::Real();
    // The window runs from its first counted touch and is not extended by later ones. Frames are
    // counted, not taps, so a finger held for five frames is enough. After an upload the count
    // restarts at 0, and the next needs five more.
    if (now - firstTouch > kGestureSeconds) {
        touchCount = 1;
        firstTouch = now;
    } else if (++touchCount >= kGestureFrames) {
        touchCount = 0;
        firstTouch = now;
        LightQz::LDebug::Log("UpdateLoadClientCLog");
        luaBridge::CommonBridge::UpdateLoadClientCLog();
    }
}

// The loader -----------------------------------------------------------------------------------------------------

void FirstMeet::StartLoader(std::string url, OnFirstLoaderHandler handler, int32_t timeout, bool addRandom,
                            ListedFile listed) {
    loadingview->StopFakeLoader();
    if (const auto running = GetCurLoadingUrl()) {
        // A refused request is only logged; its handler is not called.
        LogLoaderConflict(*running, url);
        return;
    }
    if (addRandom) {
        AppendCacheBuster(url);
    }
    // The address is kept with its time suffix, so a later conflict message names exactly what was
    // requested.
    webRequestUrl = std::move(url);
    runtime::Log::Information("FirstLoader StartLoader：" + webRequestUrl);
    webRequest = Download(webRequestUrl, std::move(handler), timeout, std::move(listed));
}

void FirstMeet::StartLoaderWithMultiRequest(std::vector<std::string> urls, const OnFirstLoaderHandler& handler,
                                            int32_t timeout, bool addRandom) {
    if (const auto running = GetCurLoadingUrl()) {
        std::string refused;
        for (const std::string& url : urls) {
            refused += (refused.empty() ? "" : ", ") + url;
        }
        LogLoaderConflict(*running, refused);
        return;
    }
    webRequestUrls = std::move(urls);
    // The engaged optional is what marks a batch as running, even if the list of addresses is
    // empty.
    webRequests.emplace();
    // Iterates by reference so that the suffix ends up in `webRequestUrls` too. Each download gets
    // its own copy of the handler.
    for (std::string& url : webRequestUrls) {
        if (addRandom) {
            AppendCacheBuster(url);
        }
        runtime::Log::Information("StartLoaderWithMultiRequest=" + url);
        webRequests->push_back(Download(url, handler, timeout));
    }
}

std::shared_ptr<NativeWebRequestDecorator> FirstMeet::Download(const std::string& url, OnFirstLoaderHandler handler,
                                                               int32_t timeout, ListedFile listed) {
    // Allows three tries' worth of retries for each configured CDN address: two addresses give 6.
    const auto retries = 3 * static_cast<int32_t>(BuildConfig::GetCDNUrlByAreaType().size());
    std::shared_ptr<NativeWebRequestDecorator> download = NativeWebRequestDecorator::Get(url, retries, timeout);
    // Set before the routine starts, so that the request has it from its first step.
    download->listed = std::move(listed);
    runtime::StartRoutine(this, download->SendWebRequest(std::move(handler)));
    return download;
}

std::optional<std::string> FirstMeet::GetCurLoadingUrl() const {
    // A single download stops counting once it is done. A batch counts until it is disposed, even
    // when all its downloads have finished, so `ClearLoader` has to follow it before the next
    // request.
    if (webRequest != nullptr && !webRequest->IsDone()) {
        return webRequestUrl;
    }
    if (webRequests) {
        // An empty batch still has to report something, since no value would mean that the loader
        // is free.
        return webRequestUrls.empty() ? "urlerror" : webRequestUrls.front();
    }
    return std::nullopt;
}

void FirstMeet::ClearLoader() {
    // The bar is filled only if there was something to clear, so a call on an idle loader leaves
    // the screen as it is.
    if (webRequest != nullptr || webRequests) {
        loadingview->SetProgress(1);
    }
    DisposeDownloads();
}

void FirstMeet::DisposeDownloads() {
    // Can be called repeatedly: what has been disposed is dropped at once, and a second call finds
    // nothing.
    if (webRequest != nullptr) {
        webRequest->Dispose();
        webRequest = nullptr;
    }
    if (webRequests) {
        for (const auto& download : *webRequests) {
            download->Dispose();
        }
        webRequests.reset();
        webRequestUrls.clear();
    }
}

void FirstMeet::Describe(runtime::TypeInfo<FirstMeet>& type) {
    // `Wake` uses `loadingview` without a null check, so the field has to be set by then.
    type.Name("ZUroz.Main.FirstMeet").Base<runtime::Behaviour>().Field("loadingview", &FirstMeet::loadingview);
}

}  // namespace ZUroz
