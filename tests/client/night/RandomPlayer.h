#pragma once

#include <cstdio>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/input/Input.h"
#include "tests/support/RandomFixture.h"
#include "tests/support/UIFixture.h"

/// Plays the sample at random, as a restless player on a bad connection would. It only touches the screen and types;
/// besides that, the server hangs up, the window changes and memory runs low. The environment variable NIGHT_SEED sets
/// the seed.
class RandomPlayer : public RandomFixture {
protected:
    RandomPlayer() {
        random.seed(static_cast<uint32_t>(Setting("NIGHT_SEED", 1)));
        runtime::GraphicsDevice::Install(std::make_unique<ResizableScreen>());
        runtime::GraphicsDevice::Current().SetScreenSize(1280, 720, false);
    }
    ~RandomPlayer() override {
        Quit();
        runtime::GraphicsDevice::Install(nullptr);
    }

    void StartPlaying(std::string_view changes = "") {
        Bake(changes);
        PlayToLoginScreen();
        RunLua(kScript);
        RunLua("math.randomseed(" + std::to_string(random() % 100000) + ")");
    }

    /// Does one thing, and usually waits a little.
    void Act() {
        const std::string screen = Eval<std::string>("Night.Screen()");
        if (screen != screen_) {
            screen_ = screen;
            screenSince_ = frames;
            ++done[screen];
        } else if (screen != "grove" && frames - screenSince_ > kStuckFrames) {  // The 2D game has no other screen.
            Report("The game is stuck on the screen " + screen + ".");
        }

        const int choice = Below(100);
        if (choice < 2) {
            sample.gameServer.HangUp();
            ++done["hang-up"];
        } else if (choice < 5) {
            runtime::GraphicsDevice::Current().SetScreenSize(320 + Below(1800), 240 + Below(1000), false);
            ++done["resize"];
        } else if (choice < 6) {
            Interrupt();
        } else if (choice < 16) {
            Drag(AnyPoint());
        } else if (screen == "login") {
            RunLua(Below(2) == 0 ? "Opening.seen = false" : "Opening.seen = true");
            RunLua("if not LoginManager.started then Roles.chosen = math.random(2) == 1 end");
            TapPart("LoginView.view", "enter");
        } else if (screen == "roles") {
            choice < 40 ? TapPart("Roles.view", "begin") : Tap(AnyPartPoint("Roles.view"));
        } else if (screen == "cut") {
            choice < 26 ? TapPart("Opening.letterbox", "skip") : Tap(AnyPoint());
        } else if (screen == "world") {
            ActInTheWorld();
        } else if (screen == "gallery") {
            ActInTheGallery();
        } else if (screen == "grove") {
            Tap(AnyPoint());
        }
        Wait(Below(3) == 0 ? 0 : Below(25));
        CollectProblems();
    }

    /// Moves the logged errors into `problems`, except the reports of a hang-up, and drops all other lines.
    void CollectProblems() {
        for (const std::string& error : Errors()) {
            if (!error.ends_with("has closed the connection")) {
                Report(error);
            }
        }
        if (log.Contains("A toadstool takes")) {
            ++done["hit"];
        }
        log.Clear();
    }

    int frames = 0;
    /// How often each screen has appeared and each event has happened.
    std::map<std::string, int> done;
    std::map<std::string, int> problems;

private:
    static constexpr int kStuckFrames = 10000;
    static constexpr const char* kScript = R"lua(
        Night = {}
        function Night.Screen()
            if Grove then
                return "grove"
            end
            return Opening.letterbox and "cut" or GalleryView.view and "gallery" or HudView.view and "world"
                or Roles.view and "roles" or LoginView.view and "login" or "none"
        end
        function Night.PartName(view, number)
            local names = {}
            for name in pairs(view.parts) do
                table.insert(names, name)
            end
            table.sort(names)
            return names[number % #names + 1] or ""
        end
    )lua";

    void Report(const std::string& problem) {
        if (problems[problem]++ == 0) {
            std::fprintf(stderr, "Frame %d, on the screen %s: %s\n", frames, screen_.c_str(), problem.c_str());
        }
    }

    void ActInTheWorld() {
        static constexpr const char* kSkills[] = {"ember", "frost", "thunder"};
        const int choice = Below(100);
        if (choice < 3) {
            TapPart("HudView.view", "leave");
        } else if (choice < 7) {
            TapPart("HudView.view", "widgets");
        } else if (choice < 17) {
            Drag(PartPoint("HudView.view", "pad"));
        } else if (choice < 37) {
            Tap(AnyPoint());
        } else {
            TapPart("HudView.view", kSkills[Below(3)]);
        }
    }

    void ActInTheGallery() {
        const int choice = Below(100);
        if (choice < 5) {
            TapPart("GalleryView.view", "back");
        } else if (choice < 20 || !Eval<bool>("GalleryView.tab")) {
            Tap(AnyPartPoint("GalleryView.view"));
        } else if (choice < 70) {
            Tap(AnyPartPoint("GalleryView.tab"));
        } else if (choice < 80) {
            Tap(AnyPoint());
        } else if (choice < 92) {
            Drag(AnyPartPoint("GalleryView.tab"));
        } else {
            static constexpr const char* kTexts[] = {"lantern", "灯湖", "[ff0000]", "\b\b\b", "\n", "-1.5"};
            runtime::Input::ReportText(kTexts[Below(6)]);
            runtime::Input::ReportScroll(static_cast<float>(Below(7) - 3));
        }
    }

    /// The client goes to the background and comes back, or is asked for memory.
    void Interrupt() {
        if (Below(2) == 0) {
            VisitBackground();
        } else {
            runtime::FrameLoop::ReportLowMemory();
        }
    }

    void Wait(int count) {
        RunFrames(count);
        frames += count;
    }

    // Points are in pixels from the bottom left.
    static runtime::Vec2 PartPoint(const std::string& view, const std::string& part) {
        const runtime::Vec2 point = ScreenPoint(PartNode(view, part));
        return {point.x, static_cast<float>(runtime::Screen::Height()) - point.y};
    }
    runtime::Vec2 AnyPartPoint(const std::string& view) {
        const auto part = Eval<std::string>("Night.PartName(" + view + ", " + std::to_string(Below(1000)) + ")");
        return part.empty() ? AnyPoint() : PartPoint(view, part);
    }

    void TapPart(const std::string& view, const std::string& part) { Tap(PartPoint(view, part)); }
    /// Now and then it taps twice, before the screen has had time to change.
    void Tap(runtime::Vec2 point) {
        for (int taps = Below(6) == 0 ? 2 : 1; taps > 0; --taps) {
            runtime::Input::ReportTouch(0, runtime::TouchPhase::Began, point);
            runtime::Input::ReportTouch(0, runtime::TouchPhase::Ended, point);
            Wait(2);
        }
    }
    /// Now and then a second finger taps meanwhile.
    void Drag(runtime::Vec2 point) {
        runtime::Input::ReportTouch(1, runtime::TouchPhase::Began, point);
        for (int moves = Below(6); moves >= 0; --moves) {
            Wait(1 + Below(6));
            point += runtime::Vec2{static_cast<float>(Below(201) - 100), static_cast<float>(Below(201) - 100)};
            runtime::Input::ReportTouch(1, runtime::TouchPhase::Moved, point);
        }
        if (Below(4) == 0) {
            Tap(screen_ == "world" && Eval<bool>("HudView.view") ? AnyPartPoint("HudView.view") : AnyPoint());
        }
        runtime::Input::ReportTouch(1, Below(8) == 0 ? runtime::TouchPhase::Canceled : runtime::TouchPhase::Ended,
                                    point);
        Wait(2);
    }

    std::string screen_;
    int screenSince_ = 0;
};
