#pragma once

#include "app/startup/InitProcessStep.h"

// The first three steps of the first start, which prepare the process before anything is downloaded.

namespace ZUroz {

/// Switches the download from the data centre off.
class CenterDataStep : public InitProcessStep {
public:
    CenterDataStep() : InitProcessStep(eInitStep::CenterDataStep) {}
    void Start() override;
};

/// Sets up the screen, the frame rate and the phone's message receiver, then waits until the platform login has told
/// the client its service area.
class InitGameStep : public InitProcessStep {
public:
    /// A higher screen is drawn at this height.
    static constexpr float DESIGNAME_RESOLUTION_HEIGHT = 720;

    InitGameStep() : InitProcessStep(eInitStep::InitGameStep) {}
    void Start() override;

private:
    static void InitResolution();
    void OnAreaKnown();
};

/// Loads the build configuration that ships with the package.
class InitBuildConfigStep : public InitProcessStep {
public:
    InitBuildConfigStep() : InitProcessStep(eInitStep::InitBuildConfigStep, {eInitStep::InitGameStep}) {}
    void Start() override;

private:
    void OnLoaded();
};

}  // namespace ZUroz
