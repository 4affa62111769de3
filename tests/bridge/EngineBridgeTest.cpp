/*
 * Drives the engine bridge through its life: creation, choice of the resource server, start-up,
 * frames, quality changes, lazy loads and exit. Tests that need data add rows and files to the
 * catalogue first, then create and start the engine and run frames until the state or callback
 * they wait for appears. A recording service registered with the engine logs its notifications,
 * and the tests compare that log to see which calls arrived and in what order.
 */
#include "bridge/EngineBridge.h"

#include <gmock/gmock.h>

#include "components/collision/physics2d/UPhysics2D.h"
#include "components/effects/Stage3DProxy.h"
#include "data/light/LightSingleton.h"
#include "kernel/config/DataConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneCfgResource.h"
#include "tests/support/Allocations.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/TestLua.h"

using namespace LightQz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A service of the application that records the notifications it receives.
struct RecordingService : Singleton {
    // Two services with the same identity cannot be registered together. With the default of 40
    // any two instances collide, which the registration test relies on.
    explicit RecordingService(int identity = 40) : Singleton(true, identity, identity) {}
    void InitSingleton() override { events.push_back("init"); }
    void UnInitSingleton() override {
        events.push_back("uninit");
        if (failAtExit) {
            throw runtime::IoError("cannot stop");
        }
    }
    void OnEngineInitedAndProLoadResLoaded() override { events.push_back("ready"); }
    void OnEngineQualityLevelChange(int level) override { events.push_back("quality " + std::to_string(level)); }
    void PauseSingleton(bool) override { events.push_back("pause"); }
    void FocusSingleton(bool) override { events.push_back("focus"); }
    void OnLowMemoryCallback() override { events.push_back("low memory"); }
    void SingletonUpdate(double, float) override { ++updates; }
    // Hands over the log and leaves it empty, so each expectation covers just the events since the
    // last call.
    std::vector<std::string> Take() { return std::exchange(events, {}); }

    std::vector<std::string> events;
    int updates = 0;
    bool failAtExit = false;
};

class EngineBridgeTest : public EngineFixture {
protected:
    // The engine is stopped in the destructor's body, while the service member still exists,
    // because the engine was given a pointer to it and calls it during shutdown.
    ~EngineBridgeTest() override { StopEngine(); }

    void StartWithService() {
        CreateEngine().AddSingleton(&service);
        StartEngine();
        // Drops the events of start-up, so that a test begins with an empty log.
        service.Take();
    }
    void AddCustom(int32_t id) {
        AddCompressedFile({.id = id, .name = "data" + std::to_string(id), .type = "custom"}, {1, 2, 3});
    }
    static bool IsLoaded(int32_t id) {
        const auto res = Service().GetResource(id);
        return res != nullptr && res->IsLoaded();
    }
    void AddCsvPack() { AddCompressedFile({.id = 2, .name = "csv", .type = "csvlist"}, Bytes().Int(0, 0).all); }

    RecordingService service;
};

}  // namespace

TEST_F(EngineBridgeTest, CreationSetsThe2DGravity) {
    UPhysics2D::Setgravity({1, 2});
    CreateEngine();
    EXPECT_EQ(UPhysics2D::gravity(), (runtime::Vec2{0, -9.8f}));
}

TEST_F(EngineBridgeTest, ServicesDependOnTheGameTypeAndOnScripting) {
    CreateEngine();
    EXPECT_NE(LightSingleton::Inst, nullptr);
    EXPECT_EQ(LuaSingleton::Inst, nullptr);
    EXPECT_EQ(ResInfo::s_readonlyPath, shipped + "/");
    StopEngine();
    EXPECT_EQ(ResourceSingleton::Inst, nullptr);

    const runtime::ScopedAssign gameType(GlobalConfig::s_GameType, 0);
    GlobalConfig::s_UseLuaScript = true;
    CreateEngine();
    EXPECT_EQ(LightSingleton::Inst, nullptr);
    EXPECT_NE(LuaSingleton::Inst, nullptr);
}

TEST_F(EngineBridgeTest, TheBaseClassCannotBeCreatedAndLeavesNoServiceBehind) {
    EXPECT_THROW(CreateEngine<EngineBridge>(), AbstractMethodError);
    EXPECT_EQ(ResourceSingleton::Inst, nullptr);
}

// Nothing is started here, so the twin gets uninit without an earlier init. It has to be removed
// before the test returns, because it is a local that dies before the fixture stops the engine.
TEST_F(EngineBridgeTest, AnIdentityCanBeRegisteredOnce) {
    CreateEngine();
    RecordingService twin;
    EXPECT_FALSE(engine->AddSingleton(nullptr));
    EXPECT_TRUE(engine->AddSingleton(&twin));
    EXPECT_FALSE(engine->AddSingleton(&service));
    EXPECT_TRUE(engine->RemoveSingleton(&twin));
    EXPECT_THAT(twin.events, ElementsAre("uninit"));
    EXPECT_TRUE(engine->AddSingleton(&service));
}

TEST_F(EngineBridgeTest, ChoosesTheResourceServer) {
    CreateEngine();
    engine->EndAddSingleton();
    EXPECT_THAT(GlobalConfigIP::s_vIPAddress, ElementsAre("127.0.0.1"));
    EXPECT_EQ(Resource::s_FilePath, "http://127.0.0.1:80");

    GlobalConfigIP::s_vIPAddress = {"cdn.example", "second.example"};
    GlobalConfigIP::s_vIPPort = {"443", "444"};
    GlobalConfigIP::s_ResCatalog = "res";
    engine->EndAddSingleton();
    EXPECT_EQ(Resource::s_FilePath, "https://cdn.example:443/res");

    GlobalConfig::SetUseDevelop(true);
    runtime::Device::Current().platform = runtime::RunningPlatform::Editor;
    engine->EndAddSingleton();
    EXPECT_EQ(Resource::s_FilePath, "Assets");
}

TEST_F(EngineBridgeTest, StartUpLoadsTheCatalogueThenThePreloadsOnThreads) {
    // Ids 61, 62 and 64 are fonts. There is no row 63, so loading stops there and 64 stays
    // unloaded.
    for (const int32_t id : {3, 13, 34, 61, 62, 64, 161}) {
        AddCustom(id);
    }
    AddCsvPack();
    WriteCatalogue();
    CreateEngine().AddSingleton(&service);
    engine->EndAddSingleton();

    std::vector<eGameState> states{engine->GameState()};
    // A state is noted before the started callback is checked, so the final eInited is not lost.
    FramesUntil([&] {
        if (engine->GameState() != states.back()) {
            states.push_back(engine->GameState());
        }
        return startedCalls > 0;
    });
    EXPECT_THAT(states, ElementsAre(eGameState::eListenAdded, eGameState::eQuestDownLoadResinfo,
                                    eGameState::eQuestProLoadResource, eGameState::eInited));
    EXPECT_THAT(service.Take(), ElementsAre("init", "ready", "quality 2"));
    for (const int32_t id : {2, 3, 34, 61, 62, 161}) {
        EXPECT_TRUE(IsLoaded(id)) << id;
    }
    EXPECT_FALSE(IsLoaded(13)) << "Accompanying effects are not preloaded by default.";
    EXPECT_FALSE(IsLoaded(64)) << "The fonts end at the first id without a row.";
    // Ids 6 and 16 are on the list although no rows were added for them here, and start-up still
    // completes.
    EXPECT_THAT(VersionManager::Inst->PreLoadResIds(), ElementsAre(2, 3, 6, 16, 34));
    EXPECT_NE(CsvWrapperManager::Inst->GetOrCreateCsv(eAllCSV::eShaderIndex), nullptr);
}

// The second start moves the state back to eListenAdded, but the engine remains inited and neither
// the service nor the started callback is called again.
TEST_F(EngineBridgeTest, StartUpWithoutAnyPreloadCompletesAndASecondStartKeepsThePools) {
    StartWithService();
    const PoolManager* pools = PoolManager::Inst;
    engine->EndAddSingleton();
    Frames(5);
    EXPECT_THAT(service.Take(), IsEmpty());
    EXPECT_EQ(PoolManager::Inst, pools);
    EXPECT_EQ(engine->GameState(), eGameState::eListenAdded);
    EXPECT_TRUE(GlobalConfig::s_EngineInited);
    EXPECT_EQ(startedCalls, 1);
}

// The same call is made twice with only UseOrtho changed. With it set, the size takes the visible
// height of 7 and the far plane becomes RenderConfig::Far.
TEST_F(EngineBridgeTest, OnlyAnOrthographicMainCameraIsRescaled) {
    StartWithService();
    const runtime::Camera& camera = *engine->GetMainCamera();
    const runtime::ScopedAssign height(RenderConfig::ValildVisibleHeight, 7);
    engine->ScaleViewPort(2, 2);
    EXPECT_NE(camera.farClip, RenderConfig::Far);

    const runtime::ScopedAssign orthographic(RenderConfig::UseOrtho, true);
    engine->ScaleViewPort(2, 2);
    EXPECT_EQ(camera.orthographicSize, 7);
    EXPECT_EQ(camera.farClip, RenderConfig::Far);
}

// No frame runs between the call and the checks, so the started callback has to come from within
// EndAddSingleton.
TEST_F(EngineBridgeTest, WithoutNeedRuntimeTheEngineIsUpAtOnce) {
    CreateEngine(false).EndAddSingleton();
    EXPECT_EQ(engine->GameState(), eGameState::eInited);
    EXPECT_EQ(startedCalls, 1);
}

TEST_F(EngineBridgeTest, AMissingOrDamagedFileStopsStartUpAndIsNamed) {
    const std::string cataloguePath = shipped + "/bytes/resinfo.bytes";
    // Runs one start with a fresh engine and returns the failure text. The five further frames
    // give a start that goes on after the failure time to call back, which the last check of
    // startedCalls would reveal.
    const auto failure = [this] {
        CreateEngine().EndAddSingleton();
        FramesUntil([this] { return engine->FindStartUpFailure().has_value(); });
        Frames(5);
        const std::string text = engine->FindStartUpFailure().value_or("");
        StopEngine();
        return text;
    };
    // The cases move on step by step: no catalogue, bytes that cannot be unpacked, a packed file
    // with wrong content, and at last a good catalogue whose row 34 has no file.
    EXPECT_THAT(failure(), HasSubstr("resource 1 (LoadResInfo)"));
    runtime::Files::WriteText(cataloguePath, "not zlib data");
    EXPECT_THAT(failure(), HasSubstr("resource 1 (LoadResInfo)"));
    runtime::Files::Write(cataloguePath, Compressed(Bytes().Int(0, 7).all));
    EXPECT_THAT(failure(), HasSubstr("resource 1 (LoadResInfo)"));

    catalogue.rows.push_back({.id = 34, .name = "absent", .type = "custom"});
    WriteCatalogue();
    EXPECT_THAT(failure(), HasSubstr("resource 34 (LoadFloatString)"));
    EXPECT_EQ(startedCalls, 0);
}

TEST_F(EngineBridgeTest, ExitInAnyFrameOfStartUpIsCleanOnThreads) {
    AddCustom(34);
    WriteCatalogue();
    // Each pass exits later than the one before, with frames at 0, 1, 2, 3, 4, 6, 8, 11 and so on;
    // the growing step limits the number of passes. The loop ends when a pass gets as far as the
    // started callback.
    for (int frames = 0; startedCalls == 0; frames += 1 + frames / 4) {
        CreateEngine().EndAddSingleton();
        int count = 0;
        FramesUntil([&] { return count++ == frames || startedCalls > 0; });
        engine->OnExit();
        StopEngine();
        ASSERT_FALSE(GlobalConfig::s_EngineInited);
    }
}

TEST_F(EngineBridgeTest, NotificationsReachTheServicesUntilExit) {
    StartWithService();
    const auto notify = [this] {
        engine->OnPause(true);
        engine->OnFocus(true);
        runtime::FrameLoop::LowMemory()();
        engine->EndFrameCall();
    };
    notify();
    EXPECT_THAT(service.Take(), ElementsAre("pause", "focus", "low memory"));

    engine->OnExit();
    EXPECT_FALSE(GlobalConfig::s_EngineIsRuning);
    EXPECT_EQ(CsvWrapperManager::Inst, nullptr);
    // After the exit the same notifications must reach nobody, and a second OnExit must not stop
    // the service again, so uninit is the one event left. Running a frame is different and throws.
    notify();
    engine->OnExit();
    EXPECT_THAT(service.Take(), ElementsAre("uninit"));
    EXPECT_THROW(engine->OnFrame(), runtime::NullReferenceError);
}

TEST_F(EngineBridgeTest, AServiceThatFailsAtExitDoesNotStopIt) {
    StartWithService();
    service.failAtExit = true;
    EXPECT_NO_THROW(engine->OnExit());
    EXPECT_EQ(CsvWrapperManager::Inst, nullptr);
    EXPECT_TRUE(runtime::FrameLoop::LowMemory().Empty());
}

TEST_F(EngineBridgeTest, ALuaErrorAtExitIsRethrownAfterTheShutdown) {
    GlobalConfig::s_UseLuaScript = true;
    StartWithService();
    TestLua lua;
    // Replaces the function that the bridge calls on exit. The service still gets its uninit, so
    // the error has to be held back until the shutdown is done.
    lua.Run("function LuaEngineBridge.End() error('goodbye') end");
    EXPECT_THROW(engine->OnExit(), runtime::lua::LuaError);
    EXPECT_THAT(service.Take(), ElementsAre("uninit"));
}

TEST_F(EngineBridgeTest, ALostRenderContextSkipsTheFrame) {
    struct LostContext : Stage3DProxy {
        bool RecoverFromDisposal() override { return false; }
    };
    StartWithService();
    // Installed after start-up, because a frame that cannot recover its context does not update
    // the services. The frame counter still goes up by one.
    Stage3DProxy::s_GlobleStage3D = std::make_unique<LostContext>();
    const int updates = service.updates, frame = EngineBridge::frame;
    Frames();
    EXPECT_EQ(service.updates, updates);
    EXPECT_EQ(EngineBridge::frame, frame + 1);
}

TEST_F(EngineBridgeTest, QualityIsClampedAndOnlyAChosenLevelChangesTheShadowType) {
    StartWithService();
    // Levels are clamped to the range 0 to 2, so -1 becomes 0 and the 5 below becomes 2.
    engine->SetEnegineQuality(-1);
    EXPECT_EQ(RenderConfig::s_nShadowType, 1);
    engine->SetGameQuality(static_cast<eEngineQuality>(5));
    EXPECT_THAT(service.Take(), ElementsAre("quality 0", "quality 2"));

    // With a limit of a million frames per second and no waiting time, any real frame rate counts
    // as too slow, so one frame lowers level 2 to 1. The shadow type keeps the value it had under
    // the chosen level.
    const runtime::ScopedAssign automatic(EngineQualitySet::m_bEnableAutoQLevel, true);
    const runtime::ScopedAssign slow(EngineQualitySet::s_QLevelDownFPS, 1e6f);
    const runtime::ScopedAssign patience(EngineQualitySet::s_QLevelDownTime, 0.0f);
    Frames();
    EXPECT_THAT(service.Take(), ElementsAre("quality 1"));
    EXPECT_EQ(RenderConfig::s_nShadowType, 2);
}

TEST_F(EngineBridgeTest, APreloadReportsOnceAndItsCallbackMayStartTheNext) {
    AddCustom(300);
    StartEngine();

    std::vector<runtime::Value> reported;
    // Asks for another preload from inside the callback, so the bridge must accept a new request
    // while it reports the old one. Id 999 has no row and is reported all the same. The user data
    // 1 and 2 tells the reports apart, and the three extra frames would show a repeated one.
    const auto first = [&](const runtime::Value& userData) {
        EXPECT_TRUE(IsLoaded(300));
        reported.push_back(userData);
        engine->PreLoadResources(
            std::vector{999}, false, [&](const runtime::Value& unknown) { reported.push_back(unknown); }, 2);
    };
    engine->PreLoadResources(std::vector{300}, false, first, 1);
    FramesUntil([&] { return reported.size() == 2; });
    Frames(3);
    EXPECT_TRUE(reported == (std::vector<runtime::Value>{1, 2}));
}

TEST_F(EngineBridgeTest, LazyCsvLoadCallsOnlyTheLatestCallback) {
    const runtime::ScopedAssign atStartUp(GlobalConfig::s_CsvDataLoadAndInit, false);
    AddCsvPack();
    StartEngine();
    std::vector<std::string> calls;
    const auto load = [&](const std::string& name) {
        engine->LazyLoadCsv([&calls, name](bool loaded) { calls.push_back(name + (loaded ? " loaded" : " skipped")); });
    };
    // The second request arrives before the data is loaded and takes the place of the first.
    // Afterwards "late" is told that the data is loaded, "with Lua" gets no callback at all, and
    // "at start-up" is answered with false.
    load("replaced");
    load("second");
    FramesUntil([&] { return !calls.empty(); });
    load("late");
    GlobalConfig::s_UseLuaScript = true;
    load("with Lua");
    GlobalConfig::s_CsvDataLoadAndInit = true;
    load("at start-up");
    Frames(3);
    EXPECT_THAT(calls, ElementsAre("second loaded", "late loaded", "at start-up skipped"));
}

TEST_F(EngineBridgeTest, AnIdleFrameAllocatesNothing) {
    GlobalConfig::s_UseLuaScript = true;
    AddCustom(34);
    StartEngine();
    // The functions are empty, so calls into Lua can still be made while the script itself creates
    // nothing.
    TestLua lua({{"LightQz.LuaEngineBridge", R"(
        local function Nothing() end
        LuaEngineBridge = {BeginAddSingleton = Nothing, EndAddSingleton = Nothing, End = Nothing,
                           UpdatePre = Nothing, Update = Nothing, PrepareRender = Nothing}
    )"}});
    lua.Run("jit.off()");  // The compiler allocates once, when a function becomes hot.
    engine->AddSingleton(&luaBridge::CallBackManager::Inst());
    // Lets one-time allocations happen before the counting begins.
    Frames(50);

    const Allocations allocations;
    Frames(4000);  // 80 seconds, so that the periodic work of the services is included.
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(EngineBridgeTest, LoadsTheMapTableAndTheSceneConfigurationThatItNames) {
    // Each letter of "issii" describes a column, i for a number and s for text. The expected
    // height of 32 is the second part of 64x32, and the last column holds the id of the scene
    // configuration added below.
    catalogue.AddTable("map", "issii", {{"7", "forest", "64x32", "1", "70000001"}});
    AddCompressedFile({.id = 70000001, .name = "forest", .type = "scenecfg"}, {1, 2, 3});
    StartEngine();

    const MapCsv::Row map = CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap)->GetMapCsv(7);
    ASSERT_NE(map, nullptr);
    EXPECT_EQ(map->iSize_H, 32);
    const auto config = std::dynamic_pointer_cast<SceneCfgResource>(Load(map->uSceneCfgResID));
    ASSERT_NE(config, nullptr);
    EXPECT_TRUE(config->IsLoaded());
}
