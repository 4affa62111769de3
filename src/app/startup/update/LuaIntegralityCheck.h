#pragma once

#include <cstdint>
#include <string>

#include "app/startup/InitProcessStep.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// Receives one of the `STATE_` constants.
using LuaIntegralityCheckResult = runtime::Delegate<void(int32_t)>;

/// Checks that every separate Lua file of the installed version exists. The list of those files, "allfile_VERSION.txt",
/// holds relative paths joined by ";" and is downloaded when it is missing. If a file is missing, the next start
/// installs the scripts again, and a dialog asks the player to restart.
class LuaIntegralityCheck {
public:
    static constexpr int32_t STATE_OK = 1, STATE_NOT_OK = 2, STATE_DOWNLOAD_FAIL = 3;

    /// `call` receives one result. It replaces the callback of a check that is still running.
    static void StartCheck(LuaIntegralityCheckResult call);

private:
    static void DownloadFilesConfig();
    static void DownloadHandle(const runtime::WebRequest& request, int32_t version);
    static void StartCheckFiles();
    static void MissFileError();
    static void DoCallback(int32_t result);

    static inline LuaIntegralityCheckResult callback;
};

/// The place of that check in the start-up queue. It finishes at once, without starting the check.
class LuaIntegralityCheckStep : public InitProcessStep {
public:
    explicit LuaIntegralityCheckStep(bool isReload)
        : InitProcessStep(
              eInitStep::LuaIntegralityCheckStep,
              {eInitStep::LuaDiffHotLoaderStep, isReload ? eInitStep::ReloadInitLuaStep : eInitStep::InitLuaStep}) {}

    void Start() override { Finish(); }
    /// A callback for the check. It finishes the step unless the player has been asked to restart.
    void CheckFinish(int32_t result);
};

}  // namespace ZUroz
