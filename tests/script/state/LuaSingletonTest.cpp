/*
 * Runs the Lua service through boot, frames, shutdown and reboot, and checks what reaches the
 * scripts. Drive registers the service and the callback manager, and a scene node then calls
 * OnFrame and LateUpdate in each frame. Callbacks raised from C++ are queued and reach the script
 * tables during a later frame. The hard cases are scripts that fail, or that end or restart Lua
 * while one of their own functions is still running.
 */
#include "script/state/LuaSingleton.h"

#include <gmock/gmock.h>

#include "kernel/app/EventMgr.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/SingletonManager.h"
#include "runtime/lua/Module.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/TestLua.h"

namespace {

using namespace LightQz;
using luaBridge::CallbackId;
using luaBridge::CallBackManager;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;
using ZUroz::CsCallLuaMgr;

constexpr const char* kBridgeModule = "LightQz.LuaEngineBridge";

/// Lists its calls in the global `seen`, and raises an error in the function that the global `failIn` names.
constexpr const char* kTracingBridge = R"(
    seen, LuaEngineBridge = {}, {}
    for _, name in ipairs{'BeginAddSingleton', 'EndAddSingleton', 'UpdatePre', 'Update', 'PrepareRender', 'End'} do
        LuaEngineBridge[name] = function(...)
            if failIn == name then error('broken ' .. name) end
            seen[#seen + 1] = name .. select('#', ...)
        end
    end
)";

// Lets a script end Lua, boot it again or queue a callback from inside a running callback.
const runtime::lua::Module kRebootModule = runtime::lua::Module("test.Reboot")
                                               .Function("ShutDown", [] { LuaSingleton::Inst->UnInitSingleton(); })
                                               .Function("Boot", [] { LuaSingleton::Inst->ReBoot_Begin(); })
                                               .Function("Queue", &CallBackManager::CallOnAEventInterrupt);

/// Drives the services from the frame loop, as the application does.
class ServiceDriver : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<ServiceDriver>& type) { type.Name("Test.ServiceDriver").Base<Behaviour>(); }
    void Update() override { services->OnFrame(); }
    void LateUpdate() override { services->LateUpdate(); }

    SingletonManager* services = nullptr;
};

class LuaFrames : public SceneFixture {
protected:
    // These flags are global, so the destructor sets them back. With half logic frames off, a test
    // can expect its callbacks after a single frame.
    LuaFrames() {
        GlobalConfig::s_UseLuaScript = true;
        GlobalConfig::s_bUseHalfLogicFrame = false;
    }
    ~LuaFrames() override {
        GlobalConfig::s_UseLuaScript = false;
        GlobalConfig::s_bUseHalfLogicFrame = true;
    }

    // Call it before the first frame. ServiceDriver uses its pointer without a check, so the
    // pointer is set as soon as the component is added.
    void Drive(TestLua& lua) {
        services.RegSingleton(&lua.Service());
        services.RegSingleton(&CallBackManager::Inst());
        runtime::Node::Create("Game")->Add<ServiceDriver>()->services = &services;
    }
    // Empties the list as well, so the next call reports only what happened since this one.
    static std::vector<std::string> TakeSeen(TestLua& lua) {
        auto seen = lua.Eval<std::vector<std::string>>("seen");
        lua.Run("seen = {}");
        return seen;
    }

    SingletonManager services;
};

TEST_F(LuaFrames, TheBridgeIsCalledFromBootToExit) {
    TestLua lua({{kBridgeModule, kTracingBridge}}, TestLua::Start::NotBooted);
    Drive(lua);
    // Neither of these calls creates a Lua state on its own, and a frame without a state has to
    // pass quietly.
    lua.Service().InitSingleton();
    lua.Service().ReBoot_End();
    Frames();
    EXPECT_EQ(lua.Service().lua(), nullptr);

    lua.Boot();
    Frames();
    lua.Service().LuaCustomEnd();
    // The digit is the number of arguments that the tracing bridge received: UpdatePre3 was called
    // with three, End0 with none.
    EXPECT_THAT(TakeSeen(lua), ElementsAre("BeginAddSingleton0", "EndAddSingleton0", "UpdatePre3", "Update3",
                                           "PrepareRender0", "End0"));
    EXPECT_TRUE(
        lua.Eval<bool>("os.is64 and bit.bxor(5, 1) == 4 and require('cjson').decode('[7]')[1] == 7 and "
                       "require('cjson.safe').decode('{') == nil"));

    // After the shutdown, frames and the exit call must neither fail nor log anything.
    lua.Service().UnInitSingleton();
    log.Clear();
    Frames();
    lua.Service().LuaCustomEnd();
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(LuaFrames, ErrorsInAFrameOrACallbackAreLoggedWithTheirTraceback) {
    TestLua lua({{kBridgeModule, kTracingBridge}});
    Drive(lua);
    for (const std::string function : {"UpdatePre", "Update", "PrepareRender"}) {
        log.Clear();
        lua.Run("failIn = '" + function + "'");
        Frames();
        EXPECT_TRUE(log.Contains("broken " + function + "\nstack traceback:")) << function;
    }
    lua.Run("failIn = nil; function LuaCallBackMgr.CallOnFinishedDic() error('broken callback') end");
    CallBackManager::CallOnFinished(CallbackId(1));
    Frames();
    EXPECT_TRUE(log.Contains("broken callback\nstack traceback:"));

    // Drops the calls recorded during the failing frames. The next frame has to make all three
    // calls again, so an error does not switch a function off.
    TakeSeen(lua);
    Frames();
    EXPECT_THAT(TakeSeen(lua), ElementsAre("UpdatePre3", "Update3", "PrepareRender0"));
}

TEST_F(LuaFrames, AFailedBootThrowsAndLaterFramesSurviveIt) {
    struct Case {
        const char* module;
        const char* source;
        const char* error;
    };
    // The cases are an error while running, a syntax error, a missing module, a missing table, a
    // missing function and a value of the wrong type. The last table lacks BeginAddSingleton too,
    // yet the error names Update, so the wrong type is reported first.
    const Case cases[] = {
        {"Core.Main.LuaGlobal", "local function Deep() error('no luck') end Deep()", "no luck\nstack traceback:"},
        {"Core.Main.LuaGlobal", "x = = 1", "Core.Main.LuaGlobal:1:"},
        {"Core.Main.LuaGlobal", "require 'Core.Nowhere'", "no file './Resources/Core/Nowhere.lua'"},
        {kBridgeModule, "", "does not exist"},
        {kBridgeModule, "LuaEngineBridge = {}", "BeginAddSingleton does not exist"},
        {kBridgeModule, "LuaEngineBridge = {Update = 1}", "Update is not a function"},
    };
    for (const Case& test : cases) {
        TestLua lua({{test.module, test.source}}, TestLua::Start::NotBooted);
        EXPECT_THAT([&] { lua.Boot(); }, ThrowsMessage<runtime::Error>(HasSubstr(test.error)));
        // The service is registered only after its boot failed, and the frame must cope with that.
        // It is taken out again because the manager outlives the TestLua of this round.
        services.RegSingleton(&lua.Service());
        services.OnFrame();
        services.LateUpdate();
        services.UnRegSingleton(&lua.Service());
    }
}

TEST_F(LuaFrames, ACallbackMayShutLuaDown) {
    TestLua lua;
    Drive(lua);
    lua.Run(R"(
        local Log = luaBridge.log.BridgeDebuger.LogError
        guard = newproxy(true)
        getmetatable(guard).__gc = function() Log('closed') end
        function LuaCallBackMgr.CallOnFinishedDic()
            coroutine.wrap(test.Reboot.ShutDown)()
            test.Reboot.Queue(3)
            Log('still running')
        end
    )");
    CallBackManager::CallOnFinished(CallbackId(1));
    CallBackManager::CallPagehandler(CallbackId(2));
    Frames();
    // The service gives up the state at once, but the callback is still on its stack. The state
    // may therefore be closed only after the callback has returned, here in the next frame.
    EXPECT_EQ(lua.Service().lua(), nullptr);
    EXPECT_FALSE(CallBackManager::_LuaCallBackMgr());
    EXPECT_TRUE(log.Contains("still running"));
    EXPECT_FALSE(log.Contains("closed"));
    Frames();
    EXPECT_TRUE(log.Contains("closed"));

    lua.Boot();
    Frames();
    // Callback 3 was queued after the shutdown and waits for the new state. The page callback was
    // queued before it and is not delivered to the new scripts.
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("LuaCallBackMgr.CallOnAEventInterruptDic(1) int0=3"));
}

TEST_F(LuaFrames, ACallbackMayRebootLuaInTheSameOrANewState) {
    // A boot alone keeps the state, so the global "old" survives. With a shutdown before it, the
    // scripts start in a fresh state where "old" is nil and reads as false. Callback 3 arrives
    // exactly once either way.
    for (const bool newState : {false, true}) {
        TestLua lua;
        lua.Run(std::string("old = true; function LuaCallBackMgr.CallOnFinishedDic() ") +
                (newState ? "test.Reboot.ShutDown()" : "") + " test.Reboot.Boot() test.Reboot.Queue(3) end");
        CallBackManager::CallOnFinished(CallbackId(1));
        EXPECT_THAT(lua.Flush(), ElementsAre("LuaCallBackMgr.CallOnAEventInterruptDic(1) int0=3"));
        EXPECT_EQ(lua.Eval<bool>("old"), !newState);
    }
}

TEST_F(LuaFrames, ARebootKeepsAGivenStateAndBindsTheBridgesAgain) {
    TestLua lua({}, TestLua::Start::NotBooted);
    auto given = std::make_unique<runtime::lua::State>();
    // Taken before the move, since the unique_ptr is empty afterwards.
    runtime::lua::State* address = given.get();
    lua.Service().ReBoot_Begin(std::move(given));
    // Removes a bound function, so that its return proves that the boot binds the modules again
    // even in a state that it did not create.
    lua.Run("test.Reboot.Queue = nil");
    lua.Boot();
    EXPECT_EQ(lua.Service().lua(), address);
    EXPECT_TRUE(lua.Eval<bool>("test.Reboot.Queue"));
}

TEST_F(LuaFrames, GlobalEventsReachTheScriptsWhileTheServiceExists) {
    ZUroz::EventMgr events;
    {
        TestLua lua;
        events.RaiseEvent("Plain", {});
        events.RaiseEventBool("Flag", true);
        events.RaiseEventInt("Code", 4);
        EXPECT_THAT(lua.TakeCalls(),
                    ElementsAre("LuaEventMgr.InstRaiseEvent(Plain)", "LuaEventMgr.InstRaiseEventBool(Flag, true)",
                                "LuaEventMgr.InstRaiseEventInt(Code, 4)"));
    }
    // The Lua service is gone here, while the event manager lives on. It must no longer call into
    // the service, and the static frame hook has to be empty.
    EXPECT_NO_THROW(events.RaiseEvent("Plain", {}));
    EXPECT_FALSE(SingletonManager::LuaCustomUpdatePre);
}

TEST_F(LuaFrames, DoFileRunsAFileEachTime) {
    TestLua lua({{"Magic", "\f runs = (runs or 0) + 1"}});
    lua.Service().DoFile("Magic.lua");
    lua.Service().DoFile("Magic");
    lua.Run("require 'Magic'");
    // DoFile ran the file twice, with and without the ending, and did not mark it as loaded. So
    // require runs it a third time.
    EXPECT_EQ(lua.Eval<int>("runs"), 3);
    EXPECT_FALSE(log.Contains("neither text nor bytecode")) << "A form feed is text.";
    EXPECT_THAT([&] { lua.Service().DoFile("None.lua"); },
                ThrowsMessage<runtime::lua::LuaError>(AllOf(HasSubstr("cannot open None.lua"), HasSubstr("no file"))));
}

TEST_F(LuaFrames, FramesDoNotAllocateOnceWarm) {
    TestLua lua({{kBridgeModule, R"(
        local function Nothing() end
        LuaEngineBridge = setmetatable({}, {__index = function() return Nothing end})
        jit.off()  -- compiling a trace registers its unwind data through malloc
    )"}});
    lua.Run("function LuaCallBackMgr.CallVoidDelegateList() end");
    services.RegSingleton(&lua.Service());
    services.RegSingleton(&CallBackManager::Inst());
    // Calls the services directly and not through Frames, so that allocations of the scene's own
    // frame loop are not counted.
    const auto frame = [&](int events) {
        for (int i = 0; i < events; ++i) {
            CallBackManager::CallVoidDelegate(CallbackId(i), {});
        }
        services.OnFrame();
        CsCallLuaMgr::LuaCallCallTimer(1, 0.02f);
        services.LateUpdate();
    };
    // Two full frames let the buffers grow before counting starts. The empty frame that follows
    // must not give up their memory, or the last full frame would allocate again.
    frame(10);
    frame(10);
    const Allocations allocations;
    frame(0);
    frame(10);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(LuaFrames, CallbacksWaitForALogicFrame) {
    TestLua lua;
    Drive(lua);
    GlobalConfig::s_bUseHalfLogicFrame = true;
    int deliveries = 0;
    for (int frame = 0; frame < 12; ++frame) {
        CallBackManager::CallOnFinished(CallbackId(frame));
        Frames();
        deliveries += static_cast<int>(lua.TakeCalls().size());
    }
    // One callback is queued in each of the 12 frames. Fewer than 12 calls show that some frames
    // pass without a delivery, and the bounds leave open which ones.
    EXPECT_THAT(deliveries, AllOf(testing::Gt(0), testing::Lt(12)));
}

}  // namespace
