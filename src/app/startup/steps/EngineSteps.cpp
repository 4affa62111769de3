/*
 * Creates the engine, boots Lua, loads the shaders and finally lets the scripts open the login
 * screen. Control moves through callbacks: a step starts work, returns, and ends in a later
 * callback once the work is done. `Global::m_Engine` is the shared state, created by
 * `InitEngineStep` and used by the Lua step and the last step, which is why those wait for it
 * directly or through one another. Failures that a callback cannot report are kept by the step and
 * handed out by `FindFailure`.
 */
#include "app/startup/steps/EngineSteps.h"

#include "app/net/MessageManager.h"
#include "app/startup/CPUUseManager.h"
#include "app/startup/FirstMeet.h"
#include "app/startup/Game.h"
#include "app/startup/GameImpl.h"
#include "app/voice/VoiceSingleton.h"
#include "bridge/EngineBridge.h"
#include "data/shader/ShaderManager.h"
#include "host/config/BuildConfig.h"
#include "host/config/SettingBridge.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/StartConfig.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "lua_api/login/OriginSceneManager.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/debug/BridgeDebuger.h"
#include "script/state/LuaSingleton.h"
#include "ui/language/LanguageSingleton.h"

namespace ZUroz {
namespace {

// Only the presence of the version file in the writable folder is checked, not its content.
bool HasInstalledUpdate() {
    return runtime::Files::Exists(LightQz::ResInfo::s_writablePath + LightQz::VersionManager::kVersionFile);
}

}  // namespace

using LightQz::DataConfig;
using LightQz::EngineBridge;
using LightQz::GlobalConfig;
using LightQz::LoadProcess;
using LightQz::LuaSingleton;
using runtime::Time;
using runtime::ToText;

// The engine -----------------------------------------------------------------------------------------------------

void InitEngineStep::Start() {
    GlobalConfig::s_EngineMode = 0;
    GlobalConfig::s_bOpenFastCsvRead = true;
    // `InitShaderStep::Start` reads this mode again. While it is off, the shader bundle is really
    // loaded.
    GlobalConfig::SetUseDevelop(false);
    luaBridge::BridgeDebuger::EnableLog = false;
    GlobalConfig::s_CsvDataLoadByMainThread = false;
    GlobalConfig::s_PlatformFlash = false;
    GlobalConfig::s_bUILabelBoldNotUseSystem = false;
    LightQz::RenderConfig::CameraHeight = 5;
    // `InitLazyCSVStep::Start` decides by this flag whether the engine has to load the tables
    // itself.
    GlobalConfig::s_UseLuaScript = Game::Instance->UseLuaScript;

    // The text is drawn once before the frame in which the services are created.
    FirstMeet::Instance().ShowLoading("Raise the sails and set sail. You will soon pass through the Talo sea.", false,
                                      5);
    CallAfter(runtime::NextFrame(), Callback<&InitEngineStep::StartEngine>());
}

void InitEngineStep::StartEngine() {
    CreateEngine();
    OriginLoad::OriginSceneManager::GetIns().Init(&Game::Instance->GetNode());
    // The step passes as soon as the engine exists, not when it is ready. Steps that begin now
    // find `Global::m_Engine` set, but must not expect a loaded catalogue.
    Pass();
    WatchEngine();
}

void InitEngineStep::WatchEngine() {
    // The watch ends by itself once the engine is up or has been taken away.
    if (GlobalConfig::s_EngineInited || Global::m_Engine == nullptr) {
        return;
    }
    if (std::optional<std::string> failure = Global::m_Engine->FindStartUpFailure()) {
        // An installed update should not have to be downloaded again because of a single failed read.
        const bool triesAgain = !std::exchange(m_hasTriedAgain, true) && HasInstalledUpdate();
        if (!triesAgain && (std::exchange(m_hasFallenBack, true) || !Global::m_Engine->DiscardUpdatedResources())) {
            // Nothing is scheduled after this. The stored text reaches the outside through
            // `FindFailure`.
            m_engineFailure = std::move(failure);
            return;
        }
        runtime::Log::Error(*failure + (triesAgain ? " It tries again."
                                                   : " The resource updates are discarded, and it starts on the "
                                                     "package's catalogue."));
        // The failed engine is cleared before its successor is built, so the two are never set
        // together.
        GameImpl::Instance().SetEngine(nullptr);
        LightQz::AnimationCsv::Reset();  // The new engine may start on another catalogue.
        CreateEngine();
    }
    // This also runs after a restart, so the new engine is watched in the same way.
    CallAfter(runtime::NextFrame(), Callback<&InitEngineStep::WatchEngine>());
}

void InitEngineStep::CreateEngine() {
    // The clock restarts with each engine, so the logged duration leaves out failed attempts.
    engineInitTime = Time::Real();
    GameImpl::Instance().SetEngine(EngineBridge::Make<LightQz::EngineBridge_mobile>(
        true, true, std::make_shared<LoadProcess>(), std::make_shared<LoadProcess>(),
        Callback<&InitEngineStep::OnEngineInitOK>()));

    EngineBridge& engine = *Global::m_Engine;
    // The services are added between this call and `EndAddSingleton`. A new one belongs inside
    // this pair, initialised before it is added, as the voice service is.
    engine.BeginAddSingleton();
    const runtime::Rect safeArea = SafeAreaUtils::Get();
    engine.SetPhoneSafeArea(safeArea.x, safeArea.y, safeArea.width, safeArea.height);
    VoiceSingleton::Inst()->Init(Game::Instance->GetNode());
    engine.AddSingleton(VoiceSingleton::Inst());
    ChooseLanguage();
    engine.EndAddSingleton();
    MessageManager::Inst();
}

void InitEngineStep::ChooseLanguage() {
    // The list comes from the start configuration, which is why the step waits for
    // `StartConfigStep`. Without a list, the language settings are left alone.
    if (StartConfig::language.empty()) {
        return;
    }
    LightQz::LanguageSingleton& languages = *LightQz::LanguageSingleton::Inst;
    languages.SetShowLangs(StartConfig::language);
    std::string language = luaBridge::SettingBridge::ReadValue("Language");
    // A stored choice wins over the default. The default is written back, so the next start finds
    // it as the stored one.
    if (language.empty()) {
        language = languages.GetDefaultLanguage();
        if (language.empty()) {
            return;
        }
        luaBridge::SettingBridge::SetValue("Language", language);
    }
    LightQz::LDebug::Error("当前语言：" + language);  // It is logged as an error so that it always appears.
    languages.SetCurLanguage(language);
}

void InitEngineStep::OnEngineInitOK() {
    CLog::Info("引擎初始化耗时 " + ToText(MillisecondsSince(engineInitTime)) + "毫秒");
    PassFinish();
}

std::optional<std::string> InitEngineStep::FindFailure() const {
    // An error from the base class takes precedence. Otherwise the result stays empty until
    // `WatchEngine` gives up.
    const std::optional<std::string> error = InitProcessStep::FindFailure();
    return error ? error : m_engineFailure;
}

// Lua ------------------------------------------------------------------------------------------------------------

InitLuaStep::InitLuaStep() : InitProcessStep(eInitStep::InitLuaStep) {
    // The steps to wait for depend on how the scripts are delivered, as separate files or as an
    // archive in memory, so they are chosen at run time instead of in the initialiser.
    if (Global::isLoadLuaByDiscreteFile) {
        prestage = {eInitStep::InitEngineStep, eInitStep::LuaFirstUnPackStep, eInitStep::LuaDiffHotLoaderStep};
    } else {
        prestage = {eInitStep::InitEngineStep, eInitStep::LoadLuaByZipMemoryStep};
    }
}

void InitLuaStep::Start() {
    Pass();
    FirstMeet::Instance().ShowLoading("Checking equipment status.", false, 5);
    engineInitTime = Time::Real();
    // The three parts build on each other and must run in this order: the reboot begins, the
    // tables are registered, and the reboot ends.
    CPUUseManager::Instance->AddTask(Callback<&InitLuaStep::DoInitLua1>(), true);
    CPUUseManager::Instance->AddTask(Callback<&InitLuaStep::DoInitLua2>(), true);
    CPUUseManager::Instance->AddTask(Callback<&InitLuaStep::DoInitLua3>(), true);
}

void InitLuaStep::DoInitLua1() {
    Global::Init();
    LuaSingleton::Inst->ReBoot_Begin();
    LogTime(1);
}

void InitLuaStep::DoInitLua2() {
    // If a module raised an event while it was loading, the tables were fetched before all of them existed.
    CsCallLuaMgr::RegLuaTable();
    luaBridge::CallBackManager::RegLuaTable();
    CsCallLuaMgr::LuaGlobalinit();
    LogTime(2);
}

void InitLuaStep::DoInitLua3() {
    LuaSingleton::Inst->ReBoot_End();
    LogTime(3);
    // The callback manager joins the engine only after its Lua tables were registered in the
    // second part and the reboot has ended.
    Global::m_Engine->AddSingleton(&luaBridge::CallBackManager::Inst());
    LogTime(4);
    PassFinish();
}

void InitLuaStep::LogTime(int32_t part) const {
    // The time counts from `Start`, not from the previous part. If part 1 logs 200 and part 2 logs
    // 500, the second took about 300 ms, including any wait between the tasks.
    CLog::Info("Lua引擎初始化耗时" + ToText(part) + " " + ToText(MillisecondsSince(engineInitTime)) + "毫秒");
}

// Shaders --------------------------------------------------------------------------------------------------------

void InitShaderStep::Start() {
    LightQz::ShaderManager::Inst->PreLoadShader();
    FirstMeet::Instance().ShowLoading("Raise the sails and set sail...", false, 0.3f);
    // In this mode no bundle is requested, and the step finishes within `Start`.
    if (GlobalConfig::UseDevelop()) {
        OnLoaded();
        return;
    }
    CLog::InfoU("InitShaderStep start");
    // The step holds the use, so the callback must not hold the step before the load ends.
    m_shaders.Request(
        DataConfig::s_LoadShaderID,
        [this](bool loaded) {
            // After a failed load the step does not finish. `FindFailure` reports the loss
            // instead.
            if (loaded) {
                Callback<&InitShaderStep::OnLoaded>()();
            }
        },
        2, 0, 4);
}

void InitShaderStep::OnLoaded() {
    LightQz::DropItemHandler::Initialization();
    LightQz::LDebug::Log("ObjectSingleton: OnEngineInitedAndProLoadResLoaded");
    CLog::InfoU("InitShaderStep OnLoaded");
    Finish();
}

std::optional<std::string> InitShaderStep::FindFailure() const {
    const std::optional<std::string> error = InitProcessStep::FindFailure();
    // Both checks are needed: a load that is still running is not loaded either, but it is no
    // failure.
    if (!error && m_shaders.HasEnded() && !m_shaders.IsLoaded()) {
        return "The shaders (resource " + ToText(DataConfig::s_LoadShaderID) + ") are missing or damaged.";
    }
    return error;
}

// The hand-over --------------------------------------------------------------------------------------------------

void InitLazyCSVStep::Start() {
    FirstMeet::Instance().ShowLoading("Raise the sails and set sail...", false, 3);
    engineInitTime = Time::Real();
    // With Lua scripts the engine's own table loading is skipped, and the second half runs at once
    // as if it had succeeded.
    if (GlobalConfig::s_UseLuaScript) {
        OnResUpdateStepFinish(true);
    } else {
        Global::m_Engine->LazyLoadCsv(Callback<&InitLazyCSVStep::OnResUpdateStepFinish>());
    }
}

void InitLazyCSVStep::OnResUpdateStepFinish(bool success) {
    if (!success) {
        runtime::Log::Error("LazyLoadCsv配置表加载失败！");
        return;
    }
    // The order matters from here on. Lua is told that the tables are ready only after they are
    // initialised, and the login screen opens only after Lua has heard that the engine is up and
    // has set up its components.
    Global::m_Engine->LazyInitCsv();
    CsCallLuaMgr::LuaGlobalSetCSVInited(true);
    CLog::Info("配置表初始化耗时 " + ToText(MillisecondsSince(engineInitTime)) + "毫秒");
    BuildConfig::UpdateVersionStr();
    Global::m_Engine->UseLogicCheck(false);
    CsCallLuaMgr::LuaGlobalSetEngineInit(true);
    CsCallLuaMgr::LuaGlobalinitComponnent();
    CsCallLuaMgr::UIShowMgrInstOpenLogin();
    SetSkillTime();
    CsCallLuaMgr::LuaGlobalSetShouldLockMsg(false);
    // This is set after the login screen was requested and the message lock lifted, so code that
    // sees it finds the hand-over done.
    Game::EngineStart = true;
    Finish();
}

void InitLazyCSVStep::SetSkillTime() {
    constexpr float kMinEventSeconds = 0.33f;
    for (const auto& node : LightQz::AnimationEventNode::s_AllAnimationNodes) {
        // The list may contain empty entries, which are skipped.
        if (node != nullptr) {
            Global::m_Engine->SetMinAnimationTimeByEvent(node->m_AnimEventID, kMinEventSeconds);
        }
    }
}

}  // namespace ZUroz
