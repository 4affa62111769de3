#include "app/startup/update/ExtraPackageLoaderController.h"

#include <cmath>

#include "bridge/EngineBridge.h"
#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

bool ExtraPackageLoaderController::isDone() {
    return !BuildConfig::is_split_res || !IsExtraPackage;
}

void ExtraPackageLoaderController::StartExtraUpdate(int32_t /*successCallbackID*/,
                                                    luaBridge::CallbackId errorCallbackID) {
    runtime::Log::Information("StartExtraUpdate");
    const auto OnResUpdateErrHander = [errorCallbackID](const std::string& error) {
        CLog::Error("OnResUpdateErrHander :" + error);
        luaBridge::CallBackManager::CallStringDelegate(errorCallbackID, error);
    };
    Global::m_Engine->StartExtraUpdate(&OnResUpdateSuccessHandler, &OnResUpdateProgressHandler, OnResUpdateErrHander);
}

void ExtraPackageLoaderController::OnResUpdateProgressHandler(int32_t type, float progress, int32_t size, float speed) {
    // The version service never reports more than 0.99 for the pack.
    if (type == LightQz::VersionManager::TYPE_UNZIP && LightQz::GlobalConfig::s_bExtraPackDownloaded &&
        std::abs(progress - 0.99f) < 0.001f) {
        progress = 1;
    }
    curr_down_size = runtime::ToInt(progress * static_cast<float>(size));
    CsCallLuaMgr::ExtraPackageResUpdateProgressHandler(type, progress, size, speed);
}

void ExtraPackageLoaderController::OnResUpdateSuccessHandler() {
    runtime::Log::Information("OnResUpdateSuccessHandler");
    SetDone();
    CsCallLuaMgr::ExtraPackageResUpdateSuccessHandler();
}

}  // namespace ZUroz
