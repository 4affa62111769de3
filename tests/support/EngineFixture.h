#pragma once

#include <memory>

#include "bridge/EngineBridge.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/RenderConfig.h"
#include "tests/support/ResourceFixture.h"

/// The whole engine, created through its facade as the engine start step does, over a temporary package. Fill the
/// package as with `ResourceFixture`, then start the engine:
///
///     AddFile({.id = 40000001, .name = "grass", .type = "tex"}, bundleBytes);
///     StartEngine();
///     const auto grass = Load(40000001);
///
/// `Frames` and `FramesUntil` drive it, and `Global::m_Engine` is set. Lua scripting is off unless the test sets
/// `GlobalConfig::s_UseLuaScript` first; a `TestLua` can be used either way.
class EngineFixture : public ResourceFixture {
protected:
    EngineFixture() { StopServices(); }  // The facade creates its own.
    ~EngineFixture() override { StopEngine(); }

    /// Creates the facade without starting it.
    template <class Facade = LightQz::EngineBridge_mobile>
    Facade& CreateEngine(bool needRuntime = true) {
        auto facade =
            LightQz::EngineBridge::Make<Facade>(needRuntime, true, startLoads, mapLoads, [this] { ++startedCalls; });
        Facade& created = *facade;
        engine = std::move(facade);
        ZUroz::Global::m_Engine = engine.get();
        driverNode_ = runtime::Node::Create("Engine");
        driverNode_->Add<EngineDriver>();
        return created;
    }

    /// Writes `catalogue` into the package, creates the facade unless it exists, and runs start-up to its end.
    void StartEngine() {
        WriteCatalogue();
        if (engine == nullptr) {
            CreateEngine();
        }
        engine->BeginAddSingleton();
        engine->EndAddSingleton();
        FramesUntil([this] { return LightQz::GlobalConfig::s_EngineInited || engine->FindStartUpFailure(); });
        ASSERT_EQ(engine->FindStartUpFailure(), std::nullopt);
    }
    void WriteCatalogue() { runtime::Files::Write(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build())); }

    void StopEngine() {
        runtime::Destroy(driverNode_.Get());
        engine.reset();
        ZUroz::Global::m_Engine = nullptr;
        runtime::FrameLoop::SetTargetRate(0);
        runtime::Bundle::Reset();
        LightQz::AnimationCsv::Reset();
        LightQz::GlobalConfig::ResetClock();
    }

    const std::shared_ptr<LightQz::LoadProcess> startLoads = std::make_shared<LightQz::LoadProcess>();
    const std::shared_ptr<LightQz::LoadProcess> mapLoads = std::make_shared<LightQz::LoadProcess>();
    std::unique_ptr<LightQz::EngineBridge> engine;
    int startedCalls = 0;

private:
    struct EngineDriver : runtime::Behaviour {
        void Update() override { ZUroz::Global::m_Engine->OnFrame(); }
        void LateUpdate() override {
            ZUroz::Global::m_Engine->OnLateFrame();
            runtime::FrameLoop::SetTargetRate(0);  // The engine asks for 60 frames a second, and tests must not wait.
        }
        static void Describe(runtime::TypeInfo<EngineDriver>& type) {
            type.Name("Test.EngineDriver").Base<runtime::Behaviour>();
        }
    };

    /// Restores the variables when the fixture is destroyed.
    template <class... Types>
    static std::vector<std::shared_ptr<void>> Preserve(Types&... variables) {
        return {std::make_shared<runtime::ScopedAssign<Types>>(variables, variables)...};
    }
    /// What starting the engine changes.
    static std::vector<std::shared_ptr<void>> PreserveSettings() {
        using Config = LightQz::GlobalConfig;
        using Quality = LightQz::EngineQualitySet;
        using Render = LightQz::RenderConfig;
        return Preserve(Config::s_GameType, Render::UseOrtho, Render::Far, Config::s_UseLuaScript,
                        Config::s_MainThreadID, Config::m_OneFrameTime, Config::s_PhoneSafeArea,
                        Config::s_bHasPhoneSafeArea, Config::s_bPhoneSafeAreaChange, Quality::s_QLevel,
                        Quality::s_CurQuality, Quality::s_AllowShadow, Quality::s_OpenRunTimerShadow,
                        Quality::s_OpenRunTimerDistortion, Quality::s_OpenSkeletonSmooth,
                        Quality::s_MaxShowComplexObjectNums, Render::s_nShadowType, LightQz::Resource::s_FilePath);
    }

    const std::vector<std::shared_ptr<void>> settings_ = PreserveSettings();
    runtime::Ref<runtime::Node> driverNode_;
};
