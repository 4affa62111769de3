#include <gmock/gmock.h>

#include <cstdlib>
#include <random>

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "host/platform/SafeAreaUtils.h"
#include "resources/core/ErrorTextures.h"
#include "runtime/input/Input.h"
#include "runtime/input/Keys.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/screen/ScreenText.h"
#include "tests/support/Allocations.h"
#include "tests/support/ClientFixture.h"
#include "tests/support/UIFixture.h"

namespace {

using namespace runtime;

/// The sample on a screen that can change its size.
class WholeUITest : public ClientFixture {
protected:
    WholeUITest() {
        GraphicsDevice::Install(std::make_unique<ResizableScreen>());
        Resize(1280, 720);
        Bake();
    }
    ~WholeUITest() override {
        Quit();
        GraphicsDevice::Install(nullptr);
    }

    static void Resize(int width, int height) { GraphicsDevice::Current().SetScreenSize(width, height, false); }
    static std::vector<std::string> TabNames() { return Eval<std::vector<std::string>>("require('Sample.TabNames')"); }

    std::vector<std::string> Exceptions() const {
        std::vector<std::string> texts;
        for (const LogLine& line : log.Lines()) {
            if (line.level == LogLevel::Exception) {
                texts.push_back(line.text);
            }
        }
        return texts;
    }
};

TEST_F(WholeUITest, TheScriptsMoveTheirAnchorsAfterAResizeANotchAndFocus) {
    PlayToLoginScreen();
    RunLua("moves = 0; function MainViewMgr.UpdateAnchors() moves = moves + 1 end");
    Resize(600, 800);
    RunFrames(5);
    EXPECT_EQ(Eval<int>("moves"), 1);
    EXPECT_NEAR(ScreenPoint(PartNode("LoginView.view", "enter")).x, 300, 1);

    ZUroz::SafeAreaUtils::SetNotchHeight(40);
    RunFrames(5);
    EXPECT_EQ(Eval<int>("moves"), 2);
    LifeCycle::Focus(true);
    RunFrames(5);
    EXPECT_EQ(Eval<int>("moves"), 3);

    RunLua(R"(function MainViewMgr.UpdateAnchors()
        moves = moves + 1
        luaBridge.EngineBridge.CommonBridge.SetNotchHeight(20)
    end)");
    Resize(800, 600);
    RunFrames(5);
    EXPECT_EQ(Eval<int>("moves"), 4);
    EXPECT_THAT(Exceptions(), testing::IsEmpty());
}

TEST_F(WholeUITest, AScriptThatFailsIsNotCalledAgainInEveryFrame) {
    PlayToLoginScreen();
    RunLua(R"(calls = 0
        local function fail() calls = calls + 1; error('broken script') end
        MainViewMgr.UpdateAnchors, LuaCallBackMgr.ForceCallOnBackButtonClick = fail, fail)");
    void (*const requests[])() = {[] { Resize(600, 800); }, [] { LifeCycle::Focus(true); },
                                  [] { Input::ReportKey(Key::Escape, true); }};
    for (int calls = 0; const auto& request : requests) {
        request();
        RunFrames(5);
        EXPECT_EQ(Eval<int>("calls"), ++calls);
    }
    EXPECT_THAT(Exceptions(), testing::Each(testing::HasSubstr("broken script")));

    // The scripts get another try each second, which may fail as before.
    Input::ReportKey(Key::Escape, false);
    const std::size_t logged = log.Lines().size();
    RunUntilLua("calls > 4");
    EXPECT_EQ(log.Lines().size(), logged);
    RunLua("function MainViewMgr.UpdateAnchors() areMoved = true end");  // as if the main view were open now
    RunUntilLua("areMoved");
}

TEST_F(WholeUITest, TheBackdropCoversTheScreenWithoutDistortion) {
    PlayToLoginScreen();
    for (const Vec2 screen : {Vec2{600, 800}, Vec2{1800, 600}}) {
        Resize(static_cast<int>(screen.x), static_cast<int>(screen.y));
        RunFrames(5);
        const LightQz::Quad corners = Node::Find("backdrop")->Get<LightQz::UIWidget>()->GetWorldCorners();
        const Vec3 low = LightQz::UICamera::mainCamera()->WorldToScreen(corners[0]);
        const Vec3 high = LightQz::UICamera::mainCamera()->WorldToScreen(corners[2]);
        EXPECT_NEAR(std::max(low.x, low.y), 0, 0.5f);
        EXPECT_NEAR(std::min(high.x - screen.x, high.y - screen.y), 0, 0.5f);
        EXPECT_NEAR((high.x - low.x) / (high.y - low.y), 16.0f / 9, 0.01f);
    }
}

TEST_F(WholeUITest, TheBuildConfigurationCanShowTheLoadingScreen) {
    Start();
    ZUroz::BuildConfig::ShowLoading("Clearing the cache", true, 6);
    EXPECT_THAT(ZUroz::FirstMeet::Instance().loadingview->lab_desc->text, testing::HasSubstr("Clearing the cache"));
}

TEST_F(WholeUITest, TheGameCannotBePressedThroughTheLoadingScreen) {
    PlayToTheWorld();
    RunLua("luaBridge.EngineBridge.CommonBridge.ShowFirstLoading('Please wait')");
    RunFrames(2);
    Click(640, 500);
    EXPECT_FALSE(Eval<bool>("World.hero.walking"));
    ClickPart("HudView.view", "leave");
    EXPECT_TRUE(Eval<bool>("HudView.view"));

    RunLua("luaBridge.EngineBridge.CommonBridge.HideFirstLoading(0)");
    RunFrames(5);
    Click(640, 500);
    EXPECT_TRUE(Eval<bool>("World.hero.walking"));
    ClickPart("HudView.view", "leave");
    EXPECT_FALSE(Eval<bool>("HudView.view"));
}

TEST_F(WholeUITest, AStillScreenOfSpritesAndLabelsAllocatesAndUploadsNothing) {
    Bake(R"(
        local members = {UIPanel{}}
        for i = 1, 1200 do
            local at = {i * 37 % 1200 - 600, i * 53 % 680 - 340}
            members[i + 1] = i <= 1000 and sprite("s" .. i, {at = at, size = {24, 24}})
                or label("l" .. i, {at = at, text = "金币 " .. i})
        end
        view("crowd", members)
    )");
    const auto open = [this] {
        PlayToLoginScreen();
        RunLua("require('Sample.View').Open('crowd', 8, function() LoginView.Close(); isOpen = true end)");
        RunUntilLua("isOpen");
        RunFrames(10);
    };
    open();
    RunLua("jit.off()");  // The compiler allocates memory for each new trace.
    RunUntil([] { return LightQz::ErrorTextures::GetErrorTex(LightQz::GlobalConfig::s_TRANSPARENTERROR) != nullptr; });
    RunFrames(300);
    {
        const Allocations allocations;
        for (int i = 0; i < 100; ++i) {
            Time::Advance(0.02);
            client->Frame();
        }
        EXPECT_EQ(allocations.Count(), 0);
    }
    Quit();

    options.openGl = true;
    options.width = 160, options.height = 90;
    open();
    EXPECT_EQ(GraphicsDevice::Current().LastFrame().drawCalls, 2) << "One for the atlas and one for the font.";
    EXPECT_EQ(GraphicsDevice::Current().LastFrame().uploadedBytes, 0);
}

/// Defines Walk(view), which calls every function of every widget bridge. The errors about arguments show which types a
/// function takes, so that the calls get past the conversion and reach the lookup and the widget.
constexpr const char* kWalk = R"lua(
    local kinds = {1, true, "text", {1, 1, 1, 1}, {"text"}, {true}, function() end}
    local STALE = 1000000

    local function FindArguments(call)
        local arguments, tried = {STALE}, {}
        for i = 2, 24 do
            arguments[i] = 1
        end
        while true do
            local _, message = pcall(call, unpack(arguments))
            local position = type(message) == "string" and tonumber(message:match("bad argument #(%d+)"))
            if not position or tried[position] == #kinds then
                return arguments
            end
            tried[position] = (tried[position] or 1) + 1
            arguments[position] = kinds[tried[position]] or 1
        end
    end

    local function Attack(call, view)
        pcall(call)
        for _, value in ipairs(kinds) do
            pcall(call, value, value, value, value, value, value)
            pcall(call, view.id, 1, value, nil, value)
        end
        local arguments = FindArguments(call)
        if arguments[1] ~= STALE or arguments[2] ~= 1 then
            return
        end
        local indexes = {0, -1, 99, 101}
        for _, index in pairs(view.parts) do
            table.insert(indexes, index)
        end
        table.sort(indexes)
        for _, number in ipairs{1, 0, -1} do
            for i = 3, #arguments do
                arguments[i] = type(arguments[i]) == "number" and number or arguments[i]
            end
            for _, index in ipairs(indexes) do
                pcall(call, view.id, index, unpack(arguments, 3))
            end
        end
    end

    local function SortedKeys(map)
        local keys = {}
        for key in pairs(map) do
            table.insert(keys, key)
        end
        table.sort(keys)
        return keys
    end

    bridgeNames = SortedKeys(luaBridge.UIBridge)

    function Walk(bridgeName, view)
        local bridge, count = luaBridge.UIBridge[bridgeName], 0
        for _, name in ipairs(SortedKeys(bridge)) do
            -- The exception would write a file into the working directory.
            if type(bridge[name]) == "function" and name ~= "SaveFileToProject" then
                Attack(bridge[name], view)
                count = count + 1
            end
        end
        return count
    end

    engineFunctions = {}
    local function AddModule(moduleName, module)
        for _, name in ipairs(SortedKeys(module)) do
            if type(module[name]) == "function" then
                table.insert(engineFunctions, {name = moduleName .. "." .. name, call = module[name]})
            end
        end
    end
    for _, name in ipairs(SortedKeys(luaBridge.manager)) do
        AddModule(name, luaBridge.manager[name])
    end
    AddModule("JoystickBridge", luaBridge.joystick.JoystickBridge)
    AddModule("EngineBridgeManager", luaBridge.EngineBridge.EngineBridgeManager)

    -- These functions take handles and ids. The first number is either 1, which exists, or as odd as the others.
    function AttackEngineFunction(call)
        pcall(call)
        for _, value in ipairs(kinds) do
            pcall(call, value, value, value, value, value, value)
        end
        local accepted = FindArguments(call)
        for _, number in ipairs{0, -1, 2 ^ 31 - 1, -2 ^ 31, 1e30, 0 / 0, 1} do
            local arguments = {}
            for i, value in ipairs(accepted) do
                local isNumbers = type(value) == "table" and type(value[1]) == "number"
                arguments[i] = type(value) == "number" and number or isNumbers and {number, number, number, number} or value
            end
            pcall(call, unpack(arguments))
            pcall(call, type(accepted[1]) == "number" and 1 or arguments[1], unpack(arguments, 2))
        end
    end
)lua";

TEST_F(WholeUITest, EveryBridgeFunctionSurvivesWrongAddressesAndArguments) {
    PlayToTab("basics");
    RunLua(kWalk);
    for (const std::string& tab : TabNames()) {
        for (const std::string& bridge : Eval<std::vector<std::string>>("bridgeNames")) {
            // Each bridge gets a fresh view, since the previous one may have taken it apart.
            RunLua("pcall(GalleryView.tab.Close, GalleryView.tab); GalleryView.tab = nil; GalleryView.Show('" + tab +
                   "')");
            RunUntilLua("GalleryView.tab");
            RunFrames(2);
            EXPECT_GT(Eval<int>("Walk('" + bridge + "', GalleryView.tab)"), 0) << bridge;
            RunFrames(2);
            log.Clear();
        }
    }
}

TEST_F(WholeUITest, EveryEngineBridgeFunctionSurvivesWrongHandlesAndArguments) {
    PlayToLoginScreen();
    RunLua(kWalk);
    RunLua(R"(
        D, E = luaBridge.manager.DisplayBridgeManager, luaBridge.EngineBridge.EngineBridgeManager
        E.GoToMap(1, 32, 0, 28)
        -- The callback ids of the walk would reach the sample's own callbacks.
        for name, value in pairs(LuaCallBackMgr) do
            if type(value) == "function" and name:find("Call") then
                LuaCallBackMgr[name] = function() end
            end
        end
        function Populate()
            while D.isNullObj(1) do
                D.CreateDisplayObject(1, 32, 28, 0, 1, true, true, 0, 0, 0, 1, 0, false)
            end
            while not E.GetEmptyDisplayObject(1) do
                E.CreateEmptyDisplayObject(0, {32, 0, 28}, {0, 0, 0}, 1)
            end
            return D.IsInited(1)
        end
    )");
    RunUntilLua("E.GetLoadProgress(true) >= 1");
    const int count = Eval<int>("#engineFunctions");
    EXPECT_GT(count, 200);
    for (int i = 1; i <= count; ++i) {
        RunUntilLua("Populate()");
        const std::string entry = "engineFunctions[" + std::to_string(i) + "]";
        RunLua("AttackEngineFunction(" + entry + ".call)");
        RunFrames(2);
        EXPECT_THAT(Exceptions(), testing::IsEmpty()) << "after " << Eval<std::string>(entry + ".name");
        log.Clear();
    }
}

/// The environment variables RANDOM_INPUTS and RANDOM_SEED make it a longer or a different run.
TEST_F(WholeUITest, RandomInputRaisesNoException) {
    const auto setting = [](const char* name, int fallback) {
        const char* text = std::getenv(name);
        return text != nullptr ? std::atoi(text) : fallback;
    };
    std::mt19937 random(setting("RANDOM_SEED", 1));
    const auto below = [&random](std::size_t limit) { return static_cast<int>(random() % limit); };
    const int32_t keys[] = {Key::Backspace, Key::Delete, Key::Tab,  Key::Return, Key::Escape,    Key::Up,          'a',
                            Key::Down,      Key::Left,   Key::Home, Key::Right,  Key::LeftShift, Key::LeftControl, 'c',
                            Key::End,       'v',         'x'};
    const char* const texts[] = {"a", "[b]", "[ff0000]", "[-]", "湖", "😀", " ", "\n", "\b", "7", "#1"};

    PlayToTab("basics");
    const std::vector<std::string> tabs = TabNames();
    constexpr int kFingers = 3;
    std::optional<Vec2> fingers[kFingers];
    const auto anywhere = [&] { return Vec2{float(below(Screen::Width())), float(below(Screen::Height()))}; };

    for (int step = setting("RANDOM_INPUTS", 4000); step > 0; --step) {
        const int kind = below(100);
        if (kind < 65) {
            const int index = below(8) == 0 ? below(kFingers) : 0;
            std::optional<Vec2>& finger = fingers[index];
            if (!finger) {
                finger = anywhere();
                Input::ReportTouch(index, TouchPhase::Began, *finger);
            } else if (below(2) == 0) {
                Input::ReportTouch(index, below(10) == 0 ? TouchPhase::Canceled : TouchPhase::Ended, *finger);
                finger.reset();
            } else {
                *finger = *finger + Vec2{float(below(161) - 80), float(below(161) - 80)};
                Input::ReportTouch(index, TouchPhase::Moved, *finger);
            }
        } else if (kind < 78) {
            Input::ReportKey(keys[below(std::size(keys))], below(2) == 0);
        } else if (kind < 88) {
            Input::ReportText(texts[below(std::size(texts))]);
        } else if (kind < 98) {
            Input::ReportMouse(anywhere());
            Input::ReportScroll(static_cast<float>(below(7) - 3));
        } else if (kind < 99) {
            const int width = 1 + below(2000);
            Resize(width, 1 + below(1200));
        } else {
            RunLua("GalleryView.Show('" + tabs[below(tabs.size())] + "')");
        }
        RunFrames(1);
    }
    EXPECT_THAT(Exceptions(), testing::IsEmpty());
}

}  // namespace
