#include <random>
#include <sstream>

#include "objects/sound/SoundSingleton.h"
#include "runtime/graphics/Light.h"
#include "tests/support/Allocations.h"
#include "tests/support/CutSceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Vec3;
using testing::ElementsAre;

class CutScenesSingletonTest : public CutSceneFixture {
protected:
    ~CutScenesSingletonTest() override { runtime::RenderSettings::Current() = {}; }

    static cut::File Wait(float seconds) { return {.length = seconds, .items = {cut::Weather(0, seconds)}}; }
    /// A cut that changes everything that a cut can change.
    static cut::File Busy(bool trueWorld) {
        const cut::Tracks clip = {{cut::kCamClip, {cut::Clip{.id = kCameraClip, .offset = Vec3{1, 2, 3}}.Write()}}};
        const cut::Tracks ride = {{cut::kPosition, {cut::Position(0, 0, {{1, 0, 1}})}},
                                  {cut::kAnim,
                                   {cut::Anim{0, kRun}.Write(), cut::Anim{0.125f, 0, "", kHero, kRun}.Write(),
                                    cut::Anim{0.1875f, 0, "", kProp}.Write()}}};
        return {.length = 0.5f,
                .items = {cut::Camera(0, 1, clip, Bytes().Short(3).Byte(1).Float(20)), cut::Panel(0, 0.25f, kPanel, 1),
                          cut::Object(0, 1, 1, kStatue, ride), cut::Panel(0.125f, 1, kPanel, 2), cut::Shake(0, 1)},
                .trueWorld = trueWorld,
                .soundOnly = true,
                .fog = false,
                .hasUI = true};
    }

    /// The state of the game that a chain must leave as it found it.
    static std::string GameState() {
        const runtime::Camera& camera = MainCamera();
        const runtime::Node& node = camera.GetNode();
        std::ostringstream text;
        text << ToText(node.Transform().Position()) << ToText(node.Transform().Forward()) << node.ActiveInTree()
             << node.Parent() << " camera " << camera.orthographic << camera.fieldOfView
             << (RenderSingleton::Inst->GetCurActiveSceneCamera() == &camera) << runtime::Camera::All().size()
             << " shake " << ToText(RenderSingleton::Inst->GetCameraEffectPosOffset()) << " fog "
             << runtime::RenderSettings::Current().fogEnd << " pick " << Registry().EnableLookAndPick() << " mask "
             << runtime::Node::Find("Camera")->Get<runtime::Camera>()->cullingMask << " mute ";
        for (int group = 0; group < 10; ++group) {
            text << SoundSingleton::Inst->GetGroupMute(static_cast<eSoundGroup>(group));
        }
        return text.str();
    }
    void StartInGame() {
        Start();
        runtime::RenderSettings::Current().fog = true;
        runtime::Node::Find("Camera")->Get<runtime::Camera>()->cullingMask = eWorldMask::eUI;
        SoundSingleton::Inst->SetGroupMute(eSoundGroup::eSG_Group2, true);
    }
    void Preload(const std::vector<std::string>& names) {
        bool ready = false;
        Cuts().LoadCutSceneListResource(names, {}, [&ready](const std::string&, int) { ready = true; });
        Await([&ready] { return ready; });
    }
};

TEST_F(CutScenesSingletonTest, AChainPlaysInOrderAndGivesTheGameBack) {
    const int first = AddCut("a", Busy(false));
    cut::File second = Wait(1);
    second.gameUI = true;
    AddCut("b", second);
    StartInGame();
    const std::string before = GameState();

    Play("A", NewContext("b"));
    EXPECT_FALSE(MainCamera().GetNode().Active());
    EXPECT_EQ(Cuts().UICamera()->cullingMask, 1u << 20);
    EXPECT_EQ(runtime::RenderSettings::Current().fogStart, 200000);
    EXPECT_THAT(GameState(), testing::HasSubstr("pick 0 mask 1048576 mute 1111111101"));
    Cuts().ActiveCutScenes("b", NewContext());
    EXPECT_EQ(Cuts().CurrentCutSceneName(), "a");

    RunTo(1);
    AwaitStart();
    EXPECT_TRUE(Cuts().IsCutting());
    EXPECT_THAT(GameState(), testing::HasSubstr("fog 300 pick 0 mask 32 mute 0010000000"));
    RunTo(0.9375f);
    Frames(1, 0.055);  // A cut ends less than 0.01 seconds before its total time.
    EXPECT_THAT(events, ElementsAre("start a", "ui+ 1", "ui+ 2", "ui- 1", "end a", "ui- 2", "start b", "end b"));
    EXPECT_EQ(GameState(), before);
    EXPECT_EQ(Users(first), 0);
}

TEST_F(CutScenesSingletonTest, StopAndJumpChangeTheRestOfTheChain) {
    for (const char* name : {"a", "b", "c"}) {
        AddCut(name, Wait(5));
    }
    Start();
    Play("a", NewContext("b"));
    Cuts().JumpToCut("c", NewContext("a", NewContext("b")));
    AwaitStart();
    Cuts().Stop(false);
    AwaitStart();
    Cuts().SetSucceedingCut("", nullptr);
    Cuts().Stop(false);
    EXPECT_FALSE(Cuts().HasChain());
    EXPECT_THAT(events, ElementsAre("start a", "end a", "start c", "end c", "start a", "end a"));

    // A cut whose file is loading is not current, but it can be stopped.
    events.clear();
    Service().UnLoadUnRefResource();
    Cuts().ActiveCutScenes("b", NewContext("c"));
    EXPECT_FALSE(Cuts().IsInCutSceneMode());
    Cuts().Stop(true);
    Frames(20);
    EXPECT_THAT(events, ElementsAre("end b"));
}

TEST_F(CutScenesSingletonTest, ALostOrDamagedChainSendsExactlyOneEnd) {
    Bytes shortFile = Wait(1).Write();
    shortFile.all.pop_back();
    AddCut("good", Wait(0.25f));
    AddCutBytes("short", shortFile);
    AddCut("weather", {.items = {cut::Weather(0, 1, 9)}});
    AddCut("noclip", {.items = {cut::Camera(0, 1, {{cut::kCamClip, {cut::Clip{.id = 50000999}.Write()}}})}});
    AddCut("toonew", {.version = 11});
    StartInGame();
    const std::string before = GameState();

    for (const bool preloaded : {false, true}) {
        for (const std::vector<std::string>& names :
             std::vector<std::vector<std::string>>{{"short"},
                                                   {"weather"},
                                                   {"noclip"},
                                                   {"toonew"},
                                                   {"short", "good"},
                                                   {"good", "short", "good"},
                                                   {"good", "noclip"},
                                                   {"good", "unknown", "good"}}) {
            SCOPED_TRACE(testing::PrintToString(names) + (preloaded ? " preloaded" : ""));
            if (preloaded) {
                Preload({"good"});
            }
            int ends = 0;
            Context context = std::make_shared<CutSceneContext>();
            context->funOnCutSceneEnd = [&ends](const std::string&, int, int) { ++ends; };
            for (std::size_t i = names.size(); i-- > 1;) {
                const Context next = std::exchange(context, std::make_shared<CutSceneContext>());
                context->mSucceedingCut = names[i];
                context->mSucceedingCutContext = next;
            }
            Cuts().ActiveCutScenes(names[0], context);
            FramesUntil([&ends] { return ends > 0; });
            Frames(5);
            Cuts().Stop(false);
            EXPECT_EQ(ends, 1);
            EXPECT_FALSE(Cuts().HasChain());
            EXPECT_EQ(GameState(), before);
        }
    }
}

TEST_F(CutScenesSingletonTest, ACutOfAPackThatIsNotInstalledEndsAtOnce) {
    AddCut("a", Wait(1));
    Start();
    GlobalConfig::s_bHasExtraPack = true;
    const Context head = NewContext("missing", NewContext("a"));
    head->mSucceedingCutContext->mSucceedingCutContext->funOnCutSceneEnd = [this](const std::string& name, int, int) {
        Record("last " + name);
    };
    Cuts().ActiveCutScenes("a", head);
    EXPECT_THAT(events, ElementsAre("last a"));
    EXPECT_FALSE(Cuts().HasChain());
}

TEST_F(CutScenesSingletonTest, ACutWaitsForItsResourcesOnlyAsLongAsItsContextSays) {
    AddCut("a", {.length = 9, .items = {cut::Panel(8, 9, 115000999, 0), cut::Panel(8, 9, kPanel, 0)}});
    Start();
    for (const auto& [wait, expected] : {std::pair{-1.0f, 6 + kStep}, {2.0f, 2}, {0.0f, 0}}) {
        const Context context = NewContext();
        context->mResWaitTime = wait;
        std::string progress;
        context->funOnResLoaded = [&progress](int, int, int loaded, int needed) {
            progress = std::to_string(loaded) + "/" + std::to_string(needed);
        };
        Cuts().ActiveCutScenes("a", context);
        Await([&progress] { return progress == "1/2"; });
        Frames(1, 0);
        double waited = 0;
        for (; !Cuts().CurrentCutScene()->IsActive(); waited += kStep) {
            Frames(1, kStep);
        }
        EXPECT_NEAR(waited, expected, kStep);
        Cuts().Stop(true);
    }
    EXPECT_TRUE(log.Contains("cForceActiveTime = 6"));
}

TEST_F(CutScenesSingletonTest, PreloadsAnswerOnceAndShareOneTimelineWithAPlay) {
    const int a = AddCut("a", Busy(false));
    const int b = AddCut("b", Wait(1));
    const int c = AddCut("c", Wait(1));
    Start();
    const auto record = [this](const std::string& name, int id) { Record(name + "#" + std::to_string(id)); };
    Cuts().LoadCutSceneResource("a", {}, record);
    Cuts().ActiveCutScenes("a", NewContext());
    Await([] { return Cuts().IsInCutSceneMode(); });
    Cuts().Stop(true);  // This destroys the timeline, whose resources are still loading.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("end a", "a#0"));

    Cuts().LoadCutSceneResource("c", luaBridge::CallbackId(1), record);
    Cuts().DestoryCutSceneResource("c");
    Cuts().LoadCutSceneResource("a", luaBridge::CallbackId(2), record);
    const std::vector<std::string> names = {"a", "a", "b"};
    Cuts().LoadCutSceneListResource(names, luaBridge::CallbackId(3), record);
    Await([this] { return events.size() == 2; });
    Cuts().LoadCutSceneListResource(std::vector<std::string>{"b", "a", "b", "unknown"}, luaBridge::CallbackId(4),
                                    record);
    EXPECT_THAT(events, ElementsAre("a#2", "#3", "#4"));
    EXPECT_FALSE(log.Contains("(15MB)"));

    Cuts().LoadCutSceneListResource(std::vector<std::string>{"a", "b", "c"}, luaBridge::CallbackId(5), {});
    EXPECT_TRUE(log.Contains("(15MB). 18000"));
    const Context context = NewContext("c");
    context->mbAutoDelete = false;
    Play("a", context);
    EXPECT_EQ(Cuts().GetCheckResult(), static_cast<int>(eCutSceneResInspectionResult::eAllExist));
    EXPECT_THAT((std::vector{Users(a), Users(b), Users(c)}), ElementsAre(1, 1, 1));

    Cuts().DestoryCutSceneResource("b");
    EXPECT_TRUE(CutCamera().GetNode().Active());
    Cuts().DestoryCutSceneResource("a");  // The first release only stops the current cut.
    EXPECT_FALSE(Cuts().HasChain());
    EXPECT_EQ(Users(a), 1);
    Cuts().DestoryCutSceneListResource(std::vector<std::string>{"a", "c"});
    EXPECT_THAT((std::vector{Users(a), Users(b), Users(c), Users(kPanel)}), ElementsAre(0, 0, 0, 0));
}

TEST_F(CutScenesSingletonTest, EveryPanelReportsItsEndEvenIfTheFirstReportReleasesTheCut) {
    AddCut("a", Busy(false));
    StartInGame();
    Play("a");
    FramesUntil([this] { return std::ranges::count(events, "ui+ 2") > 0; });
    onEvent = [this] {
        if (events.back() == "ui- 1") {
            Cuts().DestoryCutSceneResource("a");
        }
    };
    Cuts().Stop(true);
    EXPECT_EQ(std::ranges::count(events, "ui- 2"), 1);
}

TEST_F(CutScenesSingletonTest, StopsJumpsAndReleasesInAnyCallbackLeaveNothingBehind) {
    const std::vector<std::string> names = {"a", "b"};
    const std::vector<int> resources = {AddCut("a", Busy(false)), AddCut("b", Busy(true)), kPanel, kCameraClip};
    StartInGame();
    const std::string before = GameState();
    const auto countNodes = [] {
        return std::ranges::count_if(runtime::Loaded<runtime::Node>(), [](runtime::Node* node) {
            const std::string& name = node->Name();
            return name.starts_with("_Fake") || name == "CutSceneCamBase" || name == "cutSceneUILayer" ||
                   (name == "line" && node->Root().Name() == "uiroot");
        });
    };

    std::mt19937 random(1);
    const auto newChain = [&] {
        const Context context = NewContext(random() % 2 != 0 ? names[random() % 2] : "");
        context->mbAutoDelete = random() % 2 != 0;
        context->mbUseCtrlData = random() % 2 != 0;
        context->funOnResLoaded = [this](int, int, int, int) { Record("loaded"); };
        return context;
    };
    int budget = 0;
    const auto interfere = [&] {
        const std::string& name = names[random() % 2];
        switch (budget-- > 0 ? random() % 14 : 99) {
            case 0: Cuts().Stop(true); break;
            case 1: Cuts().Stop(false); break;
            case 2: Cuts().JumpToCut(name, newChain()); break;
            case 3: Cuts().DestoryCutSceneResource(name); break;
            case 4: Cuts().ActiveCutScenes(name, newChain()); break;
            case 5: Cuts().LoadCutSceneResource(name, {}, [this](const std::string&, int) { Record("ready"); }); break;
            case 6: Cuts().IsPaused() ? Cuts().Resume() : Cuts().Pause(); break;
            default: break;
        }
    };
    onEvent = interfere;
    for (int round = 0; round < 1000; ++round) {
        if (round % 20 == 0) {
            Service().UnLoadUnRefResource();
        }
        budget = 30;
        Cuts().ActiveCutScenes(names[random() % 2], newChain());
        for (int frames = random() % 12; frames > 0; --frames) {
            Frames(1, kStep);
            if (random() % 4 == 0) {
                interfere();
            }
        }
        budget = 0;
        Cuts().Stop(true);
        Cuts().DestoryCutSceneListResource(names);
        ASSERT_EQ(GameState(), before) << round;
        ASSERT_EQ(Registry().DisplayObjectQzNums(), 0) << round;
        ASSERT_EQ(countNodes(), 0) << round;
        for (const int id : resources) {
            ASSERT_EQ(Users(id), 0) << round << " " << id;
        }
        ASSERT_FALSE(std::ranges::any_of(log.Lines(), [](const runtime::LogLine& line) {
            return line.level == runtime::LogLevel::Exception;
        })) << round;
        log.Clear();
    }
    EXPECT_GT(std::ranges::count(events, "ui+ 2"), 100);
    EXPECT_EQ(std::ranges::count(events, "ui+ 2"), std::ranges::count(events, "ui- 2"));
}

TEST_F(CutScenesSingletonTest, AToolPlaysASectionByItsOwnClock) {
    AddCut("a", Wait(9));
    Start();
    Preload({"a"});
    Cuts().mEditorPlaying = true;
    Cuts().ActiveCutScenes("a", NewContext());
    CutScenes& cut = *Cuts().CurrentCutScene();
    cut.SetIsInLoop(true);
    cut.Data()->SetCutSceneEndFrame(90);
    cut.Data()->SetCutSceneStartFrame(30);
    Cuts().UpdateTime(1.5f);
    Frames();
    EXPECT_EQ(cut.CurrentTime(), 2.5f);
    Cuts().UpdateTime(2);
    Frames();
    EXPECT_THAT(events, ElementsAre("start a", "end a"));
}

TEST_F(CutScenesSingletonTest, ShutdownInMidCutSendsNoEnd) {
    AddCut("a", Busy(false));
    AddCut("b", Wait(1));
    Start();
    Play("a");
    RunTo(0.25f);
    Cuts().LoadCutSceneResource("b", {}, {});
    StopServices();
    EXPECT_THAT(events, testing::Not(testing::Contains("end a")));
}

TEST_F(CutScenesSingletonTest, AFrameOfKeysAllocatesNothing) {
    const cut::Tracks tracks = {
        {cut::kPosition, {cut::Position(0, 9, {{}, {1, 2, 3}}), cut::Position(9, 0, {{9, 0, 0}})}},
        {cut::kRotation, {cut::Tangent(0, cut::kTangent), cut::LookAt(1, 2)}}};
    AddCut("a", {.length = 9,
                 .items = {cut::Camera(0, 9, tracks), cut::Object(0, 9, 2, kStatue, tracks), cut::Shake(0, 9)}});
    Start();
    Play("a");
    LoadedRole(2);
    const Allocations allocations;
    for (int i = 0; i < 100; ++i) {
        Cuts().SingletonUpdate(0, 0.02f);
    }
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
