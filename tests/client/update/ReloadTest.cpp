#include "app/startup/update/ReloadSteps.h"
#include "elements/ElementCombineSingleton.h"
#include "host/config/ClickStreamMgr.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "objects/registry/ObjectSingleton.h"
#include "scene/core/SceneSingleton.h"
#include "tests/client/update/UpdatingClientFixture.h"
#include "ui/input/UIEventListener.h"

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::HasSubstr;

/// Version 1 of the sample at its login screen.
class ReloadTest : public UpdatingClientFixture {
protected:
    void SetUp() override {
        Offer();
        ASSERT_EQ(Play(), kLogin);
    }
    /// Calls a function of the common bridge as a script does.
    std::string CallBridge(const std::string& call) {
        RunLua("luaBridge.EngineBridge.CommonBridge." + call);
        return Outcome(&LoadingScreenIsGone);
    }
    void LogIn() {
        RunFrames(3);
        RunLua("Roles.chosen, Opening.seen = true, true");
        ClickPart("LoginView.view", "enter");
        RunUntilLua("LoginManager.world");
    }
};

TEST_F(ReloadTest, TheReturnToLoginRestartsOnlyForANewerVersion) {
    RunLua("survivor = true");
    EXPECT_EQ(CallBridge("ReCheckHotFix()"), kLogin);
    EXPECT_TRUE(Eval<bool>("survivor"));

    for (const char* offer : {"codeVersion=1", "nlib_code_v=1", "luaVersion=2"}) {
        Offer(offer);
        EXPECT_THAT(CallBridge("ReCheckHotFix()"), HasSubstr("There is a new update.")) << offer;
        EXPECT_EQ(Confirm(&Never), kRestart);
        SetUp();
    }

    Offer("resVersion=2");
    EXPECT_THAT(CallBridge("ReCheckHotFix()"), HasSubstr("Your client will be"));
    const double shown = Time::Now();
    RunUntil(&Never);
    EXPECT_TRUE(DesktopPlugin::restartRequested);
    EXPECT_NEAR(Time::Now() - shown, 11, 1);
}

TEST_F(ReloadTest, AReloadReplacesLuaAndTheScreensAndTheGameCanBePlayedAgain) {
    const std::size_t requests = Downloads().size();
    std::vector<std::size_t> widgetCounts;
    for (int round = 0; round < 3; ++round) {
        LogIn();
        RunUntilLua("HudView.view and World.players[3]");
        RunLua(R"(
            survivor = true
            SocketManager.InstF_CloseSocketCon(false)
            local reset = LuaGlobal.ResetData
            function LuaGlobal.ResetData()
                World.SetMount('stag')  -- It is still loading when the scripts end.
                reset()
            end)");
        const Ref<Node> oldScreen = &PartNode("HudView.view", "leave");

        ASSERT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
        EXPECT_TRUE(Eval<bool>("survivor == nil"));
        EXPECT_TRUE(Global::isReStartLuaSingleton);
        RunFrames(3);
        EXPECT_EQ(oldScreen, nullptr);
        EXPECT_EQ(LightQz::ObjectSingleton::Inst->DisplayObjectQzNums(), 0);
        widgetCounts.push_back(All<LightQz::UIWidget>().size());
    }
    EXPECT_THAT(widgetCounts, testing::Each(widgetCounts.front()));
    EXPECT_EQ(sample.gameServer.Logins().size(), 3u);
    EXPECT_EQ(Downloads().size(), requests);
    for (const LogLine& line : log.Lines()) {
        EXPECT_NE(line.level, LogLevel::Exception) << line.text;
    }
}

TEST_F(ReloadTest, AfterTheServerHasClosedNewScriptsNeedNoRestartButNewResourcesDo) {
    Offer("luaVersion=2");
    LightQz::LuaFileUtils::AddLuaFile("stale", {'x'});
    ASSERT_EQ(CallBridge("ReloadProcess(true)"), kLogin);
    EXPECT_FALSE(LightQz::LuaFileUtils::GetLuaFile("stale"));
    EXPECT_EQ(ShownVersions() + " " + BuildConfig::versionStr, "2/1 1_0_2_1");
    LogIn();

    Offer("luaVersion=2\nresVersion=2");
    EXPECT_THAT(CallBridge("ReloadProcess(true)"), HasSubstr("Your client will be"));
    EXPECT_EQ(Confirm(&Never), kRestart);
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/2");
}

TEST_F(ReloadTest, ARunThatStartsDuringAnotherIsNotHeldUpByIt) {
    // The first run waits for an answer, or for the player.
    const std::pair<Fault, const char*> faults[] = {
        {[](Answer& answer) { answer.delayMilliseconds = 3'600'000; }, "ReCheckHotFix()"},
        {[](Answer& answer) { answer.status = 404; }, "ReCheckHotFix()"},
        {[](Answer& answer) { answer.delayMilliseconds = 3'600'000; }, "ReloadProcess(true)"}};
    for (const auto& [fault, call] : faults) {
        const std::size_t requests = Downloads().size();
        Break("/ver.txt", fault);
        RunLua(std::string("luaBridge.EngineBridge.CommonBridge.") + call);
        RunUntil([&] { return Downloads().size() > requests; });
        RunFrames(200);
        Repair("/ver.txt");
        RunLua("for i = 1, 2 do luaBridge.EngineBridge.CommonBridge.ReloadProcess(true) end");
        RunFrames(100);
        EXPECT_EQ(Outcome(&LoadingScreenIsGone), kLogin) << call;
    }
    LogIn();
}

TEST_F(ReloadTest, AReloadIsReportedStepByStep) {
    const ScopedAssign reports(BuildConfig::isInnerNet, false);
    ClickStreamMgr::Reset();
    ASSERT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
    sample.origin.Set("/batch", Answer{});
    ClickStreamMgr::SendClickStream2BSD(sample.origin.Url("/batch"));
    const std::string batch = sample.origin.Requests().back().body;
    std::vector<std::string> codes;
    for (std::size_t at = batch.find("{id:1"); at != std::string::npos; at = batch.find("{id:1", at + 1)) {
        codes.push_back(batch.substr(at + 4, 7));
    }
    EXPECT_THAT(codes, testing::ElementsAre("1170001", "1179999", "1180001", "1189999", "1190001", "1199999"));
}

TEST_F(ReloadTest, AReloadDuringTheLoadOfAMapLeavesNothingBehind) {
    log.Clear();
    for (const int frames : {0, 5, 20}) {
        LogIn();
        RunFrames(frames);
        FirstMeet::Instance().ReloadProcess();
        ASSERT_EQ(Outcome(&LoadingScreenIsGone), kLogin);
        EXPECT_EQ(LightQz::SceneSingleton::Inst->GetCurTerrainID(), 0) << frames;
    }
    LogIn();
    RunUntilLua("HudView.view and World.entered");
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

TEST_F(ReloadTest, AnswersToTheOldScriptsAreDropped) {
    std::atomic<bool> restarted = false;
    sample.origin.Set("/late", [&restarted](const auto&) {
        while (!restarted) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return Answer{.body = "late"};
    });
    RunLua("url = '" + sample.origin.Url("/late") + "'; file = '" + Data("late") + "'");
    RunLua(R"(
        local bridges = luaBridge.EngineBridge
        local skill, important, rate, none = require("Sample.Combines").wither, true, 1e-3, ""
        luaBridge.manager.ElementBridgeManager.CreateElementCombine(
            skill, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, important, 1, 1, 1, 1, 1, rate, false, 0, none, none, none, none,
            false, none, 0, 0, 0, 0, 1, true, 1, 0)
        bridges.CommonBridge.SendHttpRequest(1, url, false)
        bridges.CommonBridge.LuaCallCSLoadTextByUrl(url, 1)
        bridges.HttpBridge.DownloadStringFile(url, file, 1, true, false)
        -- The new scripts, which use the same numbers, would not reach the login screen if this end were reported.
        local id, part, onEnd = LoginView.view.id, LoginView.view.parts.enter, 3
        luaBridge.manager.RoundRotateBridgeManager.RegDrag(id, part, id, part, 1, false, 0, 0, onEnd))");
    Node& dial = PartNode("LoginView.view", "enter");
    LightQz::UIEventListener::Get(&dial)->CallOnDrag(&dial, {});
    EXPECT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
    RunLua(R"(
        answers = ''
        function LuaHttpManager.OnHttpResponse() answers = answers .. 'http ' end
        function LuaCallBackMgr.CallOnPlayCombineComDic() answers = answers .. 'skill ' end
        function LuaCallBackMgr.CallStringDelegateList(count) answers = answers .. count .. ' ' end)");
    restarted = true;
    RunUntil([this] { return Files::Exists(Data("late")); });
    RunUntil([] { return LightQz::ElementCombineSingleton::AllowElementCombineNums() == 0; });
    RunLua("luaBridge.EngineBridge.CommonBridge.LuaCallCSLoadTextByUrl('" + sample.origin.Url("/late") + "', 2)");
    RunUntilLua("answers ~= ''");
    EXPECT_EQ(Eval<std::string>("answers"), "1 ");
}

TEST_F(ReloadTest, ScreensThatTheOldScriptsStillLoadAreNotGivenToTheNewOnes) {
    // The answers would go to callbacks of the new scripts, which use the same numbers.
    RunLua(R"(
        local reset = LuaGlobal.ResetData
        function LuaGlobal.ResetData()
            reset()
            for id = 1, 9 do
                luaBridge.load.UIResFacade.LoadByPath(id, id, false, {'hud'}, false, 0)
            end
        end)");
    log.Clear();
    ASSERT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
    LogIn();
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

TEST_F(ReloadTest, FiguresAndItemsThatTheOldScriptsHaveNotDeletedAreGone) {
    RunUntil([] { return LightQz::DropItemHandler::background() != nullptr; });
    RunLua(R"(
        luaBridge.manager.DPItemBridgeManager.CreateItem(1)
        luaBridge.manager.DisplayBridgeManager.CreateDisplayObject(1, 0, 0, 0, 1, true, true, 0, 0, 0, 1, 0, true)
        anchor = luaBridge.EngineBridge.EngineBridgeManager.CreateEmptyDisplayObject(0, {0, 0, 0}, {0, 0, 0}, 1))");
    const int anchor = Eval<int>("anchor");
    const auto isAnyItemDrawn = [] { return Node::Find("MergePool0") != nullptr; };
    ASSERT_TRUE(isAnyItemDrawn());
    ASSERT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
    EXPECT_FALSE(isAnyItemDrawn());
    EXPECT_EQ(LightQz::ObjectSingleton::Inst->DisplayObjectQzNums(), 0);
    EXPECT_EQ(LightQz::ObjectSingleton::Inst->GetEmptyDisplayObject(anchor), nullptr);
    RunLua("luaBridge.manager.DPItemBridgeManager.CreateItem(1)");
    EXPECT_TRUE(isAnyItemDrawn());
}

TEST_F(ReloadTest, ARebootInTheSameStateKeepsTheCallbacksAndTheServices) {
    RunLua(R"(
        local onText = LuaCallBackMgr.Register(function() answered = true end)
        luaBridge.EngineBridge.CommonBridge.LoadGainInfoNotice(onText))");
    // The package's scripts count as unpacked.
    runtime::Files::WriteText(LightQz::ResInfo::s_writablePath + "/Luabind/luabind.lua", "");
    log.Clear();
    std::make_shared<ReBootLuaStep>()->Start();
    RunUntilLua("answered");
    LogIn();
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

TEST_F(ReloadTest, TheNewScriptsReceiveTheChatHistoryAgain) {
    RunLua("ZUroz.ChatCacheUtil.AddCache({1, 0}, {2, 0}, 'hello')");
    ASSERT_EQ(CallBridge("ReloadProcess(false)"), kLogin);
    RunLua("function ChatCacheMgr.AddPrivateByJson(json) message = json end");
    RunLua("ZUroz.ChatCacheUtil.LoadCache({1, 0}, {2, 0}, 0)");
    EXPECT_TRUE(Eval<bool>("message == 'hello'"));
}

using ReloadedScriptsTest = UpdatingClientFixture;

TEST_F(ReloadedScriptsTest, KeepTheScreensThatTheyLoadBeforeTheLogin) {
    Bake(R"(script('Core.Main.LuaGlobal', [[
        LuaGlobal = setmetatable({}, {__index = function() return function() end end})
        function LuaGlobal.init()
            local loaded = LuaCallBackMgr.RegisterOnce(function(findId) hud = findId end)
            luaBridge.load.UIResFacade.LoadByPath(0, loaded, false, {'hud'}, false, 0)
        end]]))");
    ASSERT_EQ(Play(), kLogin);
    for (int run = 0; run < 2; ++run) {
        RunUntilLua("hud");
        EXPECT_NE(luaBridge::UIResFacade::GetObjByFindId(Eval<int>("hud")), nullptr) << run;
        RunLua("luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
        ASSERT_EQ(Outcome(&LoadingScreenIsGone), kLogin);
    }
}

TEST_F(ReloadedScriptsTest, HaveOnlyTheirOwnInputHandlers) {
    Bake(R"(script('Core.Main.LuaGlobal', [[
        LuaGlobal = setmetatable({}, {__index = function() return function() end end})
        function LuaGlobal.init()
            taps = luaBridge.manager.TouchStateBridgeManager.AutoRegTouchState(7, 3, 'tap', -1)
        end]]))");
    ASSERT_EQ(Play(), kLogin);
    const std::string callbackOf = "luaBridge.manager.TouchStateBridgeManager.GetCallbackIdByHandleId";
    const std::string oldTaps = "(" + std::to_string(Eval<int>("taps")) + ")";
    RunLua("luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
    ASSERT_EQ(Outcome(&LoadingScreenIsGone), kLogin);
    EXPECT_EQ(Eval<int>(callbackOf + "(taps)"), 7);
    EXPECT_EQ(Eval<int>(callbackOf + oldTaps), 0);
    RunFrames(3);
    RunLua("clicks = 0; function LuaSoundBridgeMgr.Play() clicks = clicks + 1 end");
    ClickPart("LoginView.view", "enter");
    EXPECT_EQ(Eval<int>("clicks"), 1);
}

}  // namespace
