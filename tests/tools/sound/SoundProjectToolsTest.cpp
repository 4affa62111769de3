/*
 * Drives the sound project tools against real files and processes in a temporary folder. The
 * fixture lays out a project with an old bank, and shell scripts installed under the studio's
 * program names play the build, a failure, a hang or the studio itself. Building, listing, loading
 * and opening are then judged by the files, return values and exceptions that result. A build that
 * does not succeed has to leave the old bank as the only one listed.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "objects/sound/backends/BankCollection.h"
#include "objects/sound/backends/BankData.h"
#include "objects/sound/backends/MiddlewareEvent.h"
#include "runtime/sound/EventSystem.h"
#include "tests/support/HostFixture.h"
#include "tests/support/SoundWriter.h"
#include "tools/sound/MiddlewareBuilder.h"
#include "tools/sound/MiddlewareLoader.h"
#include "tools/sound/MiddlewarePaths.h"
#include "tools/sound/MiddlewareStudioStart.h"

using namespace LightQz;
using runtime::Files;
using testing::ElementsAre;

namespace {

/// A sound project with the output of an earlier build. Shell scripts stand in for the studio's programs.
class SoundProjectToolsTest : public HostFixture {
protected:
    // The working folder becomes the writable one because the scripts write "arguments" and
    // "opened" by relative path.
    SoundProjectToolsTest() {
        Files::WriteText(project, "");
        Files::WriteText(banks + "old.bank", "old");
        std::filesystem::current_path(writable);
    }
    // The working folder belongs to the whole process and the registry root is static, so both are
    // put back for the tests that follow.
    ~SoundProjectToolsTest() override {
        std::filesystem::current_path(oldFolder_);
        RegistryKey::ClassesRoot() = {};
    }

    // The program is a text file, so it needs the execute permission before it can be started.
    void Install(const std::string& program, const std::string& script) {
        const std::string path = root + "/bin/EnginePackageTool/Sound/Middleware/" + program;
        Files::WriteText(path, "#!/bin/sh\n" + script + "\n");
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    }
    void InstallBuildTool(const std::string& ending) {
        Install("middlewarestudio.exe",
                "printf '%s|' \"$@\" > arguments\n"
                "banks=\"${5%/*}/Build/$4\"; mkdir -p \"$banks\"; cd \"$banks\"\n"
                "touch 'Master Bank.bank' a.bank a.bank.meta b.bank\n" +
                    ending);
    }
    bool Build() { return MiddlewareBuilder::BuildMiddlewareProject("Mobile", project); }
    std::vector<std::string> Built() { return MiddlewareBuilder::GetResName("Mobile", project); }
    void AddBank(const std::string& file, const std::string& event) {
        Files::Write(banks + file, BankFile(R"({"events": {")" + event + R"(": {"clip": "c.wav"}}})",
                                            {{"c.wav", ToneFile(440, 0.05)}}));
    }

    // Spaces, quotes, a semicolon and a command substitution would split the path or run a command
    // if it reached a shell unquoted. It must be declared before project and banks, which are
    // built from it.
    const std::string folder = writable + "/my \"sounds\"; $(touch x)/";
    const std::string project = folder + "game.project", banks = folder + "Build/Mobile/";

private:
    // Initialized before the constructor's body runs, so it holds the folder from before the
    // change.
    const std::filesystem::path oldFolder_ = std::filesystem::current_path();
};

TEST_F(SoundProjectToolsTest, ABuildReplacesTheOutputAndPassesTheProjectAsOneArgument) {
    InstallBuildTool("");
    EXPECT_TRUE(Build());
    EXPECT_EQ(Files::ReadText(writable + "/arguments"), "-build|-export-guids|-platforms|Mobile|" + project + "|");
    // The old bank is gone, and the master bank and the .meta file are not listed.
    EXPECT_THAT(Built(), ElementsAre("b", "a"));
    // Build is the only folder left beside the project, so no helper folder remains.
    EXPECT_THAT(Files::ListFolders(folder), testing::SizeIs(1));
}

TEST_F(SoundProjectToolsTest, ABuildThatCannotStartOrFailsLeavesTheEarlierOutput) {
    // No program is installed yet, so starting it fails with an exception. A tool that runs but
    // fails gives false instead.
    EXPECT_THROW(Build(), runtime::IoError);
    InstallBuildTool("exit 3");
    EXPECT_THROW(MiddlewareBuilder::BuildMiddlewareProject("Mobile", folder + "typo.project"), runtime::IoError);
    EXPECT_THAT(Built(), ElementsAre("old"));
    EXPECT_FALSE(Build());
    EXPECT_THAT(Built(), ElementsAre("old"));
    // This script ends with success, but a build without banks still counts as failed.
    Install("middlewarestudio.exe", "mkdir -p \"${5%/*}/Build/$4\"");  // without any bank
    EXPECT_FALSE(Build());
    EXPECT_THAT(Built(), ElementsAre("old"));
}

TEST_F(SoundProjectToolsTest, AToolThatHangsIsGivenUpAfterNineMinutes) {
    // With exec the sleep replaces the shell, so the process that hangs is the one that was
    // started and not a child of it.
    InstallBuildTool("exec sleep 600");
    std::atomic<bool> returned = false;
    std::thread clock([&] {
        while (!returned) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            // Engine time stands still until the script has written its last bank, then gains 30
            // seconds about every 20 milliseconds. Nine minutes are 18 such steps, well under a
            // second of real waiting.
            runtime::Time::Advance(Files::Exists(banks + "b.bank") ? 30 : 0);
        }
    });
    EXPECT_FALSE(Build());
    // The flag must be set before the join, or the clock thread would never leave its loop.
    returned = true;
    clock.join();
    EXPECT_GE(runtime::Time::Real(), 540);
    EXPECT_TRUE(log.Contains("已经等待8分钟，Middleware导出结束False"));
    EXPECT_THAT(Built(), ElementsAre("old"));
}

TEST_F(SoundProjectToolsTest, LoadsTheBanksThatAreWholeWithTheirEvents) {
    EXPECT_EQ(MiddlewareLoader::LoadBankCollection("Mobile", project, false), nullptr);
    runtime::EventSystem::Initialize({});
    Files::Write(banks + "Master Bank.bank", BankFile("{}"));
    AddBank("a.bank", "event:/ui/Click");
    AddBank("zone/b.bank", "event:/Wind");

    const auto collection = MiddlewareLoader::LoadBankCollection("Mobile", project, false);
    EXPECT_NE(collection->m_master, nullptr);
    EXPECT_EQ(collection->m_master_string, nullptr);
    ASSERT_EQ(collection->m_soundDataList.size(), 2u);  // "old.bank" is damaged.
    // The key is the last part of the event's path in lower case: "event:/Wind" becomes "wind".
    // Its bank lies in a subfolder, so the search goes below the platform's folder.
    auto& wind = dynamic_cast<MiddlewareEvent&>(*collection->m_soundEventMap.at("wind"));
    EXPECT_EQ(wind.GetSoundData()->m_name, "b");
    EXPECT_TRUE(wind.LoadEventDescription());
    wind.LinkSoundData(collection->m_soundDataList);
    EXPECT_EQ(wind.GetSoundData()->m_name, "b");
    collection->Destroy();

    EXPECT_THROW(MiddlewareLoader::LoadBankCollection("Mobile", project, true), runtime::IoError);
    AddBank("c.bank", "event:/other/click");
    // "event:/other/click" and "event:/ui/Click" from a.bank both shorten to "click", and a
    // doubled key is refused.
    EXPECT_THROW(MiddlewareLoader::LoadBankCollection("Mobile", project, false), runtime::KeyError);
}

TEST_F(SoundProjectToolsTest, OpensTheStudioFromItsFolderOrFromTheRegistry) {
    MiddlewareStudioStart studio;
    EXPECT_THROW(studio._OpenMiddlewareStudio(project), runtime::IoError);
    Install("Middleware Studio.exe", "printf %s \"$1\" > opened");
    EXPECT_TRUE(studio._OpenMiddlewareStudio(project));
    EXPECT_EQ(Files::ReadText(writable + "/opened"), project);

    Install("middlewarestudio.exe", "exit 1");
    // The value is a program path followed by a comma and an icon index, so the path has to be
    // separated from the ",0" before it can be used.
    RegistryKey::ClassesRoot().keys["Middleware.Project"].keys["DefaultIcon"].values[""] =
        MiddlewarePaths::StudioFolder() + "Middleware Studio.exe,0";
    EXPECT_FALSE(studio._OpenMiddlewareStudio(project));
    EXPECT_TRUE(studio.isReg);
}

}  // namespace
