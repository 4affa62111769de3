#include "app/startup/update/ResourceSteps.h"

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "app/startup/screen/UpdateAlerts.h"
#include "app/startup/steps/ConfigSteps.h"
#include "app/startup/update/ExtraPackageLoaderController.h"
#include "bridge/EngineBridge.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/SettingBridge.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SefraSDKInterface.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/StartConfig.h"
#include "kernel/data/StringProxy.h"
#include "resources/update/VersionManager.h"
#include "resources/update/repair/RepairFiles.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace ZUroz {

using LightQz::VersionManager;
using luaBridge::SettingBridge;
using runtime::Log;
using runtime::Time;
using runtime::ToText;

namespace {

/// Reads the start configuration outside the queue.
class VersionReader : public StartConfigStep {
public:
    explicit VersionReader(runtime::Delegate<void()> onEnd) : m_onEnd(std::move(onEnd)) {}

private:
    void End() override { m_onEnd(); }

    const runtime::Delegate<void()> m_onEnd;
};

}  // namespace

// The resources --------------------------------------------------------------------------------------------------

void ResHotLoaderStep::Start() {
    if (BuildConfig::hotload) {
        DoCheck();
    } else {
        Finish();
    }
}

void ResHotLoaderStep::DoCheck() {
    FirstMeet::Instance().ShowLoading("Checking equipment status.", true);
    checkTime = Time::Real();
    Log::Information("hotfixResNames Length = 0");
    Log::Information("BuildConfig.downLoadResA = " + ToText(BuildConfig::downLoadResA));
    if (BuildConfig::downLoadResA) {
        Log::Information("SettingBridge localDowanLoadLog value = " +
                         SettingBridge::ReadValue(BuildConfig::downLoadResAKey));
    }
    bForceDownLoadResA = LightQz::IsBaseMissing();
    Log::Information("need ForceDownLoadResA = " + ToText(bForceDownLoadResA));
    Global::m_Engine->CheckResUpdate(Callback<&ResHotLoaderStep::OnCheckResUpdateHandler>(), {},
                                     StartConfig::resVersion, bForceDownLoadResA,
                                     Callback<&ResHotLoaderStep::OnResUpdateError>());
}

void ResHotLoaderStep::OnCheckResUpdateHandler(bool needUpdate, int32_t resVersion, int32_t size) {
    CLog::Info("检测资源热更新耗时 " + ToText(MillisecondsSince(checkTime)) + "毫秒  资源版本号：" +
               ToText(resVersion));
    new_res_version = resVersion;
    if (needUpdate) {
        ClickStreamMgr::SendClickData(190100);
        PhoneInterface::DotEvent("custom_loss", "check_update", "1");
        UpdateAlerts::ConfirmDownload(int64_t{size} * 1024, Callback<&ResHotLoaderStep::OnOk>());
    } else if (downloadTimes > 0) {
        PassFinish();
    } else {
        Finish();
    }
}

void ResHotLoaderStep::OnOk() {
    const bool first = downloadTimes++ == 0;
    if (first) {
        ClickStreamMgr::SendClickData(190200);
    }
    PhoneInterface::DotEvent("custom_loss", "start_update", "1");
    FirstMeet::Instance().ShowLoading("New cargo for the voyage is being brought aboard.", false, 2);
    Global::m_Engine->StartResUpdate(Callback<&ResHotLoaderStep::OnHotLoadOver>(),
                                     Callback<&ResHotLoaderStep::OnResUpdateProgressHandler>(),
                                     Callback<&ResHotLoaderStep::OnResUpdateError>());
    if (first) {
        Pass();
    }
}

void ResHotLoaderStep::OnResUpdateProgressHandler(int32_t progressType, float progress, int32_t size, float speed) {
    constexpr int32_t kMovieTag = 2;
    if ((StartConfig::tag & kMovieTag) != 0) {
        return;
    }
    FirstLoadingView& view = *FirstMeet::Instance().loadingview;
    if (progressType == VersionManager::TYPE_RELOAD) {
        view.SetDesc("Settings update in progress");
    } else if (progressType == VersionManager::TYPE_UNZIP) {
        view.SetDesc("Extracting compressed file");
    } else if (progress >= 1 || Time::Now() - _lastUpdateTime > 1) {
        const float downloaded = static_cast<float>(size) * progress / 1024, total = static_cast<float>(size / 1024);
        view.StopFakeLoader();
        view.SetDesc("Downloading resources:" + ToText(runtime::RoundToInt(speed)) + "KB/s(" +
                     runtime::ToFixed(downloaded, 2) + "MB / " + runtime::ToFixed(total, 2) + "MB)");
        _lastUpdateTime = Time::Now();
    }
    view.SetProgress(progress);
}

void ResHotLoaderStep::OnHotLoadOver() {
    if (BuildConfig::csv() < StartConfig::csvVersion) {
        BuildConfig::CacheNewCSVViersion(StartConfig::csvVersion);
    }
    if (bForceDownLoadResA) {
        LightQz::MarkBaseDownloaded(true);
    }
    BuildConfig::CacheNewResVersion(new_res_version);
    ClickStreamMgr::SendClickData(190300);
    PhoneInterface::DotEvent("custom_loss", "update_succeed", "1");
    PassFinish();
    if (SefraSDKInterface::IsKorea()) {
        Log::Information("adjust hot update");
        const bool isPartner = BuildConfig::hw_packageName == BuildConfig::partnerPackageName;
        SefraSDKInterface::SendAdjustEvent(isPartner ? BuildConfig::partnerUpdateEvent : BuildConfig::appUpdateEvent);
    }
}

void ResHotLoaderStep::OnResUpdateError(const std::string& error) {
    // An error that names a file of the client comes from the disk.
    const bool isInternetError = error.find(runtime::Files::PersistentFolder()) == std::string::npos;
    FirstAlert::Show(
        (isInternetError ? "There was a problem due to an internet error. " : "") + ("Resource update error: " + error),
        Callback<&ResHotLoaderStep::ReadVersionsAgain>(), {}, "Notice", "Try again");
}

void ResHotLoaderStep::ReadVersionsAgain() {
    std::make_shared<VersionReader>(Callback<&ResHotLoaderStep::OnVersionsRead>())->Start();
}

void ResHotLoaderStep::OnVersionsRead() {
    if (BuildConfig::luaVersion() != StartConfig::luaVersion) {
        ReAcvity();  // The resources of the release that the origin offers now do not fit the scripts that are running.
    } else {
        DoCheck();
    }
}

// The extra pack -------------------------------------------------------------------------------------------------

void CheckExtraPackageStep::Start() {
    if (!BuildConfig::hotload) {
        Finish();
    } else if (BuildConfig::DoneB || !BuildConfig::is_split_res) {
        ExtraPackageLoaderController::SetDone();
        Finish();
    } else {
        ClickStreamMgr::SendClickData(200100);
        Global::m_Engine->CheckExtraUpdate(LightQz::StringProxy::String2Int(BuildConfig::oriResVersion),
                                           Callback<&CheckExtraPackageStep::OnCheckResUpdate>(),
                                           StartConfig::resVersion);
    }
}

void CheckExtraPackageStep::OnCheckResUpdate(bool needed, int32_t resVersion, int32_t size, int32_t downloadedSize) {
    Log::Information("检测B包信息返回：" + ToText(needed) + " _ " + ToText(resVersion) + " _ " + ToText(size));
    ExtraPackageLoaderController::IsExtraPackage = needed;
    ExtraPackageLoaderController::res_version = resVersion;
    ExtraPackageLoaderController::packet_size = size;
    ExtraPackageLoaderController::curr_down_size = downloadedSize;
    ClickStreamMgr::SendClickData(200200);
    Finish();
}

}  // namespace ZUroz
