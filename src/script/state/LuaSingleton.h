#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"
#include "runtime/lua/State.h"

namespace LightQz {

/// The service that owns the Lua state of the game and calls the Lua module `LightQz.LuaEngineBridge` every frame. The
/// facade creates and registers it; it does nothing until a start-up step boots Lua with `ReBoot_Begin`.
///
/// Every boot binds all modules that the program declares with `runtime::lua::Module`, so a bridge needs no
/// registration here. A Lua error reaches the caller as `runtime::lua::LuaError`, with its traceback. Main thread only.
class LuaSingleton : public Singleton {
public:
    /// Set by the owner of the instance. Null while Lua scripting is off.
    static inline LuaSingleton* Inst = nullptr;

    LuaSingleton();
    /// Closes the state, which runs the finalizers of the scripts: destroy it before the services that they may call.
    ~LuaSingleton() override;

    /// Null before the first boot and after a teardown.
    runtime::lua::State* lua() const { return m_lua.get(); }
    void Setlua(std::unique_ptr<runtime::lua::State> state);
    /// The state of `Inst`, or null if either is missing.
    static runtime::lua::State* CurrentState() { return Inst != nullptr ? Inst->lua() : nullptr; }
    /// The same, but a missing state throws NullReferenceError.
    static runtime::lua::State& RequireState();

    /// Boots Lua in the given state, else in the one that is held, else in a new one. It also connects the frame
    /// driver's Lua hooks and the event bus to the scripts.
    void ReBoot_Begin(std::unique_ptr<runtime::lua::State> state = nullptr);
    void ReBoot_End() { LuaEndAddSingleton(); }
    /// Runs a file that the current loader finds, such as "DynamicMagic.lua".
    void DoFile(std::string_view fileName);

    /// Loads the scripts into the state. Does nothing before `ReBoot_Begin`.
    void InitSingleton() override;
    /// Shuts the state down. A script may cause this from inside a call; see `DropState`.
    void UnInitSingleton() override;
    bool IsAutoUpdate(bool /*bLogic*/) const override { return LuaUpdateDone; }
    bool IsNeedCleanup() const override { return false; }
    void SingletonUpdate(double fTime, float fDTime) override;
    void PrepareRender() override;

    // Calls into the table `LuaEngineBridge`. They do nothing unless Lua is booted.
    void LuaBeginAddSingleton();
    void LuaEndAddSingleton();
    void LuaCustomUpdatePre(double realTime, double gameTime, float frameTime);
    void LuaCustomUpdate(double realTime, double gameTime, float frameTime);
    void LuaCustomEnd();

    /// Lets `require` find "cjson" and "cjson.safe". LuaJIT opens `bit` by itself.
    void OpenThridLib();

    /// Lua is booted and may be called.
    bool LuaUpdateDone = false;

private:
    /// Makes all references into the state absent, closes it and drops the events for its callbacks. If a script is
    /// still on the call stack, the state is closed at the start of a later frame instead.
    void DropState();
    void CallTimed(std::string_view function);

    std::unique_ptr<runtime::lua::State> m_lua;
    std::vector<std::unique_ptr<runtime::lua::State>> m_dropped;  // still running when they were dropped
    runtime::lua::Reference m_luaEngineBridge;
    runtime::lua::Reference m_funcUpdatePre;
    runtime::lua::Reference m_funcUpdate;
    runtime::lua::Reference m_funcPrepareRender;
};

}  // namespace LightQz
