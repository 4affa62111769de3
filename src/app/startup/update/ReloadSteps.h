#pragma once

#include <cstdint>

#include "app/startup/InitProcessStep.h"

// The steps that replace the Lua state and the UI while the application keeps running.

namespace ZUroz {

/// Shuts Lua down, destroys all views and the UI root, and boots a new state in three tasks of `CPUUseManager`. Until
/// the last of them, `Global::isReStartLuaSingleton` is false.
class ReloadInitLuaStep : public InitProcessStep {
public:
    /// After the server has closed, the step waits for the update of the scripts.
    explicit ReloadInitLuaStep(bool isServerExit);
    void Start() override;

private:
    void DoInitLua1();
    void DoInitLua2();
    void DoInitLua3();
    void LogTime(int32_t part) const;

    double engineInitTime = 0;
};

/// Reports that all panels of the old scripts are closed. `ReloadInitLuaStep` has destroyed them, because the new
/// scripts may have loaded their first ones by now.
class ClearAllPanelStep : public InitProcessStep {
public:
    ClearAllPanelStep() : InitProcessStep(eInitStep::ClearAllPanelStep, {eInitStep::ReloadInitLuaStep}) {}
    void Start() override;
};

/// Tells the new Lua state that everything is ready and has it open the login screen.
class ReloadInitLazyCSVStep : public InitProcessStep {
public:
    ReloadInitLazyCSVStep() : InitProcessStep(eInitStep::ReloadInitLazyCSVStep, {eInitStep::ClearAllPanelStep}) {}
    void Start() override;
};

/// Makes sure that the package's scripts are unpacked, and boots Lua. No run of `FirstMeet` queues it.
class ReBootLuaStep : public InitProcessStep {
public:
    void Start() override;
    /// True if Lua is not used or has a state.
    static bool IsLuaInitOk();

private:
    void OnUnpackCall(bool available);
    void ReBootLua();
};

}  // namespace ZUroz
