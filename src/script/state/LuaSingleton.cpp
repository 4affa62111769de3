#include "script/state/LuaSingleton.h"

#include <algorithm>

#include "kernel/app/EventMgr.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/core/SingletonManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "script/arrays/LuaJitArrAccess.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/loader/LuaResLoader.h"
#include "script/state/LuaClassPreload.h"

namespace LightQz {
namespace {

void LogBootTime(std::string_view text) {
    LDebug::Log(text, static_cast<float>(runtime::Time::Real()), {}, 1);
}

/// The loader finds "Core.Main.LuaGlobal" under "Core/Main/LuaGlobal", as the package lists it.
std::string PathOfModule(std::string_view module) {
    return runtime::text::Replace(module, ".", "/");
}

std::optional<std::string> ReadScript(std::string_view path) {
    const auto bytes = LuaFileUtils::Instance().ReadFile(path);
    if (!bytes) {
        return std::nullopt;
    }
    constexpr uint8_t kBytecodeMark = 0x1B;
    const auto isBinary = [](uint8_t byte) { return byte < '\t' || (byte > '\r' && byte < ' '); };
    if (!bytes->empty() && bytes->front() != kBytecodeMark && std::ranges::any_of(*bytes, isBinary)) {
        LDebug::Error("The script " + std::string(path) +
                      " is neither text nor bytecode. Most likely, publicKey in "
                      "buildconfig.txt is not the key with which the package was scrambled.");
    }
    return std::string(bytes->begin(), bytes->end());
}

/// Keeps `require` from loading scripts or native modules from whatever folder the client was started in.
constexpr std::string_view kDropRelativePaths = R"(
    for _, name in ipairs{"path", "cpath"} do
        local rooted = {}
        for entry in package[name]:gmatch("[^;]+") do
            rooted[#rooted + 1] = entry:match("^/.*")
        end
        package[name] = table.concat(rooted, ";")
    end)";

void ConnectLoader(runtime::lua::State& state) {
    state.Run(kDropRelativePaths, "paths");
    const auto templates = state.Global("package").Get<std::string>("path");
    for (const std::string& pathTemplate : runtime::text::Split(templates.value_or(""), ";")) {
        if (!pathTemplate.empty()) {
            LuaFileUtils::Instance().AddSearchPath(pathTemplate);
        }
    }
    state.SetLoader(
        [](std::string_view module) { return ReadScript(PathOfModule(module)); },
        [](std::string_view module) { return LuaFileUtils::Instance().FindFileError(PathOfModule(module)); });
}

}  // namespace

LuaSingleton::LuaSingleton()
    : Singleton(true, eSingletonInitDeclare::eLuaSingleton, eSingletonDeclare::eLuaSingleton) {}

LuaSingleton::~LuaSingleton() {
    if (SingletonManager::LuaCustomUpdate.Target() == this) {
        SingletonManager::LuaCustomUpdatePre = nullptr;
        SingletonManager::LuaCustomUpdate = nullptr;
        ZUroz::EventMgr::EventMgrRaiseEvent = nullptr;
        ZUroz::EventMgr::EventMgrRaiseEventBool = nullptr;
        ZUroz::EventMgr::EventMgrRaiseEventInt = nullptr;
    }
    if (Inst == this) {
        Inst = nullptr;
    }
    DropState();
}

void LuaSingleton::Setlua(std::unique_ptr<runtime::lua::State> state) {
    DropState();
    m_lua = std::move(state);
}

runtime::lua::State& LuaSingleton::RequireState() {
    runtime::lua::State* state = CurrentState();
    if (state == nullptr) {
        throw runtime::NullReferenceError("There is no Lua state!");
    }
    return *state;
}

void LuaSingleton::ReBoot_Begin(std::unique_ptr<runtime::lua::State> state) {
    if (state != nullptr) {
        Setlua(std::move(state));
    }
    SingletonManager::LuaCustomUpdatePre = runtime::Bind<&LuaSingleton::LuaCustomUpdatePre>(this);
    SingletonManager::LuaCustomUpdate = runtime::Bind<&LuaSingleton::LuaCustomUpdate>(this);
    ZUroz::EventMgr::EventMgrRaiseEvent = &ZUroz::CsCallLuaMgr::EventMgrRaiseEvent;
    ZUroz::EventMgr::EventMgrRaiseEventBool = &ZUroz::CsCallLuaMgr::EventMgrRaiseEventBool;
    ZUroz::EventMgr::EventMgrRaiseEventInt = &ZUroz::CsCallLuaMgr::EventMgrRaiseEventInt;
    LuaUpdateDone = true;
    InitSingleton();
    LuaBeginAddSingleton();
}

void LuaSingleton::InitSingleton() {
    if (!LuaUpdateDone) {
        return;
    }
    LuaFileUtils::SetInstance(std::make_unique<LuaResLoader>());
    LogBootTime("lua OpenThridLib and luabind bind start time");
    if (m_lua == nullptr) {
        m_lua = std::make_unique<runtime::lua::State>();  // a new state has all modules
    } else {
        m_lua->BindModules();
    }
    runtime::lua::State& state = *m_lua;
    OpenThridLib();
    state.Global("os").Set("is64", sizeof(void*) == 8);
    ConnectLoader(state);
    luaBridge::LuaJitType::UseLinkedHeaderLayout();
    LogBootTime("lua OpenThridLib and luabind bind end time");

    LogBootTime("lua preload tav script start time");
    state.Require("LightQz.LuaEngineBridge");
    m_luaEngineBridge = state.Global("LuaEngineBridge");
    m_funcUpdatePre = m_luaEngineBridge.FindFunction("UpdatePre");
    m_funcUpdate = m_luaEngineBridge.FindFunction("Update");
    m_funcPrepareRender = m_luaEngineBridge.FindFunction("PrepareRender");
    LuaClassPreload::LuaPreload(state);
    LogBootTime("lua preload tav script end time");
}

void LuaSingleton::OpenThridLib() {
    if (m_lua != nullptr) {
        m_lua->OpenJson();
    }
}

void LuaSingleton::UnInitSingleton() {
    if (LuaUpdateDone) {
        LuaUpdateDone = false;
        DropState();
    }
}

void LuaSingleton::DropState() {
    std::unique_ptr<runtime::lua::State> state = std::move(m_lua);
    if (state != nullptr && state->IsCalling()) {
        state->ReleaseReferences();
        m_dropped.push_back(std::move(state));
    }
    state.reset();  // Its finalizers may still pass callback ids to the bridges.
    luaBridge::CallBackManager::ResetData();
}

void LuaSingleton::DoFile(std::string_view fileName) {
    runtime::lua::State& state = RequireState();
    const std::optional<std::string> code = ReadScript(fileName);
    if (!code) {
        throw runtime::lua::LuaError("cannot open " + std::string(fileName) +
                                     LuaFileUtils::Instance().FindFileError(fileName));
    }
    state.Run(*code, fileName);
}

void LuaSingleton::CallTimed(std::string_view function) {
    if (LuaUpdateDone) {
        LogBootTime("lua tav " + std::string(function) + " script start time");
        m_luaEngineBridge.CallField(function);
        LogBootTime("lua tav " + std::string(function) + " script end time");
    }
}

void LuaSingleton::LuaBeginAddSingleton() {
    CallTimed("BeginAddSingleton");
}

void LuaSingleton::LuaEndAddSingleton() {
    CallTimed("EndAddSingleton");
}

void LuaSingleton::LuaCustomUpdatePre(double realTime, double gameTime, float frameTime) {
    // The frame driver calls this hook whether Lua is booted or not.
    std::erase_if(m_dropped, [](const auto& state) { return !state->IsCalling(); });
    if (LuaUpdateDone && m_funcUpdatePre) {
        m_funcUpdatePre.Call(realTime, gameTime, frameTime);
    }
}

void LuaSingleton::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    if (LuaUpdateDone && m_lua != nullptr) {
        m_lua->Update();
    }
}

void LuaSingleton::LuaCustomUpdate(double realTime, double gameTime, float frameTime) {
    if (LuaUpdateDone && m_funcUpdate) {
        m_funcUpdate.Call(realTime, gameTime, frameTime);
    }
}

void LuaSingleton::PrepareRender() {
    if (m_funcPrepareRender) {
        m_funcPrepareRender.Call();
    }
}

void LuaSingleton::LuaCustomEnd() {
    if (LuaUpdateDone) {
        m_luaEngineBridge.CallField("End");
    }
}

}  // namespace LightQz
