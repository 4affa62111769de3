#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/startup/screen/FirstAlert.h"
#include "host/util/NativeWebRequestDecorator.h"
#include "runtime/scene/Component.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

class FirstLoadingView;
class InitCommandQueue;

/// The controller of the loading screen and the driver of the start-up. It owns the step queue and fills it, and it
/// runs the steps' downloads. The steps, `GameImpl` and the Lua bridges reach it through `Instance`.
class FirstMeet : public runtime::Behaviour {
public:
    FirstMeet();

    /// Creates the controller from the template "FirstMeet" if there is none.
    static FirstMeet& Instance();
    /// Destroys the controller with its queue, routines, downloads and dialog. Lua does so at server selection.
    static void Unload();
    /// True from `Unload` until a new controller is created.
    static inline bool IsDestory = false;

    /// Builds and starts the run of the first start.
    void DoFirstMeet();
    /// Checks the origin for newer versions when the player returns to the login screen. A newer one needs a restart.
    /// Otherwise the run ends in Lua's `LoginManager.CheckFinishOnLogin`.
    void ReCheckHotFix();
    /// Calls `ReloadProcess` after one second. A further call in this second replaces the first.
    void DelayReloadProcess(bool serverExit);
    /// Replaces the Lua state and the UI, opens the login screen and ends like `ReCheckHotFix`. If the game server has
    /// closed, the scripts are updated first.
    void ReloadProcess();
    /// Describes why the run cannot go on by itself: a dialog waits for the player, or a step is stuck.
    static std::optional<std::string> FindFailure();
    /// Shows such a failure, for which no dialog is open. The dialog's button restarts the application.
    static void ShowFailure(const std::string& failure);

    /// Shows the loading screen with a full bar, or else with a bar that fills within `fakeTime` seconds.
    void ShowLoading(std::string_view str, bool rateFull, float fakeTime = 0);
    /// Hides the loading screen after so many seconds, but not before its movie has played once.
    void HideView(float delayHide);

    /// Shows a dialog that returns until the player restarts the application.
    static void UnPackErrorAlert();
    static void AlertNeedHotFix(FirstAlertCallback onOk);

    // The loader runs one download, or one group of parallel downloads, at a time; a further one is logged and dropped.
    // Each is retried on the other resource servers before the handler receives its last request, failed or not.
    // `timeout` is in seconds, and `addRandom` appends the time to the address, so that no cache answers.
    void StartLoader(std::string url, OnFirstLoaderHandler handler, int32_t timeout, bool addRandom,
                     ListedFile listed = {});
    void StartLoaderWithMultiRequest(std::vector<std::string> urls, const OnFirstLoaderHandler& handler,
                                     int32_t timeout, bool addRandom);
    /// Ends all downloads and fills the bar. A step calls it when it has its answer; the handler itself may.
    void ClearLoader();

    void Update() override;

    static void Describe(runtime::TypeInfo<FirstMeet>& type);

    runtime::Ref<FirstLoadingView> loadingview;
    /// The single download. The loading view shows its progress.
    std::shared_ptr<NativeWebRequestDecorator> webRequest;

private:
    void Wake() override;
    void OnNodeDestroyed() override;

    /// Ends the previous run with its download and dialog, which would hold up the next one. Returns the empty queue.
    InitCommandQueue& AbandonRun();
    runtime::Steps Hide(float delay);
    std::shared_ptr<NativeWebRequestDecorator> Download(const std::string& url, OnFirstLoaderHandler handler,
                                                        int32_t timeout, ListedFile listed = {});
    void DisposeDownloads();
    /// The address of the download that blocks the loader, if there is one.
    std::optional<std::string> GetCurLoadingUrl() const;

    static inline FirstMeet* _Instance = nullptr;

    std::shared_ptr<InitCommandQueue> _initCmdQueue;
    runtime::Routine pendingReload;
    bool isServerExit = false;  // of the pending reload
    std::string webRequestUrl;
    std::optional<std::vector<std::shared_ptr<NativeWebRequestDecorator>>> webRequests;
    std::vector<std::string> webRequestUrls;
    // The gesture that uploads the log.
    int32_t touchCount = 0;
    double firstTouch = 0;
};

}  // namespace ZUroz
