/*
 * Plays the baked sample against servers on the loopback address and checks scripts, network,
 * drawing, baking, error reports and quitting. Most tests call Bake, whose argument is Lua that
 * changes the sample's description, then run the client up to some screen and inspect it through
 * Lua and the node tree. Replacements for connect and getaddrinfo note contacted hosts in
 * ContactedHosts, whichever library calls them. The last fixture starts the client as a separate
 * process, to test exit codes, output and kills.
 */
#include <arpa/inet.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <netdb.h>

#include <mutex>
#include <random>
#include <set>

#include "data/shader/ShaderManager.h"
#include "host/config/SettingBridge.h"
#include "kernel/app/EventMgr.h"
#include "kernel/app/IntervalTimer.h"
#include "resources/core/ErrorTextures.h"
#include "resources/core/ResourceRelationshipCsv.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Image.h"
#include "runtime/graphics/Texture.h"
#include "runtime/input/Input.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/platform/Process.h"
#include "script/callbacks/CallBackManager.h"
#include "tests/support/Allocations.h"
#include "tests/support/ClientFixture.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/text/UILabel.h"

namespace {

/// The hosts that this process has looked up or connected to.
class ContactedHosts {
public:
    // The hosts are static because the C functions below have no object to keep them in, and
    // locked because connections may be made on several threads. Repeated contacts collapse into
    // one entry of the set.
    static void Add(const std::string& host) {
        const std::lock_guard lock(mutex_);
        hosts_.insert(host);
    }
    // Returns the hosts and empties the set in one step under the lock, so no host added meanwhile
    // is lost. A call that ignores the result starts a new count.
    static std::set<std::string> Take() {
        const std::lock_guard lock(mutex_);
        return std::exchange(hosts_, {});
    }

private:
    static inline std::mutex mutex_;
    static inline std::set<std::string> hosts_;
};

}  // namespace

// These two replace the C library's functions for all libraries of the test program.

extern "C" int connect(int socket, const sockaddr* address, socklen_t size) {
    char host[NI_MAXHOST], port[NI_MAXSERV];
    // Unix sockets have no host and are skipped. The numeric flags make getnameinfo format the
    // address without a name lookup of its own. If it fails, nothing is noted, but the connection
    // is still attempted.
    if (address->sa_family != AF_UNIX &&
        getnameinfo(address, size, host, sizeof host, port, sizeof port, NI_NUMERICHOST | NI_NUMERICSERV) == 0) {
        ContactedHosts::Add(std::string(host) + ":" + port);
    }
    // RTLD_NEXT finds the next definition in the search order after this one, which is the C
    // library's. Calling connect by name would call this function again without end.
    return reinterpret_cast<decltype(&connect)>(dlsym(RTLD_NEXT, "connect"))(socket, address, size);
}

extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** result) {
    // A null host asks for local addresses and names nobody. The loopback address is skipped here
    // because connect notes it together with its port. Other names are noted without a port, even
    // if no connection follows the lookup.
    if (host != nullptr && std::string_view(host) != "127.0.0.1") {
        ContactedHosts::Add(host);
    }
    return reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"))(host, service, hints, result);
}

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

/// The whole client on the sample.
class SampleTest : public ClientFixture {
protected:
    static std::string Loopback(int port) { return "127.0.0.1:" + std::to_string(port); }
};

TEST_F(SampleTest, TheScriptLogsInAndReadsTheAnswerAcrossThreads) {
    Bake();
    PlayToTheAnswer();
    EXPECT_THAT(sample.gameServer.Logins(), ElementsAre("Traveller"));
    EXPECT_EQ(Eval<int>("LoginManager.world.map"), 1);
    EXPECT_EQ(Eval<float>("LoginManager.world.x"), 32);
    EXPECT_EQ(Eval<float>("LoginManager.world.z"), 28);
    EXPECT_TRUE(Global::HasEnterSelectServer());

    // These textures may still be loading when the answer arrives, so the test runs on until they
    // are there.
    RunUntil([] { return LightQz::ErrorTextures::GetErrorTex(LightQz::GlobalConfig::s_TRANSPARENTERROR) != nullptr; });
    EXPECT_NE(LightQz::ShaderManager::Inst->GetShader(33201), nullptr);
    EXPECT_THAT(PartNode("LoginView.view", "status").Get<LightQz::UILabel>()->text(), HasSubstr("You are on map 1."));
    // Quitting first means that errors logged during the shutdown are found as well.
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(SampleTest, TheLoginScreenIsDrawnInTheFrameInWhichTheLoadingScreenGoes) {
    Bake();
    options.openGl = true;
    options.width = 320, options.height = 180;
    Start();
    RunUntil(&Global::HasEnterSelectServer);
    // No further frame runs between the condition and the picture, so a loading screen that stayed
    // one frame longer would be seen here. The row is 42 above the bottom of 180 rows, hence 179 -
    // 42.
    EXPECT_GT(client->Screenshot().At(98, 179 - 42)[0], 240) << "The backdrop's moon.";
}

TEST_F(SampleTest, TheLoginScreenDrawsAndItsButtonReactsToThePress) {
    Bake();
    options.openGl = true;
    options.width = 640, options.height = 360;
    PlayToLoginScreen();
    const Vec2 button = ScreenPoint(PartNode("LoginView.view", "enter"));
    // Takes y from the bottom, as ScreenPoint gives it, and turns it into a row from the top. Each
    // call makes a new screenshot, so the same point can be compared before and after the press.
    const auto redAt = [this](float x, float y) {
        return client->Screenshot().At(static_cast<int>(x), 359 - static_cast<int>(y))[0];
    };
    EXPECT_GT(redAt(195, 83), 240) << "The backdrop's moon.";
    const int idle = redAt(button.x - 65, button.y);
    EXPECT_GT(idle, 200);

    Input::ReportMouse({button.x, 360 - button.y});
    Input::ReportKey(Key::Mouse0, true);
    // Several frames, because the button may take a while to reach its pressed colour.
    RunFrames(10);
    EXPECT_LT(redAt(button.x - 65, button.y), idle - 20);
    // Pressing alone must not log in; that happens after the release below.
    EXPECT_THAT(sample.gameServer.Logins(), IsEmpty());
    Input::ReportKey(Key::Mouse0, false);
    RunUntilLua("LoginManager.world");
}

TEST_F(SampleTest, TheLoginEffectIsClippedToItsPanelAndDrawnBetweenTheWindowAndTheButton) {
    // These particles would cover the whole screen.
    Bake(R"(effect{id = 30000001, name = "sparks", root = node "sparks" {particles{
        shader = "lightqz/particle/particle_add_color", texture = {id = 15, name = "defaulttex"}, rate = 100,
        box = {1280, 720, 1}, lifetime = 5, size = 360, velocity = {x = 0, y = 0}, colors = {{0, 0, 0, 1, 1}}}}})");
    options.openGl = true;
    options.width = 320, options.height = 180;
    PlayToLoginScreen();
    // The effect becomes active some time after the screen is shown; the three frames after that
    // let its particles appear.
    RunUntil([] { return PartNode("LoginView.view", "sparks").ActiveInTree(); });
    RunFrames(3);

    const runtime::Image image = client->Screenshot();
    const auto blueAt = [&image](int x, int y) { return image.At(x, 179 - y)[2]; };
    // The window covers x from 103 to 217 and y from 107 to 148.
    for (const auto& [x, y] : {std::pair(105, 127), std::pair(214, 127), std::pair(160, 109), std::pair(160, 146)}) {
        // The points lie 2 or 3 pixels inside the window's edges: 105 against 103 on the left, 214
        // against 217 on the right. Full blue there shows that the clipping does not cut too much.
        EXPECT_EQ(blueAt(x, y), 255) << x << ", " << y;
    }
    // The counterparts lie 2 or 3 pixels outside: 100 against 103, 219 against 217, 104 against
    // 107 and 151 against 148. Together the two loops pin each edge down to a few pixels.
    for (const auto& [x, y] : {std::pair(100, 127), std::pair(219, 127), std::pair(160, 104), std::pair(160, 151)}) {
        EXPECT_LT(blueAt(x, y), 160) << x << ", " << y;
    }
    // The particles cover this point too, so little blue means that the button is drawn over them.
    EXPECT_LT(blueAt(127, 121), 160) << "The button.";

    RunLua("LoginView.Close()");
    RunFrames(2);
    EXPECT_THAT(runtime::Loaded<runtime::ParticleSystem>(), testing::SizeIs(1)) << "Only the template's remains.";
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(SampleTest, TheScreensAreTranslatedToTheFirstLanguageIfThatOfTheSystemIsNotOffered) {
    Bake(R"(settings{hotload = true}
            language{key = "korea", name = "한국어", texts = {["Enter the world"] = "시작"}}
            language{key = "french", name = "Français", texts = {}})");
    PlayToLoginScreen();
    EXPECT_EQ(luaBridge::SettingBridge::ReadValue("Language"), "korea");
    // The English text is the key of the translation, so the label shows the entry for "Enter the
    // world".
    EXPECT_EQ(PartNode("LoginView.view", "enter").Child("label")->Get<LightQz::UILabel>()->text(), "시작");
}

TEST_F(SampleTest, ASoundAndAModelThatAreDescribedAgainReplaceTheFirstOnes) {
    // Describing the bush again must return its first id. The assert runs while baking, so a new
    // id already fails Bake; the rest of the test shows that the client can use the replaced
    // sound.
    Bake(R"(sound{name = "click", seconds = 0.1, notes = {{key = 81, level = 0.2, decay = 0.02}}}
            local first = models.bush.id
            local second = model{name = "bush", material = "scenery", box{size = {1, 1, 1}, color = rgb(0xffffff)}}.id
            assert(first == second))");
    PlayToLoginScreen();
    RunLua("LuaSoundBridgeMgr.Play('click')");
    RunFrames(10);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(SampleTest, AReleaseGivesNewIdsOnlyToWhatIsNew) {
    // Without this, a new figure would play the animations of another, and a new package would have files twice.
    Bake(R"(
        local ids, names, add = {}, {}, resource
        function resource(spec)
            local name = spec.type .. " " .. spec.name
            assert((ids[name] or spec.id) == spec.id and (names[spec.id] or name) == name, name .. " " .. spec.id)
            ids[name], names[spec.id] = spec.id, name
            add(spec)
        end
        local function describe(name, id, columns)
            for _, kit in ipairs{"canvas", "maps", "puppets", "sprites"} do
                include("world2d/kit/" .. kit .. ".lua")
            end
            local motion = {frames = 1, frameRate = 1, puppet = function() return {knob({0, 0, 0}, 1, {1, 1, 1})} end}
            spriteFigure{id = 20000900 + id, name = name, motions = {stand = motion, run = motion},
                         frame = {width = 8, height = 8, groundLine = 0, pixelsPerUnit = 4}}
            local tree = scenery{name = name .. "_tree", base = canvas(0, 0, 1, 1), crown = canvas(0, 0, 1, 1),
                                 footprint = {0, 0, 0, 0}, shadow = {0, 0, 1, 1}}
            map2d{id = 9, name = "isle", ground = canvas(0, 0, 4 * columns, 8), props = {{tree, 1, 1}},
                  entrance = {1, 1}, walkable = function() return true end}
            local worm = skeleton{name = name, joints = {{"bip001", nil, {0, 0, 0}}},
                                  motions = {stand = {seconds = 1, {0, {}}}, hit = {seconds = 1, {0, {}}}}}
            figure{name = name .. "_worm", skeleton = worm, parts = {skin = ball{radius = 1, color = rgb(0), joint = "bip001"}}}
            view(name .. "_view", {})
            combine{name = name}
        end
        describe("first", 1, 2)
        release{change = function() describe("second", 2, 3) end}
        release{package = true, change = function() describe("first", 1, 1) end})");
}

TEST_F(SampleTest, ASkillOfTheExtraPackLeavesTheListOfSkillsInThePackage) {
    // Overriding tools.read supplies the text of wink.lua, so no such file is needed.
    Bake(R"(settings{hotload = true}
            tools.read = function() return "combine{name = 'wink'}" end
            extrapack "wink.lua")");
    EXPECT_TRUE(Files::Exists(sample.PackageFolder() + "/bytes/element.bytes"));
}

TEST_F(SampleTest, WhatIsBakedAnewUnderTheSameVersionIsPlayed) {
    for (const std::string text : {"first", "second"}) {
        // The text goes into a script and into the name of a node on the login screen, so both the
        // scripts and the screens must come from the new package.
        Bake("settings{hotload = true} release{change = function() script('Sample.Texts', [[return {notConnected = '" +
             text + "'}]]) loginScreen{group('" + text + "', {})} end}");
        // Without this, the second round could start from what the first one installed under the
        // same version.
        sample.ForgetInstalledVersions();
        PlayToLoginScreen();
        const Node& status = PartNode("LoginView.view", "status");
        EXPECT_EQ(status.Get<LightQz::UILabel>()->text(), text);
        EXPECT_NE(status.Parent()->Parent()->Child(text), nullptr);
        Quit();
    }
}

TEST_F(SampleTest, ATabOfTheSecondScreenIsDrivenByItsScript) {
    Bake();
    PlayToTab("basics");
    ClickPart("GalleryView.tab", "turn");
    // One click turns the square by 15 degrees, which proves that the tab's script received it.
    EXPECT_EQ(PartNode("GalleryView.tab", "square").Transform().LocalEuler().z, 15);
    // The login view has gone by now: its variable is nil, which reads as false.
    EXPECT_FALSE(Eval<bool>("LoginView.view"));
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(SampleTest, TheServerCorrectsTheCachedSchema) {
    Bake();
    PlayToTheAnswer();
    Quit();
    const std::string cache = sample.DataFolder() + "/messageLua.json";
    // The client is stopped while its cached schema is changed, so the next start finds a field
    // name that the server does not use.
    Files::WriteText(cache, text::Replace(Files::ReadText(cache), "\"map\"", "\"outdated\""));
    PlayToTheAnswer();
    EXPECT_EQ(Eval<float>("LoginManager.world.x"), 32);
    // Reading the position correctly is not enough: the corrected schema must also have been
    // written back for later starts.
    EXPECT_THAT(Files::ReadText(cache), testing::Not(HasSubstr("outdated")));
}

TEST_F(SampleTest, TheScriptLogsInAgainAfterTheServerHangsUp) {
    Bake();
    PlayToTheAnswer();
    sample.gameServer.HangUp();
    // The loss has to be seen first. Otherwise the next wait could be satisfied by the world of
    // the old connection.
    RunUntilLua("not LoginManager.world");
    RunUntilLua("LoginManager.world");
    // One login is from the start and one from the script itself, as nobody clicks a second time.
    EXPECT_EQ(sample.gameServer.Logins().size(), 2u);
}

TEST_F(SampleTest, AnAttemptAtASilentServerEndsAndThePlayerCanTryAgain) {
    // Accepts connections and reads what arrives without ever answering. The loop ends when
    // Receive reports the end of the connection.
    const sample::LoopbackServer silent([](const sample::LoopbackServer::Connection& connection) {
        for (std::string received; connection.Receive(received);) {
        }
    });
    Bake();
    PlayToLoginScreen();
    // Changes the address in the running client, so the test can go from the silent server to the
    // real one without a new bake.
    const auto setServer = [](int port) { RunLua("ZUroz.Config.BuildConfig.NAserversUrl = '" + Loopback(port) + "'"); };
    setServer(silent.Port());
    ClickPart("LoginView.view", "enter");
    // Waits for the attempt to begin before waiting for its end; otherwise the second wait could
    // succeed before the click has taken effect.
    RunUntilLua("LoginManager.attempt");
    RunUntilLua("not LoginManager.attempt");
    EXPECT_THAT(PartNode("LoginView.view", "status").Get<LightQz::UILabel>()->text(), HasSubstr("does not answer"));
    setServer(sample.gameServer.Port());
    ClickPart("LoginView.view", "enter");
    // The attempt may already have succeeded by now, so either state shows that the second click
    // was accepted.
    EXPECT_TRUE(Eval<bool>("LoginManager.attempt or LoginManager.world"));
    RunUntilLua("LoginManager.world");
}

TEST_F(SampleTest, OnlyTheConfiguredHostsAreContacted) {
    // An error and a held mouse button are what the client would report to its telemetry hosts.
    const auto play = [this] {
        // Discards what was noted before, such as contacts of an earlier round.
        ContactedHosts::Take();
        Input::ReportKey(Key::Mouse0, true);
        PlayToLoginScreen();
        Input::ReportKey(Key::Mouse0, false);
        RunLua("LoginManager.Login()");
        RunUntilLua("LoginManager.world");
        Log::Error("An error worth reporting.");
        // Gives a report that is sent in the background time to make its connection.
        RunFrames(100);
        Quit();
        return ContactedHosts::Take();
    };
    Bake("settings{isInnerNet = false}");
    // With hotload off, the game server must be the sole contact. The second round switches it on,
    // and the origin joins.
    EXPECT_THAT(play(), ElementsAre(Loopback(sample.gameServer.Port())));
    Bake("settings{hotload = true, publicKey = 'Zq'}");
    EXPECT_THAT(play(), UnorderedElementsAre(Loopback(sample.gameServer.Port()), Loopback(sample.origin.Port())));
    // The key is one of the settings, and the log must not show it.
    EXPECT_FALSE(log.Contains("=Zq"));
}

TEST_F(SampleTest, ADamagedLuaPackageIsReplacedFromAnUnreliableOrigin) {
    Bake("settings{hotload = true}");
    Files::WriteText(sample.PackageFolder() + "/origin_lua64.zip", "damaged");
    // The handler runs on the server's side, possibly on another thread than the test, so the
    // counter is atomic.
    std::atomic<int> requests = 0;
    sample.origin.Set("/LuaDiff64_0to1.zip", [&](const sample::HttpServer::Request& request) {
        auto answer = sample.origin.FileAnswer(request.path);
        // The first answer breaks off after half of its body, and later ones are sent whole, as
        // SIZE_MAX cuts nothing. Exactly two requests therefore mean one failure and one
        // successful retry.
        answer.cutAfter = ++requests == 1 ? answer.body.size() / 2 : SIZE_MAX;
        return answer;
    });
    PlayToTheAnswer();
    EXPECT_EQ(requests, 2);
    Quit();
    PlayToTheAnswer();
    EXPECT_EQ(requests, 2) << "The second start downloads no scripts.";
}

TEST_F(SampleTest, TheHooksOfLowerFoldersAreConnected) {
    // Replaces the bridge's script by functions that note their names in `seen`. End writes to the
    // log instead, because after the client has gone no Lua state is left to ask.
    Bake(R"(script("LightQz.LuaEngineBridge", [[
        seen = {}
        LuaEngineBridge = {}
        for _, name in ipairs{"BeginAddSingleton", "EndAddSingleton", "UpdatePre", "Update"} do
            LuaEngineBridge[name] = function() seen[name] = true end
        end
        function LuaEngineBridge.End() ZUroz.Log.CLogLib.CLog.InfoU("The scripts end.") end
    ]]))");
    PlayToTheAnswer();
    RunUntilLua("seen.BeginAddSingleton and seen.EndAddSingleton and seen.UpdatePre and seen.Update");

    RunLua("CallTimer.After(1, function() seen.timer = true end)");
    RunUntilLua("seen.timer");

    RunLua("LuaEventMgr.Listen('Test', function(value) seen.events = (seen.events or '') .. tostring(value) end)");
    EventMgr::Inst->RaiseEvent("Test", Value());
    EventMgr::Inst->RaiseEventInt("Test", 7);
    EventMgr::Inst->RaiseEventBool("Test", true);
    // The listener appends each value as text: the empty value arrives as "nil", then come 7 and
    // true.
    EXPECT_EQ(Eval<std::string>("seen.events"), "nil7true");

    const int id = Eval<int>("LuaCallBackMgr.Register(function(value) seen.callback = value end)");
    // The id stands for the Lua function on the C++ side. The test waits for the result, as the
    // call may reach Lua in a later frame.
    luaBridge::CallBackManager::CallVoidDelegate(luaBridge::CallbackId(id), {.value0 = 5});
    RunUntilLua("seen.callback == 5");

    RunUntil([] { return IntervalTimer::getDistanceTime() > 0; });

    // Destroys the client directly, so that the scripts' end and the flag are its own work and not
    // that of Quit.
    client.reset();
    EXPECT_TRUE(log.Contains("The scripts end."));
    EXPECT_TRUE(Global::isQuitGame);
}

TEST_F(SampleTest, OnlyTheSceneIsDrawnWhileAViewCoversTheWorld) {
    using luaBridge::UIShowFacade;
    // As bits, 275 is 256 + 16 + 2 + 1 and 272 is 256 + 16, so covering the world takes layers 0
    // and 1 from the camera and leaves 4 and 8.
    constexpr uint32_t kEverything = 275, kOnlyScene = 272;
    Bake();
    PlayToLoginScreen();
    const Camera& camera = *Global::m_Engine->GetMainCamera();
    EXPECT_EQ(camera.cullingMask, kEverything);

    const int view = Eval<int>("LoginView.view.id");
    UIShowFacade::OpenView(view, view, {.layerType = UIShowFacade::MainUI, .isShowMask = true, .isCloseCamera = true});
    EXPECT_EQ(camera.cullingMask, kOnlyScene);
    UIShowFacade::HideView(view);
    EXPECT_EQ(camera.cullingMask, kEverything);
    UIShowFacade::ReShowView(view);
    EXPECT_EQ(camera.cullingMask, kOnlyScene);
    UIShowFacade::inst()->DestoryComp(view);  // It is destroyed without being closed.
    EXPECT_EQ(camera.cullingMask, kEverything);
}

TEST_F(SampleTest, ErrorsInAFrameAndInAHandlerAreLoggedAndTheGameGoesOn) {
    Bake();
    PlayToTheAnswer();
    // The timer with delay 0 runs first although it is registered second, sets `order` to "a" and
    // then fails. The other two must still run, in the order of their registration. The message
    // handler counts its calls before it fails.
    RunLua(R"(
        CallTimer.After(0.01, function() order = order .. "b" end)
        CallTimer.After(0, function() order = "a" error("in a timer") end)
        CallTimer.After(0.01, function() order = order .. "c" end)
        SocketManager.Listen(require("Sample.Messages").EnterWorld, function()
            answers = (answers or 0) + 1
            error("in a handler")
        end)
        LoginManager.SendLogin()
    )");
    RunUntilLua("answers == 1");
    // Ten more frames would reveal a message that is delivered a second time.
    RunFrames(10);
    EXPECT_EQ(Eval<std::string>("order"), "abc");
    EXPECT_EQ(Eval<int>("answers"), 1) << "A message is not delivered again because its handler failed.";
    RunLua("LoginManager.SendLogin()");
    // The handler must still be registered after its failure, so a second answer raises the count.
    RunUntilLua("answers == 2");
    for (const char* text : {"in a timer", "in a handler"}) {
        EXPECT_THAT(Errors(), testing::Contains(testing::AllOf(HasSubstr(text), HasSubstr("stack traceback"))));
    }
}

TEST_F(SampleTest, QuittingAtAnyStageUpToTheLoginScreenEndsAllThreads) {
    Bake();
    // Linux keeps one folder per thread of the process here.
    const auto countThreads = [] { return Files::ListFolders("/proc/self/task").size(); };
    PlayToTheAnswer();  // It starts the threads that last as long as the process.
    Quit();
    const std::size_t threads = countThreads();

    bool shown = false;
    // The step grows with the count: 1 up to 8 frames, then 8 is followed by 10 and 16 by 19. The
    // early stages are tried one by one, and the loop ends once a start has shown the login
    // screen.
    for (int frames = 0; !shown; frames += 1 + frames / 8) {
        Start();
        RunFrames(frames);
        shown = Global::HasEnterSelectServer();
        client.reset();
        ASSERT_THAT(Loaded<Node>(), IsEmpty()) << "after " << frames << " frames";
        Quit();
    }
    // A thread may need a moment to disappear from the list after its client has gone, so the
    // count is awaited and not compared at once.
    FramesUntil([&] { return countThreads() <= threads; });
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(SampleTest, AnIdleFrameOfTheConnectedClientAllocatesNothing) {
    Bake();
    PlayToLoginScreen();
    RunLua("World.LookAround = function() end");                // The server then sends nothing more.
    RunLua("require('Sample.Actor').WalkTo = function() end");  // The monsters then stand still.
    ClickPart("LoginView.view", "enter");
    RunUntilLua("HudView.view");
    RunLua("jit.off()");  // The compiler allocates memory for each new trace.
    RunUntil([] { return LightQz::ErrorTextures::GetErrorTex(LightQz::GlobalConfig::s_TRANSPARENTERROR) != nullptr; });
    // A warm-up, so that buffers that grow once to their final size do not count.
    RunFrames(300);
    // The buffers of a particle system grow whenever chance gives it more particles than ever before.
    std::vector<int> counts(8);
    for (int& count : counts) {
        const Allocations allocations;
        for (int i = 0; i < 50; ++i) {
            Time::Advance(0.02);
            client->Frame();
        }
        count = allocations.Count();
    }
    // Each of the eight counts covers 50 frames, or 1 s of game time. Code that allocates in every
    // frame would spoil all of them, while chance growth of a particle buffer spoils only some, so
    // half of them must be zero.
    EXPECT_GE(std::ranges::count(counts, 0), 4) << testing::PrintToString(counts);
}

TEST_F(SampleTest, TreesImagesAndAtlasesAreBakedWithTheirDependencies) {
    Bake(R"(
        local Camera = component "NativeEngine.Camera"
        local function gradient(x, y) return y / 4, 0, 0 end
        uitexture{id = 901, name = "paper", image = image.paint(2, 4, gradient)}
        font{id = 902, name = "other", family = "DejaVu Sans"}
        atlas{id = 903, name = "icons", sprites = {{name = "wide", image = image.paint(254, 4, gradient)},
                                                   {name = "blue", image = image.solid(0, 0, 1), border = 1}}}
        template{id = 904, name = "screen", root = node "screen" {
            layer = 5,
            materials = {sheet = {shader = "Unlit/Text", textures = {_MainTex = asset "paper"}}},
            {node "a" {}, node "b" {Camera{depth = 3}}},
        }}
    )");
    StartToLogin();
    const auto open = [this](const char* path) { return Bundle::FromFile(sample.PackageFolder() + path); };

    const Image paper = open("/ui/texture/paper.assetbundle")->Load<Texture2D>("paper")->ToImage();
    // The gradient's red is y / 4, so it runs from 0 in the top row to 0.75 in the bottom row. In
    // the texture, row 0 is the bottom one and therefore the brighter.
    EXPECT_GT(paper.At(0, 0)[0], paper.At(0, 3)[0]) << "The baker's rows count from the top.";
    EXPECT_NE(open("/ui/font/other.assetbundle")->Load("other"), nullptr);
    const Image icons = open("/ui/atlas/icons.assetbundle")->Load<Texture2D>("icons_texture")->ToImage();
    // Two rows of 6 make 12: 4 rows of image and a repeated edge on either side. The wide sprite
    // takes 254 + 2 = 256 columns, which leaves no room beside it for the blue one.
    ASSERT_EQ(icons.height, 12);
    EXPECT_EQ(icons.At(0, 0)[2], 255) << "The second sprite starts a new row, and its edge is repeated.";
    // With its edges the blue sprite fills columns 0 to 5, so column 6 is empty and transparent.
    EXPECT_EQ(icons.At(6, 0)[3], 0);

    const Node* screen = open("/ui/screen.assetbundle")->Load<Node>("screen");
    ASSERT_NE(screen, nullptr);
    EXPECT_EQ(screen->Child("b")->Get<Camera>()->depth, 3);
    const auto relations = LightQz::CsvWrapperManager::Inst->GetCsv<LightQz::ResourceRelationshipCsv>(
        LightQz::eAllCSV::eResourceReleaseship);
    // The template uses "paper" through its material, so the baker must have recorded that 904
    // needs 901.
    EXPECT_THAT(relations->GetNeedResource(904), ElementsAre(901));
}

TEST_F(SampleTest, AFaultInADescriptionIsReportedWithItsLine) {
    // A report begins with the line in hello.lua at which the fault must be found, followed by a
    // regular expression for the message.
    const struct {
        const char *description, *report;
    } cases[] = {
        {"\nlabel('hello', {fontsize = 20})", "2: \"fontsize\" is no option of label. These are: .* fontSize"},
        {"group('hello', {\nsprite('knob', {text = 'x'})})", "2: \"text\" is no option of sprite."},
        {"view('hello', {positon = {0, 0, 0}})", "1: \"positon\" is no option of node."},
        {"view('hello', {group('card', {button('ok', {}), button('ok', {})})})",
         "1: .*: The screen hello has two nodes card/ok."},
        {"view('hello', {label('a', {bind = 'text'}), label('b', {bind = 'text'})})",
         "1: .*: The screen hello binds the name text twice."},
        {"uitexture{id = 900, name = 'login', image = image.solid(1, 1, 1)}",
         "1: The resources 115000002 and 900 are both loaded by the name login."},
        {"track 'flash' {speed = 1}", "1: \"speed\" is no option of flash."},
        {"map{props = {{models.bush, 1, 1, scal = 2}}}", "1: \"scal\" is no option of props."},
        {"map{camera = {fieldofView = 50}}", "1: \"fieldofView\" is no option of camera."},
        {"track 'blink'", "1: \"blink\" is no kind of track."},
        {"cutscene{{kind = 'shake', form = 1}}", "1: \"form\" is no option of shake."},
        {"skeleton{name = 'worm', joints = {{'head', 'neck', {0, 0, 0}}}}", "1: \"neck\" is no joint of worm."},
        {"skeleton{name = 'worm', joints = {{'head', nil, {0, 0, 0}}}, motions = {run = {{0, {leg = {}}}}}}",
         "1: \"leg\" is no joint of worm. These are: head"},
        {"local worm = skeleton{name = 'worm', joints = {{'head', nil, {0, 0, 0}}}, motions = {}}\n"
         "figure{name = 'worm', skeleton = worm, parts = {skin = ball{radius = 1, color = rgb(0), joint = 'tail'}}}",
         "2: \"tail\" is no joint of worm."},
        {"language{key = 'polish', name = '', texts = {}}\nlanguage{key = 'korean', name = '', texts = {}}",
         "2: \"korean\" is no language of the client."},
        {"display{id = 'one', figure = models.stag}",
         "1: The table displayconfig: \"one\" is in a column for numbers."},
        {"display{figure = models.stag}", "1: The table displayconfig: \"nil\" is in a column for numbers."},
        {"display{id = 1, figure = models.stag}", "1: .*: The display of stag has the id 1 of "},
        {"uitexture{id = 117000001, name = 'sea', image = image.solid(1, 1, 1)}",
         "1: sea has the id 117000001 of lake."},
        {"resource{id = 900, name = 'sea', type = 'custom', folder = 'Maps/'}",
         "1: The name Maps/sea must be in lower case."},
        {"label('hello', {color = colors.golden})", "1: \"golden\" is no colour. These are: dark"},
        {"model{name = 'post', box{size = {1, 1, 1}, color = rgb(0), material = 'wood'}}",
         "1: \"wood\" is no material."},
        {R"(tools.read = function() return "Prices\n控制列,x\nname,id\ntype,int\n-\n,1\n,one" end csv "prices")",
         "1: tables/prices.csv:7: \"one\" is in a column for numbers."},
        {"map{id = 9}", "1: world/kit/maps.lua:[0-9]+: bad argument"},
        {"return nothing()", "1: attempt to call global 'nothing'"},
    };
    // `try` makes `include` read the description as hello.lua, catches the error and keeps the
    // first line of its message, which drops a traceback. Thus one bake collects the reports of
    // all cases.
    std::string changes = R"(
        local reports = {}
        local function try(description)
            tools.read = function() return description end
            reports[#reports + 1] = select(2, pcall(include, "hello.lua")):match("[^\n]*")
        end)";
    for (const auto& [description, report] : cases) {
        changes += "\ntry([=[\n" + std::string(description) + "]=])";
    }
    try {
        // The closing error carries the reports out of the bake, one per line. Level 0 keeps Lua
        // from putting a position before the first one.
        Bake(changes + "\nerror(table.concat(reports, '\\n'), 0)");
        FAIL();
    } catch (const runtime::lua::LuaError& error) {
        const std::vector<std::string> reports = text::Split(error.what(), "\n");
        for (std::size_t i = 0; i < std::size(cases); ++i) {
            // The reports come in the order of the cases. `at` throws if there are fewer, instead
            // of reading past the end.
            EXPECT_THAT(reports.at(i), testing::ContainsRegex("hello.lua:" + std::string(cases[i].report)));
        }
    }
}

/// The program "client" on the sample, in a process of its own.
class SampleProgramTest : public HostFixture {
protected:
    // One frame without a window at a tiny size keeps a launch short. The output goes to a file,
    // so it can be read after the process has ended.
    runtime::Process Launch() const {
        return runtime::Process(sample.ClientCommand({"--headless", "--frames", "1", "--size", "64x36"}), outputFile);
    }
    std::string Output() const { return Files::ReadText(outputFile); }
    // The text is trimmed first, because the line break at its end would otherwise make the last
    // line an empty one.
    std::string LastLine() const { return text::Split(text::Trim(Output()), "\n").back(); }

    sample::Sample sample{root + "/sample"};
    const std::string outputFile = root + "/output.txt";
};

TEST_F(SampleProgramTest, AMissingOrDamagedPackageEndsInOneClearLine) {
    const auto remove = [](const std::string& path) { Files::DeleteFolder(path); };
    // Keeps the first half, so the file exists and begins correctly but is incomplete.
    const auto cut = [](const std::string& path) {
        const std::vector<uint8_t> bytes = Files::Read(path);
        Files::Write(path, std::span(bytes).first(bytes.size() / 2));
    };
    // `file` is appended to the package's folder, so the empty one in the first case stands for
    // the whole folder.
    const struct {
        const char* file;
        std::function<void(const std::string&)> damage;
        const char* line;
    } cases[] = {
        {"", remove, "There is no package in"},
        {"/buildconfig.txt", &Files::Delete, "buildconfig.txt"},
        {"/bytes/resinfo.bytes", cut, "resource 1 "},
        {"/bytes/allshaderes.assetbundle", cut, "The shaders (resource 8) are missing or damaged."},
        {"/ui/uiroot.assetbundle", cut, "The user interface is missing or damaged."},
        {"/ui/login.assetbundle", cut, "The screen login cannot be loaded"},
        {"/origin_lua64.zip", cut, "Failure to extract."},
    };
    for (const auto& [file, damage, line] : cases) {
        // Baking again undoes the damage of the previous case, so each case has a single fault.
        sample.Bake();
        damage(sample.PackageFolder() + file);
        EXPECT_EQ(Launch().Wait(), 1) << file;
        EXPECT_THAT(LastLine(), HasSubstr(line));
    }
}

TEST_F(SampleProgramTest, ALuaErrorAtBootIsLoggedWithItsTracebackAndEndsTheClient) {
    // The doubled backslash leaves the line break to Lua, so the script has two lines and fails at
    // the second, which the pattern below expects.
    sample.Bake("script('Core.Main.LuaGlobal', 'local missing\\nmissing.field = 1')");
    EXPECT_EQ(Launch().Wait(), 1);
    EXPECT_THAT(Output(), HasSubstr("stack traceback"));
    EXPECT_THAT(LastLine(), testing::ContainsRegex("LuaGlobal.*:2: attempt to index"));
}

TEST_F(SampleProgramTest, TheNextStartWorksAfterAKillAtAnyMoment) {
    sample.Bake("settings{hotload = true}");
    const auto countFiles = [this] {
        try {
            // Counts the files in subfolders too. Returning 0 on a failed listing makes the
            // waiting loop ask again.
            return Files::List(sample.DataFolder(), true).size();
        } catch (const IoError&) {  // A file was renamed during the listing.
            return std::size_t(0);
        }
    };
    // One undisturbed start shows how many files a complete installation has, which bounds the
    // loop below.
    ASSERT_EQ(Launch().Wait(), 0) << Output();
    const std::size_t allFiles = countFiles();

    // The kills follow the client's progress and not the clock, so they fall among its writes on any machine.
    const unsigned seed = std::random_device()();
    // The seed is printed with a failure, so the same series of thresholds can be tried again.
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    Files::DeleteFolder(sample.DataFolder());
    // The threshold rises by 1 to 3 files per round. The data folder is not cleared between
    // rounds, so each start has to cope with what the killed one left behind.
    for (std::size_t files = 1 + random() % 3; files <= allFiles; files += 1 + random() % 3) {
        // The process is ended when this object goes out of scope, at the end of the round.
        const runtime::Process killed = Launch();
        FramesUntil([&] { return countFiles() >= files; });
    }
    // The last start is left undisturbed and has to finish normally on whatever the kills left.
    ASSERT_EQ(Launch().Wait(), 0) << Output();
    EXPECT_THAT(Output(), HasSubstr("Status: Not connected"));
}

}  // namespace
