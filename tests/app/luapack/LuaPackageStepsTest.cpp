/*
 * Runs the startup steps that install and update the Lua package, with folders on disk as the
 * client's storage and as the resource origin. The fixture publishes versions 1 and 2. A launch
 * restarts the client, sets its configuration, queues a step and runs frames until the queue
 * completes or a dialog appears. The tests damage or remove files between launches, then check the
 * outcome, the requested files and the modules at the places that the loader knows. What one
 * launch leaves in the writable folder carries over to the next, and many tests build on that.
 */
#include <gmock/gmock.h>

#include "app/startup/CPUUseManager.h"
#include "app/startup/FirstMeet.h"
#include "app/startup/InitCommandQueue.h"
#include "app/startup/luapack/LoadLuaByZipMemoryStep.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "app/startup/luapack/LuaFirstUnPackStep.h"
#include "app/startup/update/DiffSteps.h"
#include "host/util/CryptoUtils.h"
#include "host/util/Md5.h"
#include "resources/download/EncryptResInfo.h"
#include "runtime/core/Text.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/screen/ScreenText.h"
#include "script/loader/LuaFileUtils.h"
#include "tests/app/luapack/TestPackage.h"
#include "tests/support/HostFixture.h"
#include "tests/support/KilledProcess.h"

using namespace ZUroz;
using LightQz::LuaFileUtils;
using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A client whose built-in Lua package has version 1, and a resource origin, in a folder, with versions 1 and 2.
class LuaPackageStepsTest : public HostFixture {
protected:
    LuaPackageStepsTest() {
        Files::WriteText(builtIn, PackageOf(version1));
        Publish(1, version1, "");
        // The diff holds only the changed and the new file. The unchanged same.lua has to come
        // from the installed package, and that gone.lua is dropped can be seen only from the name
        // list of version 2.
        const std::string diff = PackageOf({version2[0], version2[1]});
        // The first number of a list line is the version that the download starts from: 0 stands
        // for a whole package, and 1 for the diff from version 1.
        Publish(2, version2, "1 x 0 " + Md5::OfBytes(BytesOfText(diff)) + "\n");
        Files::WriteText(origin + "/LuaDiff64_1to2.zip", diff);
    }
    ~LuaPackageStepsTest() override {
        // Both classes are used through static calls, so what they keep would otherwise reach the
        // next test.
        LuaDiffHelper::Reset();
        LuaFileUtils::ClearLuaLocation(writable + "/copy_lua.zip");
    }

    // A second call for the same version overwrites its files. With empty moreVersions the list
    // loses the line of the diff, although the zip of the diff stays at the origin.
    void Publish(int version, const std::vector<PackedFile>& files, const std::string& moreVersions) {
        const std::string package = PackageOf(files), number = std::to_string(version);
        std::string names;
        for (const PackedFile& file : files) {
            // Cutting the first character removes the leading slash: "/ui" and "gone.lua" give
            // "ui/gone.lua", and an empty folder with "main.lua" gives "main.lua".
            names += (file.dirPath + "/" + file.fileName).substr(1) + "\r\n";
        }
        Files::WriteText(origin + "/version_list_64_" + number + ".txt",
                         "0 x 0 " + runtime::text::ToLower(Md5::OfBytes(BytesOfText(package))) + "\n" + moreVersions);
        Files::WriteText(origin + "/LuaDiff64_0to" + number + ".txt", names);
        Files::WriteText(origin + "/LuaDiff64_0to" + number + ".zip", package);
    }

    /// Starts the client again, with the configuration that the earlier steps would have left.
    void NewProcess(int targetVersion, bool hotload = true) {
        Restart();
        // Downloads reads this log, so clearing it limits the result to the current start.
        log.Clear();
        BuildConfig::hotload = hotload;
        BuildConfig::packageLuaVersion = 1;
        BuildConfig::CdnUrl = origin;
        BuildConfig::SetAreaType(1);
        StartConfig::luaVersion = targetVersion;
        game->Add<CPUUseManager>()->CPUFree();
    }
    void Begin(const std::vector<std::shared_ptr<InitProcessStep>>& steps) {
        // The flag is cleared before DoCommand, because a step with nothing to do can complete the
        // queue within that call.
        completed = false;
        queue = std::make_shared<InitCommandQueue>();
        queue->OnComplete = [this] { completed = true; };
        for (const auto& step : steps) {
            queue->AddCommand("step", step, InitProcessStep::kUnreported);
        }
        queue->DoCommand();
    }
    template <class Step>
    void Begin() {
        Begin({std::make_shared<Step>()});
    }
    /// Returns "completed", or the text of the dialog at which the step has stopped.
    std::string Outcome() {
        FramesUntil([this] { return completed || FirstAlert::Instance != nullptr; });
        return completed ? "completed" : FirstAlert::Instance->lab_content->text;
    }
    std::string Launch(int targetVersion, bool hotload = true) {
        NewProcess(targetVersion, hotload);
        Begin<LoadLuaByZipMemoryStep>();
        return Outcome();
    }
    std::string LaunchWithSeparateFiles() {
        NewProcess(1);
        // LuaFirstUnPackStep has nothing to do without this flag, so it must be set before the
        // queue starts.
        Global::isLoadLuaByDiscreteFile = true;
        Begin<LuaFirstUnPackStep>();
        return Outcome();
    }
    /// Unpacks the built-in package into separate files and updates them to version 2.
    std::string UpdateSeparateFiles() {
        NewProcess(2);
        Global::isLoadLuaByDiscreteFile = true;
        if (BuildConfig::luaVersion() == 0) {
            BuildConfig::CacheNewLuaCodeViersion(1);  // as reading the build configuration does
        }
        // Both steps share one queue, so the update finds the files that the first step has
        // unpacked.
        Begin({std::make_shared<LuaFirstUnPackStep>(), std::make_shared<LuaDiffHotLoaderStep>(false)});
        return Outcome();
    }

    /// The names of the files that were requested since the start.
    std::vector<std::string> Downloads() const {
        std::vector<std::string> names;
        for (const runtime::LogLine& line : log.Lines()) {
            if (line.text.starts_with("FirstLoader StartLoader")) {
                // Only the part after the last slash is kept, such as "version_list_64_1.txt". A
                // retried download appears once for each request.
                names.push_back(line.text.substr(line.text.rfind('/') + 1));
            }
        }
        return names;
    }
    /// The module as the loader would read it from the flat file.
    std::string Module(const std::string& path) const {
        // A location is an offset and a length: "120_3" means three bytes from offset 120. A
        // module without a location reads as an empty string.
        const auto range = runtime::text::Split(LuaFileUtils::GetLuaLocation(path).value_or("0_0"), "_");
        return Files::ReadText(writable + "/copy_lua.zip").substr(std::stoi(range[0]), std::stoi(range[1]));
    }

    // From version 1 to 2, main.lua changes, gone.lua goes, added.lua comes and same.lua stays, so
    // one update covers all four cases. The constructor builds the diff from the first two files
    // of version2, so their order matters.
    const std::vector<PackedFile> version1 = {
        {"", "main.lua", "one"}, {"/ui", "gone.lua", "old"}, {"/ui", "same.lua", "same"}};
    const std::vector<PackedFile> version2 = {
        {"", "main.lua", "two"}, {"/ui", "added.lua", "new"}, {"/ui", "same.lua", "same"}};
    const std::string origin = root + "/origin", builtIn = shipped + "/origin_lua64.zip";
    const std::string working = writable + "/origin_lua.zip";
    const std::string extractAlert = "Failure to extract. Please restart the game!";
    std::shared_ptr<InitCommandQueue> queue;
    bool completed = false;
};

}  // namespace

TEST_F(LuaPackageStepsTest, WithoutHotUpdateEveryStartUsesTheBuiltInPackageAndNoOrigin) {
    ASSERT_EQ(Launch(2), "completed");
    // The start before this one has the target version 2 and hot update on. This one has it off
    // and must end with the built-in version 1.
    ASSERT_EQ(Launch(0, false), "completed");
    EXPECT_THAT(Downloads(), IsEmpty());
    EXPECT_EQ(Module("main"), "one");
    EXPECT_EQ(BuildConfig::luaVersion(), 1);

    // A package cut to 30 bytes and a missing one both have to stop with the dialog, although an
    // earlier start has left a usable installation.
    Files::WriteText(builtIn, PackageOf(version1).substr(0, 30));
    EXPECT_EQ(Launch(0, false), extractAlert);
    Files::Delete(builtIn);
    EXPECT_EQ(Launch(0, false), extractAlert);
}

TEST_F(LuaPackageStepsTest, ASplitPackBuildHasAScrambledPackageUnderAScrambledName) {
    std::vector<uint8_t> bytes = Files::Read(builtIn);
    CryptoUtils::Scramble(bytes, "key");
    // The head goes in after the scrambling, so it stands unscrambled at the front.
    bytes.insert(bytes.begin(), CryptoUtils::privateKeyHead.begin(), CryptoUtils::privateKeyHead.end());
    Files::Write(shipped + "/" + LightQz::EncryptResInfo::GetEncodeStr("origin_lua64", "key") + ".zip", bytes);
    // With the plain package gone, the module can come only from the scrambled one.
    Files::Delete(builtIn);

    NewProcess(0, false);
    // The key must be the one that scrambled both the name and the content above.
    BuildConfig::splite_packreskey = "key";
    Begin<LoadLuaByZipMemoryStep>();
    ASSERT_EQ(Outcome(), "completed");
    EXPECT_EQ(Module("main"), "one");
}

TEST_F(LuaPackageStepsTest, ACurrentPackageNeedsOnlyTheVersionListAndThatOnlyOnce) {
    ASSERT_EQ(Launch(1), "completed");
    EXPECT_THAT(Downloads(), ElementsAre("version_list_64_1.txt"));
    ASSERT_EQ(Launch(1), "completed");
    EXPECT_THAT(Downloads(), IsEmpty());

    // A damaged copy of the list costs one more request for the list, but none for the package.
    Files::WriteText(writable + "/version_list_lua.txt", "damaged");
    ASSERT_EQ(Launch(1), "completed");
    EXPECT_THAT(Downloads(), ElementsAre("version_list_64_1.txt"));
    EXPECT_EQ(Module("main"), "one");
}

TEST_F(LuaPackageStepsTest, AnOlderPackageIsPatchedWithItsDiff) {
    ASSERT_EQ(Launch(2), "completed");
    EXPECT_THAT(Downloads(), ElementsAre("version_list_64_2.txt", "LuaDiff64_0to2.txt", "LuaDiff64_1to2.zip"));
    // The patched package must equal the whole package of the origin byte for byte, as the listed
    // digest is that of the whole package.
    EXPECT_EQ(Files::ReadText(working), PackageOf(version2));
    EXPECT_EQ(Module("ui/added"), "new");
    EXPECT_EQ(LuaFileUtils::GetLuaLocation("ui/gone"), std::nullopt);
    EXPECT_EQ(BuildConfig::luaVersion(), 2);
    EXPECT_FALSE(Files::Exists(writable + "/diff_lua.zip"));
}

TEST_F(LuaPackageStepsTest, TheWholePackageIsDownloadedWhenNothingElseWorks) {
    const std::string diff = origin + "/LuaDiff64_1to2.zip";
    // The map sorts by name, so the digits fix the order. The order matters because damage to the
    // origin and to the built-in package lasts into later rounds: from case 3 on, the list has no
    // diff. Case 5 removes the built-in package and so comes last.
    const std::map<std::string, std::function<void()>> faults = {
        {"1 a diff that lacks a file", [&] { Files::WriteText(diff, PackageOf({version2[0]})); }},
        {"2 a diff that ends early", [&] { Files::WriteText(diff, PackageOf(version2).substr(0, 30)); }},
        {"3 no diff in the list", [&] { Publish(2, version2, ""); }},
        {"4 a damaged working package", [&] { Launch(2), Files::Append(working, "!"); }},
        {"5 no built-in package", [&] { Files::Delete(builtIn); }},
    };
    for (const auto& [name, fault] : faults) {
        SCOPED_TRACE(name);
        Restart();
        // Each round begins without an installation, so that only its own fault and the lasting
        // ones count.
        Files::DeleteFolder(writable);
        fault();
        ASSERT_EQ(Launch(2), "completed");
        // A round may try the diff first. The last request shows that the start fell back to the
        // whole package.
        EXPECT_EQ(Downloads().back(), "LuaDiff64_0to2.zip");
        EXPECT_EQ(Module("main"), "two");
        EXPECT_FALSE(Files::Exists(writable + "/diff_lua.zip") || Files::Exists(writable + "/patch_lua.zip"));
    }
}

TEST_F(LuaPackageStepsTest, APackageWhoseUpdateWasCutOffDoesNotPassForTheOldVersion) {
    ASSERT_EQ(Launch(2), "completed");
    const std::string flatFile = writable + "/copy_lua.zip";
    Files::Delete(flatFile);
    // A folder at the path of the flat file makes writing that file fail, so the change from
    // version 2 to 1 breaks off. The next start for version 2 must then not take the half-changed
    // state for the version 2 installed before.
    Files::MakeFolder(flatFile + "/in the way");
    EXPECT_EQ(Launch(1), extractAlert);
    Files::DeleteFolder(flatFile);
    ASSERT_EQ(Launch(2), "completed");
    EXPECT_EQ(Module("main"), "two");
}

TEST_F(LuaPackageStepsTest, EachFailedDownloadShowsItsCodeAndCanBeRetried) {
    const std::string absent = root + "/absent";
    // With the origin moved away, every download fails. Each round of the loop puts back just the
    // file that was asked for, so the retry gets as far as the next missing one.
    Files::Move(origin, absent);
    Launch(2);
    for (const auto& [file, code] : std::vector<std::pair<std::string, std::string>>{
             {"/version_list_64_2.txt", "5001"}, {"/LuaDiff64_0to2.txt", "5002"}, {"/LuaDiff64_1to2.zip", "5002"}}) {
        ASSERT_THAT(Outcome(), HasSubstr("Verify internet connection and try again. error code：" + code));
        EXPECT_EQ("/" + Downloads().back(), file);
        Files::Move(absent + file, origin + file);
        // The OK button repeats the failed download, and the next Outcome runs until the following
        // dialog or the end.
        FirstAlert::Instance->OnOkBtnClick();
    }
    ASSERT_EQ(Outcome(), "completed");
    EXPECT_EQ(Module("main"), "two");
}

TEST_F(LuaPackageStepsTest, ABadAnswerOrAFailedWriteLeavesTheInstalledPackage) {
    // A login page in place of the list gives the same code as a list that cannot be downloaded.
    Files::WriteText(origin + "/version_list_64_1.txt", "<html>Please log in</html>");
    EXPECT_THAT(Launch(1), HasSubstr("error code：5001"));

    // A folder under the name of the downloaded diff makes saving it fail, which has its own code.
    Files::MakeFolder(writable + "/diff_lua.zip");
    EXPECT_THAT(Launch(2), HasSubstr("error code：5005"));

    // Without a diff in the list, the step goes for the whole package, whose digest the added byte
    // then spoils.
    Publish(2, version2, "");
    Files::Append(origin + "/LuaDiff64_0to2.zip", "!");
    EXPECT_THAT(Launch(2), HasSubstr("error code：5004"));
    Files::WriteText(origin + "/version_list_64_2.txt", "0 x 0 \n");
    EXPECT_THAT(Launch(2), HasSubstr("error code：5004")) << "Without a listed MD5, nothing vouches for the package.";
    FirstAlert::Instance->OnCancelBtnClick();
    Frames();
    EXPECT_FALSE(runtime::FrameLoop::Running());

    // After all the failed starts, the package and the recorded version are still those of version
    // 1.
    EXPECT_EQ(Files::ReadText(working), PackageOf(version1));
    EXPECT_EQ(BuildConfig::luaVersion(), 1);
}

TEST_F(LuaPackageStepsTest, SeparateFilesAreNotUpdatedWithAPackageWhoseDigestIsWrongOrNotListed) {
    for (const std::string& list : {std::string(), "0 x 0 " + std::string(32, '0') + "\n"}) {
        Files::WriteText(origin + "/version_list_64_2.txt", list);
        EXPECT_THAT(UpdateSeparateFiles(), HasSubstr("error code：4002"));
        // The update is refused before it touches the unpacked files, so main.lua still has the
        // text of version 1.
        EXPECT_EQ(Files::ReadText(writable + "/64/main.lua"), "one");
    }
    // A correct list is enough for the next start to succeed, so the refusals leave nothing behind
    // that blocks the update.
    Publish(2, version2, "");
    EXPECT_EQ(UpdateSeparateFiles(), "completed");
}

TEST_F(LuaPackageStepsTest, TheStartAfterAKillWorks) {
    // The delay grows by 2300 microseconds a round, from 0 to 25300, so the kills fall at
    // different points of the work. The folders are not cleared, so each round goes on from what
    // the last one left.
    for (int round = 0; round < 12; ++round) {
        Restart();  // It also stops the threads, which a forked process would lack.
        // The child alternates between installing version 1 and updating it to version 2.
        RunUntilKilled(std::chrono::microseconds(round * 2300), [this](int call) { Launch(2, call % 2 == 1); });
        ASSERT_EQ(Launch(2), "completed");
        // The three modules are read together, because a mixture of versions would show up as, for
        // example, "onenewsame".
        EXPECT_EQ(Module("main") + Module("ui/added") + Module("ui/same"), "twonewsame");
        EXPECT_EQ(BuildConfig::luaVersion(), 2);
    }
}

TEST_F(LuaPackageStepsTest, TheStartAfterAKillFinishesTheUpdateOfSeparateFiles) {
    // The delays run from 0 to 23000 microseconds here, in steps of 4600.
    for (int round = 0; round < 6; ++round) {
        Restart();
        RunUntilKilled(std::chrono::microseconds(round * 4600), [this](int) {
            UpdateSeparateFiles();
            BuildConfig::SetLuaCodeUnPackStatus("0");  // The built-in files now replace those of the update.
        });
        ASSERT_EQ(UpdateSeparateFiles(), "completed");
        // Each file is compared, since a kill can leave files of version 1 among those of version
        // 2.
        for (const PackedFile& file : version2) {
            EXPECT_EQ(Files::ReadText(writable + "/64" + file.dirPath + "/" + file.fileName), file.content);
        }
        EXPECT_EQ(BuildConfig::luaVersion(), 2);
    }
}

TEST_F(LuaPackageStepsTest, TheEditorUnpacksThePackageOfTheWritableFolder) {
    Files::WriteText(writable + "/origin_lua64.zip", PackageOf(version2));
    runtime::Device::Current().platform = runtime::RunningPlatform::Editor;
    // The origin has no version 7, yet the start completes: the package in the writable folder is
    // used, and the target version is recorded for it.
    ASSERT_EQ(Launch(7), "completed");
    EXPECT_EQ(Module("main"), "two");
    EXPECT_EQ(BuildConfig::luaVersion(), 7);
}

TEST_F(LuaPackageStepsTest, SeparateFilesAreUnpackedOnceOnThreads) {
    NewProcess(1);
    Begin<LuaFirstUnPackStep>();
    EXPECT_TRUE(completed) << "There is nothing to do for the flat file.";

    // Unpacking on threads also has to finish with a single processor.
    runtime::Device::Current().processorCount = 1;
    ASSERT_EQ(LaunchWithSeparateFiles(), "completed");
    EXPECT_EQ(Files::ReadText(writable + "/64/ui/same.lua"), "same");
    // The deleted file shows whether the second start unpacks again: it must stay missing.
    Files::Delete(writable + "/64/main.lua");
    ASSERT_EQ(LaunchWithSeparateFiles(), "completed");
    EXPECT_FALSE(Files::Exists(writable + "/64/main.lua"));
}

TEST_F(LuaPackageStepsTest, AFailedFirstUnpackIsReportedAndRepeatedAtTheNextStartOnThreads) {
    Files::Delete(builtIn);
    EXPECT_EQ(LaunchWithSeparateFiles(), "completed");
    // The step completes without a package, but the version -1 records that nothing is unpacked,
    // so a later start tries again.
    EXPECT_EQ(BuildConfig::luaVersion(), -1);

    // Joined to the target folder, this entry would be "/64/../evil.lua", which lies outside
    // "/64". The unpacking must stop with the dialog and not write it.
    Files::WriteText(builtIn, PackageOf({{"/..", "evil.lua", "x"}}));
    EXPECT_EQ(LaunchWithSeparateFiles(), extractAlert);
    EXPECT_FALSE(Files::Exists(writable + "/evil.lua"));

    // A file that cannot be written is tried again until the time is up.
    Files::WriteText(builtIn, PackageOf(version1));
    // The files of "/ui" need a folder where this file stands, so they cannot be written.
    Files::WriteText(writable + "/64/ui", "a file in place of the folder");
    EXPECT_EQ(LaunchWithSeparateFiles(), extractAlert);
    EXPECT_TRUE(log.Contains("lua解压超时 NeedDoTask = "));

    // Once the obstacle is gone, the next start unpacks without any other repair.
    Files::Delete(writable + "/64/ui");
    EXPECT_EQ(LaunchWithSeparateFiles(), "completed");
}

TEST_F(LuaPackageStepsTest, TheRepairDeletesOnlySeparateFilesAndRestarts) {
    ASSERT_EQ(LaunchWithSeparateFiles(), "completed");
    Global::isLoadLuaByDiscreteFile = false;
    LuaDiffHelper::ClearLuaCache();
    // The three files are those of version 1. They survive because the client does not load
    // separate files at this point.
    EXPECT_THAT(Files::List(writable + "/64", true), testing::SizeIs(3));
    Global::isLoadLuaByDiscreteFile = true;
    LuaDiffHelper::ClearLuaCache();
    EXPECT_THAT(Files::List(writable + "/64", true), IsEmpty());
    // The version goes back to -1 along with the files, the same value as after a first unpack
    // without a package.
    EXPECT_EQ(BuildConfig::luaVersion(), -1);

    FirstAlert::Instance->OnOkBtnClick();
    // The restart comes with a delay after the click: it is not requested after two frames of 0.4,
    // but it is after two more of 0.3.
    Frames(2, 0.4);
    EXPECT_FALSE(runtime::DesktopPlugin::restartRequested);
    Frames(2, 0.3);
    // The exchange also clears the static flag, so that later tests do not find a request.
    EXPECT_TRUE(std::exchange(runtime::DesktopPlugin::restartRequested, false));
}
