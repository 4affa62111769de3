#pragma once

#include <chrono>
#include <string>
#include <thread>

#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/SettingBridge.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/StartConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Settings.h"
#include "runtime/plugin/Plugin.h"
#include "tests/support/SceneFixture.h"

/// A freshly installed client: empty writable and shipped folders, the node "Game", and every static of src/host at its
/// initial value. Everything is restored afterwards.
class HostFixture : public SceneFixture {
protected:
    HostFixture() {
        runtime::Files::SetFolders(writable, shipped);
        runtime::Files::MakeFolder(writable);
        Restart();
    }
    ~HostFixture() override {
        ForgetEverything();
        runtime::Files::SetFolders(oldWritable_, oldShipped_);
        runtime::Files::DeleteFolder(root);
        runtime::Device::Current() = oldDevice_;
    }

    /// Starts again like a new process does: only the files remain.
    void Restart() {
        ForgetEverything();
        game = runtime::Node::Create("Game");
    }

    /// Runs frames until the condition holds. Fails the test after a minute.
    template <class Condition>
    static void FramesUntil(const Condition& condition) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!condition()) {
            ASSERT_LT(std::chrono::steady_clock::now(), limit) << "The condition never held.";
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            Frames();
        }
    }

private:
    static void ForgetEverything() {
        runtime::FrameLoop::Reset();
        runtime::Plugin::Reset();
        runtime::Settings::Reset();
        luaBridge::SettingBridge::Reset();
        ZUroz::BuildConfig::Reset();
        ZUroz::ClickStreamMgr::Reset();
        ZUroz::CLog::Reset();
        ZUroz::Global::Reset();
        ZUroz::PhoneInterface::Reset();
        ZUroz::SafeAreaUtils::Reset();
        ZUroz::StartConfig::Reset();

        // What loading the build configuration writes into the engine's settings.
        using LightQz::GlobalConfigIP;
        GlobalConfigIP::s_IPAddress = "127.0.0.1";
        GlobalConfigIP::s_IPPort = "80";
        GlobalConfigIP::s_ResCatalog.clear();
        GlobalConfigIP::s_vIPAddress.clear();
        GlobalConfigIP::s_vIPPort.clear();
        GlobalConfigIP::s_sourceAddress.clear();
        LightQz::GlobalConfig::s_bSplitABRes = LightQz::GlobalConfig::s_bElementCheckResLogError = true;
    }

    const std::string oldWritable_ = runtime::Files::PersistentFolder();
    const std::string oldShipped_ = runtime::Files::StreamingFolder();
    const runtime::Device oldDevice_ = runtime::Device::Current();

protected:
    const std::string root = oldWritable_ + "/host-fixture";
    const std::string writable = root + "/writable";
    const std::string shipped = root + "/shipped";
    runtime::Node* game = nullptr;
};
