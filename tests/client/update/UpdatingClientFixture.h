#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>

#include "app/startup/FirstMeet.h"
#include "host/util/Md5.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/screen/ScreenText.h"
#include "tests/app/luapack/TestPackage.h"
#include "tests/support/ClientFixture.h"
#include "ui/text/UILabel.h"

/// The whole client with version 1 of the sample installed and version 2 on the origin. Dialogs wait for an answer.
class UpdatingClientFixture : public ClientFixture {
protected:
    using Answer = sample::HttpServer::Answer;
    using Fault = void (*)(Answer&);
    static constexpr char kLogin[] = "login", kRestart[] = "restart", kQuit[] = "quit";

    UpdatingClientFixture() {
        options.headless = false;
        Bake("include 'update.lua'");
    }

    /// Makes the origin announce version 1, except for these lines of the start configuration.
    void Offer(const std::string& lines = "") {
        sample.origin.Set("/start_config.txt", Answer{.body = "luaVersion=1\nresVersion=1\n" + lines});
    }
    /// Changes the next answers for a file of the origin.
    void Break(const std::string& path, Fault fault, int times = INT32_MAX) {
        sample.origin.Set(path, [=, this, left = std::make_shared<std::atomic<int>>(times)](const auto& request) {
            Answer answer = sample.origin.FileAnswer(path);
            if ((request.method != "HEAD" || breakHead) && (*left)-- > 0) {
                fault(answer);
            }
            return answer;
        });
    }
    void Repair(const std::string& path) { Break(path, nullptr, 0); }
    /// Serves a package stream, and a version list that has it as the diff from version `from`.
    void Publish(const std::string& list, int from, const std::string& path, const std::vector<PackedFile>& files) {
        const std::string package = PackageOf(files);
        sample.origin.Set(path, Answer{.body = package});
        sample.origin.Set(list, Answer{.body = "bad line\n\n" + std::to_string(from) + " x 1 " +
                                               ZUroz::Md5::OfBytes(BytesOfText(package)) + "\r\n"});
    }
    /// The paths of all GET requests so far.
    std::vector<std::string> Downloads() const {
        std::vector<std::string> paths;
        for (const sample::HttpServer::Request& request : sample.origin.Requests()) {
            if (request.method == "GET") {
                paths.push_back(request.path.substr(0, request.path.find('?')));
            }
        }
        return paths;
    }

    /// Starts the client anew, and returns the `Outcome`.
    std::string Play() {
        Quit();
        Start();
        return Outcome(&ZUroz::Global::HasEnterSelectServer);
    }
    /// Presses OK, and returns what follows.
    std::string Confirm(bool (*atLogin)() = &ZUroz::Global::HasEnterSelectServer) {
        if (ZUroz::FirstAlert::Instance == nullptr) {
            return "no dialog";
        }
        ZUroz::FirstAlert::Instance->OnOkBtnClick();
        return Outcome(atLogin);
    }
    /// Runs until `atLogin` holds, the client ends or a dialog opens. Returns one of the constants, or the dialog's
    /// text.
    std::string Outcome(bool (*atLogin)()) {
        RunUntil([atLogin] { return ZUroz::FirstAlert::Instance != nullptr || atLogin(); });
        if (!runtime::FrameLoop::Running()) {
            return runtime::DesktopPlugin::restartRequested ? kRestart : kQuit;
        }
        return ZUroz::FirstAlert::Instance != nullptr ? ZUroz::FirstAlert::Instance->lab_content->text : kLogin;
    }
    static bool Never() { return false; }
    static bool LoadingScreenIsGone() { return ZUroz::FirstMeet::IsDestory; }

    /// The versions of the scripts and of the resources that the login screen shows, such as "1/1".
    static std::string ShownVersions() {
        const runtime::Node& status = PartNode("LoginView.view", "status");
        const bool newScripts = status.Get<LightQz::UILabel>()->text() != "Not connected";
        const bool newResources = status.Parent()->Parent()->Child("news") != nullptr;
        return std::string(newScripts ? "2" : "1") + (newResources ? "/2" : "/1");
    }
    std::string Data(const std::string& name) const { return sample.DataFolder() + "/" + name; }
    void Reinstall() {
        Quit();
        runtime::Files::DeleteFolder(sample.DataFolder());
    }

    /// Whether `Break` also affects HEAD requests.
    std::atomic<bool> breakHead = false;
};
