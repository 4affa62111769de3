#include "lua_api/app/CommonBridge.h"

#include "app/net/PoolMessageManage.h"
#include "app/net/TestUtilManager.h"
#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "host/util/Global.h"
#include "kernel/app/EventMgr.h"
#include "lua_api/login/ActionController.h"
#include "lua_api/login/OriginSceneManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"
#include "script/state/LuaSingleton.h"
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge {

using ZUroz::CLog;
using ZUroz::FirstMeet;

namespace {

void PreLoadUIResByName(const std::string& uiName) {
    LightQz::UIObjectSingleton::Require().PreLoadUIResByName(
        uiName, [](runtime::Object*, int32_t, const runtime::Value&) {}, 0);
}

void UpdateBillBoardCamera(uint32_t handle) {
    const OriginLoad::ActionController* controller = OriginLoad::OriginSceneManager::GetIns().GetActionController();
    if (controller == nullptr) {
        return;
    }
    if (auto* display = runtime::Required(LightQz::ObjectSingleton::Inst).GetDisplayObject(handle)) {
        display->SetBillBoardCamera(controller->selectRoleCamera.Get());
    }
}

ZUroz::EventMgr& RequireEventMgr() {
    if (ZUroz::EventMgr::Inst == nullptr) {
        throw runtime::NullReferenceError("The event bus is not running.");
    }
    return *ZUroz::EventMgr::Inst;
}

void RaiseEventForLua(std::string_view name, const runtime::Value& value) {
    RequireEventMgr().RaiseEvent(name, value);
}

}  // namespace

void CommonBridge::ShowFirstLoading(std::string_view text) {
    FirstMeet::Instance().ShowLoading(text, false, 2);
}

void CommonBridge::HideFirstLoading(float delay) {
    if (!FirstMeet::IsDestory) {
        FirstMeet::Instance().HideView(delay);
    }
}

void CommonBridge::UnloadFirstLoading() {
    FirstMeet::Unload();
    ZUroz::Global::SetHasEnterSelectServer(true);
}

void CommonBridge::ClearLuaCache() {
    FirstMeet::Instance().ShowLoading("Restoring...", true);
    ZUroz::LuaDiffHelper::ClearLuaCache();
}

void CommonBridge::ClearGameRes() {
    CLog::InfoU("ClearGameRes");
    FirstMeet::Instance().ShowLoading("Restoring. Please wait a moment...", true);
    const std::string writePath = ZUroz::BuildConfig::GetWritePath();
    CLog::Info("writePath = " + writePath);
    // The version goes first, so that a start after a kill does not trust the remaining files.
    const std::string versionFile = writePath + "/res_version.Qz";
    if (runtime::Files::Delete(versionFile)) {
        CLog::Info("Delete = " + versionFile);
    }
    CLog::Dispose();
    ZUroz::FileUtils::DeletePath(writePath);
    CLog::Info("The writable folder has been cleared.");
    ZUroz::FirstAlert::Show(
        "Restoration complete. Please run the game again. (Upon confirmation, the game will be closed.)",
        [] { runtime::CallLater(&FirstMeet::Instance(), 1, &ZUroz::PhoneInterface::RestartApplication); });
}

void CommonBridge::LuaDoFile(std::string_view fileName) {
    if (LightQz::LuaSingleton::Inst == nullptr) {
        throw runtime::NullReferenceError("Lua is not running.");
    }
    LightQz::LuaSingleton::Inst->DoFile(fileName);
    runtime::Log::Information("执行LuaDoFile " + std::string(fileName));
}

void CommonBridge::Reset() {
    TesmorGlobalStr.clear();
    isUploadingLog = false;
    textLoadDic.clear();
}

const runtime::lua::Module kCommonBridgeModule =
    runtime::lua::Module("luaBridge.EngineBridge.CommonBridge")
        .Function("ShowFirstLoading", &CommonBridge::ShowFirstLoading)
        // (seconds): hides the loading screen after this time.
        .Function("HideFirstLoading", &CommonBridge::HideFirstLoading)
        // Removes the loading screen for good.
        .Function("UnloadFirstLoading", &CommonBridge::UnloadFirstLoading)
        // Looks for an update when the player returns to the login screen.
        .Function("ReCheckHotFix", [] { FirstMeet::Instance().ReCheckHotFix(); })
        // Restarts the scripts after a second. If the game server has closed, the scripts are updated first.
        .Function("ReloadProcess", [](bool isServerExit) { FirstMeet::Instance().DelayReloadProcess(isServerExit); })
        // Takes the name of a UI template.
        .Function("PreLoadUIResByName", &PreLoadUIResByName)
        // Turns the name and the other billboards of a display towards the camera of the login scene.
        .Function("UpdateBillBoardCamera", &UpdateBillBoardCamera)
        // Asks the player to restart the client, which verifies the downloaded scripts at each start.
        .Function("ClearLuaCache", &CommonBridge::ClearLuaCache)
        // Deletes everything that was downloaded or stored, and asks for a restart too.
        .Function("ClearGameRes", &CommonBridge::ClearGameRes)
        .Function("LuaDoFile", &CommonBridge::LuaDoFile)
        // Switches a listener for test tools on or off.
        .Function("InitTestUtil", [] { ZUroz::TestUtilManager::Instance().Init(); })
        // Loads the stored schema of the messages. The scripts call it before they connect.
        .Function("InitData", &ZUroz::PoolMessageManage::InitData)
        // Switches the click-stream batch on or off.
        .Function("SetIsSend2BSD", &ZUroz::ClickStreamMgr::SetIsSend2BSD)
        // Reports a step of the player to the click-stream service.
        .Function("AppedClickStream", [](int32_t code) { ZUroz::ClickStreamMgr::AppedClickStream(code); })
        // These raise an event of the client.
        .Function("LuaCallCSEvent", &RaiseEventForLua)
        .Function("LuaCallCSEventString", &RaiseEventForLua)
        .Function("LuaCallCSEventInt",
                  [](std::string_view name, int32_t value) { RequireEventMgr().RaiseEventInt(name, value); });

}  // namespace luaBridge
