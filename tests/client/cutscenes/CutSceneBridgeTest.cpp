/*
 * Plays chains of short cuts through the Lua bridge and checks which callbacks arrive, in which
 * order, and that the resources are given back afterwards. The set-up bakes the cuts and defines
 * `Play` and `Preload`, whose recorders append one string per callback to the Lua table `events`.
 * The tests read that table through `EventsAfter`, which also empties it, so an expectation sees
 * just what came since the previous read. Several calls inside one `RunLua` have no frame between
 * them, and many cases here depend on that.
 */
#include <gmock/gmock.h>

#include "app/startup/FirstMeet.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "script/callbacks/CallBackQueues.h"
#include "tests/support/ClientFixture.h"

namespace {

using testing::ElementsAre;

/// The login screen with three short cuts. The Lua function `Play` records the callbacks of a chain in `events`.
class CutSceneBridgeTest : public ClientFixture {
protected:
    void SetUp() override {
        // The loop gives cut `b` the id 145000012 and a panel clip with id 2. Together with the
        // template's UI_ID of 77, its panel is reported as "panel 77/2". The name `damaged` is
        // declared twice under one id, as a cut and as a raw resource.
        Bake(R"(
            local note = view("note", {UIPanel{}, component "ZUroz.TemplateBinder.TemplateStoryUI" {UI_ID = 77}})
            for i, name in ipairs{"a", "b", "c"} do
                cutscene{id = 145000010 + i, name = name, length = 1, {kind = "camera", from = 0, to = 1, fieldOfView = 30},
                         {kind = "panel", name = "note", template = note, from = 0, to = 1, id = i}}
            end
            cutscene{id = 145000020, name = "damaged", length = 1}
            resource{id = 145000020, name = "damaged", type = "cut", folder = "cutscenes/", extension = ".cut", data = "\10\0"}
        )");
        PlayToLoginScreen();
        // A recorder writes the word, the name and, if there is a third argument, a slash and that
        // id. An empty name leaves a trailing blank, hence "ready " in the expectations. `after`
        // runs once the entry is in the table, so a chain started from `onEnd` records its events
        // behind the "end".
        RunLua(R"(
            Cuts, events = luaBridge.manager.CutSceneBridgeManager, {}
            local function Recorder(word, after)
                return LuaCallBackMgr.Register(function(name, _, id)
                    table.insert(events, word .. " " .. name .. (id and "/" .. id or ""))
                    return after and after()
                end)
            end
            function Play(names, onEnd)
                Cuts.ActiveCutScenes(names, Recorder("start"), Recorder("end", onEnd), Recorder("panel"))
            end
            function Preload(names)
                Cuts.LoadCutSceneListResource(names, Recorder("ready"))
            end
        )");
    }
    // Waits for at least `count` events and then runs six more frames, so that a surplus event
    // still turns up and fails the comparison. Clearing the table makes each count start from
    // zero.
    std::vector<std::string> EventsAfter(int count) {
        RunUntilLua("#events >= " + std::to_string(count));
        RunFrames(6);
        auto events = Eval<std::vector<std::string>>("events");
        RunLua("events = {}");
        return events;
    }
    // A resource that is gone counts as released, and so does one with a count of 2 during this
    // lookup. The answer is computed before `UnLoadResource` gives the lookup back, so asking does
    // not disturb later checks.
    static bool IsReleased(int resID) {
        const auto resource = Service().GetResource(resID);
        const bool released = resource == nullptr || resource->GetRef() == 2;
        Service().UnLoadResource(resource);
        return released;
    }
};

TEST_F(CutSceneBridgeTest, AChainReportsItsStartItsPanelsAndItsEndAndIsThenReleased) {
    // Naming `a` twice in one list must still give a single "ready ".
    RunLua("Preload{'a', 'b', 'a'}");
    EXPECT_THAT(EventsAfter(1), ElementsAre("ready "));
    // `DestoryUI` is replaced by a counter to see how many panels get closed. The second `Play`
    // comes while `a` is running, so it is refused with a log line and adds no event of its own.
    RunLua("closed = 0; function StoryViewMgr.DestoryUI() closed = closed + 1 end; Play{'a', 'b', 'c'}; Play{'c'}");
    EXPECT_TRUE(log.Contains("正在播放剧情a中，无法播放新剧情c"));
    EXPECT_THAT(EventsAfter(2), testing::UnorderedElementsAre("start a", "panel 77/1"));

    RunLua("Cuts.PauseCutScene()");
    RunFrames(60);
    EXPECT_EQ(LightQz::CutScenesSingleton::Inst->CurrentCutSceneName(), "a");
    // `Stop` does not drop the rest of the chain: the panels of `b` and `c` are still reported in
    // order, and the end carries the name of the last cut. All three panels have been closed by
    // then.
    RunLua("Cuts.ResumeCutScene(); Cuts.Stop()");
    EXPECT_THAT(EventsAfter(3), ElementsAre("panel 77/2", "panel 77/3", "end c"));
    EXPECT_EQ(Eval<int>("closed"), 3);
    EXPECT_TRUE(IsReleased(145000011) && IsReleased(145000012) && IsReleased(145000013));
    EXPECT_THROW(RunLua("Play{}"), runtime::lua::LuaError);
}

TEST_F(CutSceneBridgeTest, NoWayOfEndingAChainDisturbsTheNextOne) {
    // The next chain starts before the deferred release, and uses the same cut.
    RunLua("Play{'a'}");
    EventsAfter(2);
    // The chain has one cut, so stopping it here still sends its end. With the start and the panel
    // of the next chain that makes the three events awaited below. `A` finds the cut `a`, as the
    // later "end a" shows.
    RunLua("Cuts.StopCutScene(true); Play{'A'}");
    EventsAfter(3);
    EXPECT_TRUE(Eval<bool>("Cuts.IsInCutSceneMode()"));

    // A chain that is stopped before its last cut, and one that is refused, send no end.
    RunLua("Cuts.Stop(); Play{'b', 'c'}; Cuts.StopCutScene(true); Play{'unknown'}");
    EXPECT_THAT(EventsAfter(1), ElementsAre("end a"));

    // A damaged chain sends one, and its listener can start the next chain at once.
    RunLua("Preload{'b'}");
    EventsAfter(1);
    // The end names `b`, the first cut of the failed chain, and no start or panel is reported for
    // it. The listener then starts `c` from inside the callback, which has to play through
    // normally.
    RunLua("Play({'b', 'damaged'}, function() Play{'c'} end)");
    EXPECT_THAT(EventsAfter(4), testing::UnorderedElementsAre("end b", "start c", "panel 77/3", "end c"));
}

TEST_F(CutSceneBridgeTest, AChainThatIsStoppedBeforeItsLastCutIsReleasedToo) {
    RunLua("Play{'a', 'b'}");
    EXPECT_THAT(EventsAfter(2), testing::UnorderedElementsAre("start a", "panel 77/1"));
    RunLua("Cuts.StopCutScene(true)");
    RunFrames(6);
    EXPECT_TRUE(IsReleased(145000011));
    EXPECT_EQ(runtime::Node::Find("cutSceneUILayer"), nullptr);
}

TEST_F(CutSceneBridgeTest, AChainThatIsSkippedEarlyCancelsNoPreloadAndReportsNoPanelThatHasGone) {
    // The preload shares `a` with the chain that is stopped in the same script. Its "ready " must
    // arrive all the same, while the chain reports its end without a start or a panel.
    RunLua("Play{'a'}; Preload{'a', 'b'}; Cuts.Stop()");
    EXPECT_THAT(EventsAfter(2), testing::UnorderedElementsAre("end a", "ready "));

    RunLua("Play{'b'}");
    // Stops at the moment when a callback with numbers is queued but not yet delivered. The panel
    // has gone by then, so "panel 77/2" must be missing while start and end still arrive.
    RunUntil([] { return !luaBridge::CallBackQueues::Get()._intArrDic.empty(); });
    RunLua("Cuts.Stop()");
    EXPECT_THAT(EventsAfter(2), testing::UnorderedElementsAre("start b", "end b"));
}

TEST_F(CutSceneBridgeTest, ARestartOfTheScriptsEndsTheirChain) {
    // Taken before the chain starts, because the cuts set a field of view of 30 and the restart
    // has to bring the old value back.
    const float fieldOfView = ZUroz::Global::m_Engine->GetMainCamera()->fieldOfView;
    RunLua("Play{'a', 'b'}");
    EventsAfter(2);
    // The pause keeps the chain from finishing by itself, so it is the restart that has to end it.
    // `events` is nil afterwards because the restarted scripts no longer have the test's globals.
    RunLua("Cuts.PauseCutScene(); luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
    RunUntil([] { return ZUroz::FirstMeet::IsDestory; });
    RunFrames(5);

    EXPECT_TRUE(Eval<bool>("events == nil"));
    EXPECT_FALSE(LightQz::CutScenesSingleton::Inst->HasChain());
    EXPECT_TRUE(IsReleased(145000011));
    EXPECT_EQ(ZUroz::Global::m_Engine->GetMainCamera()->fieldOfView, fieldOfView);
    EXPECT_EQ(LightQz::UICamera::mainCamera()->cullingMask, 32u);
    for (const runtime::LogLine& line : log.Lines()) {
        EXPECT_NE(line.level, runtime::LogLevel::Exception) << line.text;
    }
}

}  // namespace
