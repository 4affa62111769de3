#pragma once

#include "app/startup/InitProcessStep.h"
#include "resources/core/ResourceUse.h"

// The steps of the first start that bring the engine and Lua up and hand the client over to the scripts.

namespace ZUroz {

/// Creates the engine facade with its services, and passes while the engine loads its catalogue and preloads.
class InitEngineStep : public InitProcessStep {
public:
    InitEngineStep()
        : InitProcessStep(eInitStep::InitEngineStep, {eInitStep::LuaFirstUnPackStep, eInitStep::StartConfigStep}) {}
    void Start() override;
    std::optional<std::string> FindFailure() const override;

private:
    void StartEngine();
    void CreateEngine();
    /// Runs in every frame of the engine's start. If that fails on downloaded resources, it starts a new engine, first
    /// with them and then without, so that the client still reaches the update that corrects them.
    void WatchEngine();
    /// Makes the stored language current. At the first start, it stores the default one.
    static void ChooseLanguage();
    void OnEngineInitOK();

    double engineInitTime = 0;
    bool m_hasTriedAgain = false, m_hasFallenBack = false;
    std::optional<std::string> m_engineFailure;
};

/// Boots Lua in three tasks of `CPUUseManager`, and passes meanwhile.
class InitLuaStep : public InitProcessStep {
public:
    InitLuaStep();
    void Start() override;

private:
    void DoInitLua1();
    void DoInitLua2();
    void DoInitLua3();
    void LogTime(int32_t part) const;

    double engineInitTime = 0;
};

/// Fills the shader tables and loads the bundle of all shaders.
class InitShaderStep : public InitProcessStep {
public:
    InitShaderStep() : InitProcessStep(eInitStep::InitShaderStep) {}
    void Start() override;
    std::optional<std::string> FindFailure() const override;

private:
    void OnLoaded();

    /// Released with the step. The resource service never unloads shaders.
    LightQz::ResourceUse m_shaders;
};

/// The last step: initialises the tables, tells Lua that everything is ready and has it open the login screen.
class InitLazyCSVStep : public InitProcessStep {
public:
    InitLazyCSVStep() : InitProcessStep(eInitStep::InitLazyCSVStep, {eInitStep::InitLuaStep}) {}
    void Start() override;

private:
    void OnResUpdateStepFinish(bool success);
    /// Gives the animations of all events their minimum play time.
    static void SetSkillTime();

    double engineInitTime = 0;
};

}  // namespace ZUroz
