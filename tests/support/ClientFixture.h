#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "app/startup/Game.h"
#include "client/Client.h"
#include "host/util/CLogger.h"
#include "runtime/graphics/Camera.h"
#include "runtime/lua/State.h"
#include "sample/program/Sample.h"
#include "script/loader/LuaFileUtils.h"
#include "script/state/LuaSingleton.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/SlowWorkers.h"
#include "tests/support/Workers.h"
#include "ui/facade/UIResFacade.h"
#include "ui/input/UICamera.h"

/// The whole client in the test's process, with the sample's servers running. For the tests in tests/client:
///
///     Bake("script('Core.Main.LuaGlobal', 'error()')");  // the sample, with changes in the words of content.lua
///     PlayToLoginScreen();
///     ClickPart("LoginView.view", "enter");
///     RunUntilLua("LoginManager.world");
///     EXPECT_EQ(Eval<int>("LoginManager.world.map"), 1);
///
/// Without `Bake`, the package is the folder `shipped`. Set `options.openGl` before the start for `Client::Screenshot`.
class ClientFixture : public EngineFixture {
protected:
    ClientFixture() {
        options.headless = true;
        options.openGl = false;
    }
    ~ClientFixture() override {
        Quit();
        LightQz::LuaFileUtils::ClearLuaLocation(ZUroz::BuildConfig::GetCopyLuaZipPath());
        ZUroz::CLogConfig::LOG_OUTPUT_PATH.clear();
    }

    /// Bakes the sample and makes it the client's package.
    void Bake(std::string_view changes = "") {
        sample.Bake(changes);
        options.content = sample.PackageFolder();
        options.data = sample.DataFolder();
    }

    void Start() {
        runtime::Log::NotifyListeners();  // drops the lines of an earlier client
        client.emplace(options);
    }
    /// Starts the client and runs it until it has handed over to Lua.
    void StartToLogin() {
        Start();
        RunUntil([] { return ZUroz::Game::EngineStart; });
    }
    /// Ends the client like a process does. It can then be started again on the files that it left.
    void Quit() {
        slowWorkers_.Release();
        client.reset();
        LightQz::UICamera::Reset();
        StopEngine();
        Restart();
    }

    /// Runs frames of 0.02 s without waiting for them. Some loads last several frames, see `SlowWorkers`. Throws if the
    /// start-up fails, and after a minute.
    void RunUntil(const std::function<bool()>& condition) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        client->RunUntil([&] {
            if (std::chrono::steady_clock::now() > limit) {
                throw std::runtime_error("The condition never held.");
            }
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            slowWorkers_.NextFrame();
            LetWorkersFinish();
            runtime::Time::Advance(0.02);
            runtime::FrameLoop::SetTargetRate(0);
            return condition();
        });
    }
    void RunUntilLua(const std::string& expression) {
        RunUntil([&] { return ZUroz::Game::EngineStart && Eval<bool>(expression); });
    }
    void RunFrames(int count) {
        RunUntil([&count] { return count-- == 0; });
    }
    /// Presses and releases at a position in pixels from the top left, and runs the frames that deliver both
    /// to the scripts.
    void Click(int32_t x, int32_t y) {
        Client::Click(x, y);
        RunFrames(6);
    }

    // The sample's screens. `view` is a Lua expression for a view of Sample.View, and `part` the name of a bound node.
    /// A login from there leads straight to the map, without the choice of a figure.
    void PlayToLoginScreen() {
        Start();
        RunUntil(&ZUroz::Global::HasEnterSelectServer);
        RunLua("if Roles then Roles.chosen = true end");
        RunFrames(3);
    }
    /// The cut scene that opens the map is left out.
    void PlayToTheAnswer() {
        PlayToLoginScreen();
        RunLua("if Opening then Opening.seen = true end");
        ClickPart("LoginView.view", "enter");
        RunUntilLua("LoginManager.world");
    }
    /// Logs in and waits for the map, the hero ("World.hero") and the controls ("HudView.view").
    void PlayToTheWorld() {
        PlayToTheAnswer();
        RunUntilLua("HudView.view");
        RunFrames(6);
    }
    /// Opens a tab without entering the world. The tab's view is then "GalleryView.tab".
    void PlayToTab(const std::string& name) {
        PlayToLoginScreen();
        RunLua("GalleryView.Open('" + name + "', function() end, LoginView.Close)");
        RunUntilLua("GalleryView.tab and GalleryView.tabName == '" + name + "'");
        RunFrames(3);
    }
    static runtime::Node& PartNode(const std::string& view, const std::string& part) {
        const runtime::Ref<runtime::Node> node = luaBridge::UIResFacade::GetObjByFindIdAndComponentID(
            Eval<int>(view + ".id"), Eval<int>(view + ".parts." + part));
        return *node;
    }
    /// The position of a node in pixels from the top left.
    static runtime::Vec2 ScreenPoint(const runtime::Node& node) {
        const runtime::Vec3 point = LightQz::UICamera::mainCamera()->WorldToScreen(node.Transform().Position());
        return {point.x, static_cast<float>(runtime::Screen::Height()) - point.y};
    }
    void ClickPart(const std::string& view, const std::string& part) {
        const runtime::Vec2 point = ScreenPoint(PartNode(view, part));
        Click(static_cast<int32_t>(point.x), static_cast<int32_t>(point.y));
    }

    /// The logged errors, without the timing that a good start logs as one.
    std::vector<std::string> Errors() const {
        std::vector<std::string> errors;
        for (const runtime::LogLine& line : log.Lines()) {
            if (line.level >= runtime::LogLevel::Error && line.text.find("AllResInfo_Csv_load:") == std::string::npos) {
                errors.push_back(line.text);
            }
        }
        return errors;
    }

    static void RunLua(std::string_view code) { LightQz::LuaSingleton::RequireState().Run(code, "test"); }
    template <class T>
    static T Eval(const std::string& expression) {
        RunLua("function ClientFixtureEval() return " + expression + " end");
        return LightQz::LuaSingleton::RequireState().Global("ClientFixtureEval").Call<T>();
    }

    sample::Sample sample{root + "/sample"};
    Options options;
    std::optional<Client> client;

private:
    SlowWorkers slowWorkers_;
    const runtime::ScopedAssign<bool> fastTables_{LightQz::GlobalConfig::s_bOpenFastCsvRead, true};
};
