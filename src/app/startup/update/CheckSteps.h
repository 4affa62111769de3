#pragma once

#include "app/startup/InitProcessStep.h"

// The steps that compare the installed versions with a fresh start configuration while the game is running. An update
// needs a new start, so a step that finds one shows a dialog, restarts the application and never finishes.

namespace ZUroz {

/// Checks the versions of the code module and of the native library.
class DllHotCheckStep : public InitProcessStep {
public:
    void Start() override;
};

/// Checks the version of the resources. Its dialog confirms itself after ten seconds.
class CsvAndResCheckStep : public InitProcessStep {
public:
    explicit CsvAndResCheckStep(bool isReload)
        : InitProcessStep(eInitStep::CsvAndResCheckStep, {eInitStep::StartConfigStep}), isReload(isReload) {}
    void Start() override;

private:
    void OnOk();
    void Restart();

    const bool isReload;
};

/// Checks the version of the scripts.
class LuaHotCheckStep : public InitProcessStep {
public:
    void Start() override;

private:
    void OnOk();
};

}  // namespace ZUroz
