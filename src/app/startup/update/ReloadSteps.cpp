#include "app/startup/update/ReloadSteps.h"

#include "app/net/MessageManager.h"
#include "app/startup/CPUUseManager.h"
#include "app/startup/FirstMeet.h"
#include "app/util/ChatCacheUtil.h"
#include "bridge/EngineBridge.h"
#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/config/GlobalConfig.h"
#include "lua_api/engine/cutscenes/CutSceneBridgeManager.h"
#include "lua_api/engine/display/DisplayBridgeManager.h"
#include "lua_api/engine/drag/DragBridgeManager.h"
#include "lua_api/engine/drag/RoundRotateBridgeManager.h"
#include "lua_api/engine/touch/TouchStateBridgeManager.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "resources/download/PackageManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/state/LuaSingleton.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/input/UIGlobaleEventManager.h"

namespace ZUroz {

using LightQz::GlobalConfig;
using LightQz::LuaSingleton;
using luaBridge::CallBackManager;
using runtime::ToText;

// The reload -----------------------------------------------------------------------------------------------------

ReloadInitLuaStep::ReloadInitLuaStep(bool isServerExit) : InitProcessStep(eInitStep::ReloadInitLuaStep) {
    if (isServerExit) {
        prestage = {Global::isLoadLuaByDiscreteFile ? eInitStep::LuaIntegralityCheckStep
                                                    : eInitStep::LoadLuaByZipMemoryStep};
    }
}

void ReloadInitLuaStep::Start() {
    FirstMeet::Instance().ShowLoading("Restarting lua engine ", false, 5);
    Global::isReStartLuaSingleton = false;
    CLog::Info("Reload Lua引擎重启开始");
    luaBridge::CutSceneBridgeManager::Clear();
    CsCallLuaMgr::LuaGlobalResetData();
    LuaSingleton::Inst->UnInitSingleton();
    // What the old scripts leave behind goes before the new ones start, because these may load screens and add handlers
    // as soon as they are initialised. `CallBackManager` drops the events for the old callbacks.
    luaBridge::UIShowFacade::inst()->ClearAllData();
    luaBridge::UIResFacade::DestroyAllObject();
    luaBridge::DisplayBridgeManager::DeleteAll();
    LightQz::DropItemHandler::Reset();
    LightQz::DropItemHandler::Initialization();
    luaBridge::DragBridgeManager::Clear();
    luaBridge::RoundRotateBridgeManager::Clear();
    luaBridge::TouchStateBridgeManager::ClearAllCallBackId();
    LightQz::UIGlobaleEventManager::s_onButtonPress.Clear();
    ChatCacheUtil::ClearCache();  // The new scripts have to load the conversations again.
    engineInitTime = runtime::Time::Real();
    CPUUseManager::Instance->AddTask(Callback<&ReloadInitLuaStep::DoInitLua1>(), true);
    CPUUseManager::Instance->AddTask(Callback<&ReloadInitLuaStep::DoInitLua2>(), true);
    CPUUseManager::Instance->AddTask(Callback<&ReloadInitLuaStep::DoInitLua3>(), true);
}

void ReloadInitLuaStep::DoInitLua1() {
    LuaSingleton::Inst->ReBoot_Begin();
    LogTime(1);
}

void ReloadInitLuaStep::DoInitLua2() {
    CLog::Info("Reload配置数据清除, 重新加载LuaTable");
    CsCallLuaMgr::RegLuaTable();
    CallBackManager::RegLuaTable();
    CsCallLuaMgr::LuaGlobalinit();
    LogTime(2);
}

void ReloadInitLuaStep::DoInitLua3() {
    LuaSingleton::Inst->ReBoot_End();
    LogTime(3);
    Global::m_Engine->AddSingleton(&CallBackManager::Inst());
    LogTime(4);
    CLog::Info("Reload Lua引擎重启结束");
    Global::isReStartLuaSingleton = true;
    Finish();
}

void ReloadInitLuaStep::LogTime(int32_t part) const {
    CLog::Info("Reload Lua引擎初始化耗时" + ToText(part) + " " + ToText(MillisecondsSince(engineInitTime)) + "毫秒");
}

void ClearAllPanelStep::Start() {
    FirstMeet::Instance().ShowLoading("Checking equipment status.", false, 5);
    CLog::Info("Reload 卸载所有UI界面");
    Finish();
}

void ReloadInitLazyCSVStep::Start() {
    FirstMeet::Instance().ShowLoading("Initializing lua configuration...", false, 3);
    CLog::Info("Reload 重新加载uiroot等数据");
    CsCallLuaMgr::LuaGlobalSetCSVInited(true);
    CsCallLuaMgr::LuaGlobalSetEngineInit(true);
    CsCallLuaMgr::LuaGlobalinitComponnent();
    CsCallLuaMgr::UIShowMgrInstOpenLogin();
    CsCallLuaMgr::LuaGlobalSetShouldLockMsg(false);
    BuildConfig::UpdateVersionStr();
    Finish();
}

// The boot from the package's scripts ----------------------------------------------------------------------------

void ReBootLuaStep::Start() {
    if (GlobalConfig::s_UseLuaScript) {
        LightQz::PackageManager::Inst->CheckUnpackLua(BuildConfig::Is64(), Callback<&ReBootLuaStep::OnUnpackCall>());
    } else {
        Finish();
    }
}

void ReBootLuaStep::OnUnpackCall(bool available) {
    if (available) {
        ReBootLua();
    } else {
        runtime::Log::Error("解析Lua首包失败！");
    }
}

void ReBootLuaStep::ReBootLua() {
    Global::m_Engine->EndAddSingleton();
    LuaSingleton::Inst->ReBoot_Begin();
    CsCallLuaMgr::LuaGlobalinit();
    LuaSingleton::Inst->ReBoot_End();
    Global::m_Engine->AddSingleton(&CallBackManager::Inst());
    MessageManager::Inst();
    Finish();
}

bool ReBootLuaStep::IsLuaInitOk() {
    return !GlobalConfig::s_UseLuaScript || LuaSingleton::CurrentState() != nullptr;
}

}  // namespace ZUroz
