#include "resources/download/DownLoadHelper.h"

#include "host/config/BuildConfig.h"
#include "resources/download/ABFileStream.h"
#include "resources/download/EncryptResInfo.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/SaveFileTask.h"
#include "resources/download/SplitPack.h"
#include "resources/download/WebLoaders.h"
#include "runtime/scene/Routine.h"
#include "tests/resources/download/DownloadFixture.h"
#include "tests/support/Allocations.h"
#include "tests/support/Bytes.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/TestServer.h"

namespace LightQz::download_test {
namespace {

std::string BundleWithBytes(std::string_view content) {
    return "BNDL" + AsText(Bytes().Byte(1).Int(1).Text("a").Byte(4).Int(content.size()).all) + std::string(content);
}

std::string Scrambled(std::string_view header, std::string_view content, std::string_view key) {
    std::vector<uint8_t> bytes = AsBytes(content);
    SplitPack::Apply(bytes, 0, key);
    return std::string(header) + AsText(bytes);
}

using DownLoadHelperTest = DownloadFixture;
using DownLoadHelperThreads = DownloadFixture;
using DownLoadHelperManagerThreads = DownloadFixture;
using DownLoadHelperManagerTest = DownloadFixture;
using SplitPackThreads = DownloadFixture;
using SaveFileTaskThreads = DownloadFixture;

TEST_F(DownLoadHelperTest, ChoosesTheTransportByUrlAndForm) {
    using Helper = DownLoadHelper;
    EXPECT_EQ(Helper::GetLoaderType("https://a/b", false), Helper::LOADER_TYPE_EX);
    EXPECT_EQ(Helper::GetLoaderType("https://a/b", true), Helper::LOADER_TYPE_WEB);
    EXPECT_EQ(Helper::GetLoaderType("/a/b", false), Helper::LOADER_TYPE_FS);
    EXPECT_EQ(Helper::GetLoaderType("/a/b", true), Helper::LOADER_TYPE_REQ);
    EXPECT_EQ(Helper::GetLoaderType("jar:file:///a", false), Helper::LOADER_TYPE_WEB);
    PlatformDefine::s_RuntimePlatform = eEnginePlatform::eWebGLNative;
    EXPECT_EQ(Helper::GetLoaderType("/a/b", false), Helper::LOADER_TYPE_WEB);
}

TEST_F(DownLoadHelperThreads, LoadsEveryFormFromThePackageAndPrefersTheCache) {
    const std::string large = Noise(900000);
    const struct {
        FileResource::Form form;
        std::string file;
        std::optional<std::string> content;
    } cases[] = {
        {FileResource::kPlain, large, large},
        {FileResource::kCompressed, Deflated("small"), "small"},
        {FileResource::kCompressed, Deflated(large), large},
        {FileResource::kCompressed, "not zlib", std::nullopt},
        {FileResource::kCompressed, large, std::nullopt},
        {FileResource::kBundle, BundleWithBytes("asset"), "asset"},
    };
    int32_t id = 1000;
    for (const auto& [form, file, content] : cases) {
        Files::WriteWithoutSync(AddRow(++id, form)->GetFullPath(), AsBytes(file));
        EXPECT_TRUE(Content(id) == content) << id;
    }
    EXPECT_TRUE(log.Contains("multithread uncompress execption : "));

    Files::WriteText(AddRow(1001)->GetWritablePath(), "cached");
    EXPECT_EQ(Content(1001), "cached");
    AddRow(2000);
    EXPECT_EQ(Content(2000), std::nullopt);
    EXPECT_TRUE(log.Contains("2000.Qz times=1/1"));

    const runtime::ScopedAssign<std::string> jar(ResInfo::s_readonlyPath, "jar:file:///data/base.apk!/assets/");
    AddRow(1002, FileResource::kCompressed);
    EXPECT_EQ(Content(1002), "small");
}

TEST_F(DownLoadHelperThreads, DeletesADamagedBundleOnlyInTheCache) {
    const auto row = AddRow(1000, FileResource::kBundle);
    row->m_MD5 = std::string(32, 'A');
    Files::WriteText(row->GetFullPath(), "damaged");
    Files::WriteText(row->GetWritablePath(), "damaged");
    EXPECT_EQ(Content(1000), std::nullopt);
    EXPECT_FALSE(Files::Exists(row->GetWritablePath()));
    EXPECT_EQ(Content(1000), std::nullopt);
    EXPECT_TRUE(Files::Exists(row->GetFullPath()));
    EXPECT_TRUE(log.Contains("资源文件" + row->GetFullPath() + "损坏"));
}

TEST_F(DownLoadHelperThreads, AnIntactBundleThatFailsOnceStaysAndItsUpdateIsNotInstalledAgain) {
    const std::string intact = BundleWithBytes("asset");
    const auto row = AddRow(1000, FileResource::kBundle);
    row->m_MD5 = MD5Checker::CountMD5ByByteArray(AsBytes(intact));
    Files::WriteText(row->GetWritablePath(), intact);
    {
        const UnreadableFile fault(row->GetWritablePath());
        EXPECT_EQ(Content(1000), std::nullopt);
    }
    // Without memory, a bundle cannot be opened although its file can be read, as here for its format.
    const auto unopened = AddRow(1001, FileResource::kBundle);
    unopened->m_MD5 = MD5Checker::CountMD5ByByteArray(AsBytes("intact"));
    Files::WriteText(unopened->GetWritablePath(), "intact");
    EXPECT_EQ(Content(1001), std::nullopt);

    EXPECT_TRUE(Files::Exists(unopened->GetWritablePath()));
    EXPECT_EQ(Content(1000), "asset");
    EXPECT_FALSE(Files::Exists(writable + "/res_version.Qz"));
}

TEST_F(DownLoadHelperThreads, TheSmallClientCachesOnlyWholeDownloads) {
    TestServer server;
    StartAgain(server.Url(""));
    const std::string body = Noise(50000);
    const std::pair<TestServer::Answer, bool> cases[] = {
        {{.body = body}, true},
        {{.body = body, .chunked = true, .pieceSize = 9000}, true},
        {{.status = 404, .body = body}, false},
        {{.body = body, .cutAfter = 20000}, false},
        {{.body = body, .chunked = true, .cutAfter = 20000}, false},
    };
    int32_t id = 1000;
    for (const auto& [answer, whole] : cases) {
        const auto row = AddRow(++id);
        server.Set("/StreamingAssets/" + row->GetShortPath(), answer);
        EXPECT_TRUE(Content(id) == (whole ? std::optional(body) : std::nullopt)) << id;
        EXPECT_TRUE(RunUntil([&] { return Files::Exists(row->GetWritablePath()) == whole; })) << id;
    }
    const auto bundle = AddRow(2000, FileResource::kBundle);
    server.Set("/StreamingAssets/" + bundle->GetShortPath(), {.body = BundleWithBytes("asset")});
    EXPECT_EQ(Content(2000), "asset");
    EXPECT_TRUE(RunUntil([&] { return Files::Exists(bundle->GetWritablePath()); }));

    const std::size_t requests = server.Requests().size();
    EXPECT_TRUE(Content(1001) == body);
    EXPECT_EQ(Content(2000), "asset");
    EXPECT_EQ(server.Requests().size(), requests);
}

TEST_F(DownLoadHelperThreads, TheSmallClientDoesNotCacheAnErrorPageThatIsSentAsASuccess) {
    TestServer server;
    for (const std::size_t size : {100, 50000}) {
        const std::string answers[] = {Noise(size), Deflated("sound")};
        const std::optional<std::string> contents[] = {std::nullopt, "sound"};
        for (int run = 0; run < 2; ++run) {
            StartAgain(server.Url(""));
            const auto row = AddRow(static_cast<int32_t>(size), FileResource::kCompressed);
            server.Set("/StreamingAssets/" + row->GetShortPath(), {.body = answers[run]});
            EXPECT_EQ(Content(row->m_ResID), contents[run]) << size;
        }
    }
}

TEST_F(DownLoadHelperThreads, ASilentServerTimesOutAtEveryStage) {
    TestServer server;
    StartAgain(server.Url(""));
    const auto failsWith = [&](int32_t id, int32_t& limit, const TestServer::Answer& answer, const std::string& error) {
        const runtime::ScopedAssign<int32_t> shortLimit(limit, 30);
        const auto row = AddRow(id);
        server.Set("/StreamingAssets/" + row->GetShortPath(), answer);
        return !Content(id) && log.Contains(error + " url=" + row->GetFullPath());
    };
    EXPECT_TRUE(failsWith(1001, URLLoaderEx::m_nTimeOutWait, {.delayMilliseconds = 60000}, "resp timeout"));
    EXPECT_TRUE(failsWith(1002, URLLoaderEx::m_nReadWriteTimeout, {.body = "ab", .bodyDelayMilliseconds = 60000},
                          "read timeout"));
    EXPECT_TRUE(failsWith(1003, URLLoaderEx::m_nSilenceTimeout,
                          {.body = "ab", .pieceSize = 1, .pieceMilliseconds = 60000}, "read timeout"));
}

TEST_F(DownLoadHelperThreads, TriesTheBackupServersInTurn) {
    TestServer server;
    StartAgain("http://[malformed");
    const runtime::ScopedAssign<std::vector<std::string>> backups(
        DownLoadHelper::s_arrBackupPrefixUrl, {"http://127.0.0.1:1/", server.Url("/a/"), server.Url("/b/")});
    server.Set("/b/files/1000.Qz", {.body = "backup"});
    AddRow(1000);
    EXPECT_EQ(Content(1000), "backup");
    EXPECT_TRUE(log.Contains(" ,url=http://[malformed"));
}

TEST_F(DownLoadHelperThreads, DownloadsAsARoutineAndOpensBundlesFromAnyUrl) {
    const auto res = Resource::Make<FileResource>(AddRow(1000));
    Files::WriteText(res->GetFullUrl(), BundleWithBytes("asset"));
    DownLoadHelper helper;
    runtime::StartRoutine(game->Add<runtime::Behaviour>(), helper.DownLoadWeb(res));
    ASSERT_TRUE(RunUntil([&] { return !helper.IsStart(); }));
    EXPECT_EQ(AsText(res->GetStream()->GetByteBuffer()), BundleWithBytes("asset"));

    URLLoader3W loader;
    loader.AsyncLoad("file://" + res->GetFullUrl(), *res, {});
    ASSERT_TRUE(RunUntil([&] { return loader.isDone(); }));
    EXPECT_NE(loader.assetBundle(), nullptr);
}

TEST_F(DownLoadHelperManagerThreads, GrowsUnderLoadAndShrinksWhenTheExtraHelpersAreIdle) {
    std::vector<std::shared_ptr<Resource>> taken;
    const auto takeAll = [&] {
        for (int count = 0;; ++count) {
            const auto res = Resource::Make<FileResource>(AddRow(1000));
            if (!Downloads().HelpMe(res)) {
                return count;
            }
            taken.push_back(res);
        }
    };
    const int initial = GlobalConfig::GetDeviceLevel() < 1 ? 3 : 4;
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(takeAll(), initial);
        Downloads().AdjustDownloadHelper(6);
        EXPECT_EQ(takeAll(), 0);
        Downloads().AdjustDownloadHelper(7);
        EXPECT_EQ(takeAll(), 2);
        Downloads().AdjustDownloadHelper(100);
        EXPECT_EQ(takeAll(), 0);
        // The resource service reports no waiting resources in every frame, but busy helpers go on.
        ASSERT_TRUE(RunUntil([&] { return std::ranges::all_of(taken, &Resource::HasFailed); }));
        Frames();
    }
}

TEST_F(DownLoadHelperManagerThreads, ThrowingCallbacksAndDestroyedResourcesFreeTheirHelpers) {
    int calls = 0;
    for (int32_t id = 1000; id < 1008; ++id) {
        Files::WriteWithoutSync(AddRow(id)->GetFullPath(), AsBytes("x"));
        const auto destroyed = Resource::Make<FileResource>(AddRow(id));
        ASSERT_TRUE(RunUntil([&] { return Downloads().HelpMe(destroyed); }));
        destroyed->Destroy();
        Service().LoadResourceByID(id, [&calls](Resource&) {
            ++calls;
            throw runtime::Error("callback");
        });
    }
    EXPECT_TRUE(RunUntil([&] { return calls >= 8; }));
    EXPECT_EQ(Content(1000), "x");
    EXPECT_EQ(calls, 8);
}

TEST_F(DownLoadHelperManagerThreads, QuitsAtEveryStageOfItsDownloads) {
    TestServer server;
    server.Set("/StreamingAssets/files/1000.Qz", {.body = "ab", .pieceSize = 1, .pieceMilliseconds = 600000});
    server.Set("/StreamingAssets/files/1001.Qz", {.body = Deflated(Noise(20000))});
    server.Set("/slow", {.body = "ab", .pieceSize = 1, .pieceMilliseconds = 600000});
    for (int frames = 0; frames < 12; ++frames) {
        StartAgain(server.Url(""));
        Files::WriteText(AddRow(1002, FileResource::kBundle)->GetWritablePath(), BundleWithBytes("asset"));
        AddRow(1000);
        AddRow(1001, FileResource::kCompressed);
        for (int32_t id = 1000; id <= 1002; ++id) {
            Service().LoadResourceByID(id);
        }
        Files::Delete(writable + "/slow");
        const auto never = [](std::shared_ptr<RuvoStream>) { ADD_FAILURE(); };
        ASSERT_TRUE(Service().DownHttpDyResource(writable + "/slow", {server.Url("/slow")}, false, never, 5, false));
        int count = 0;
        RunUntil([&] { return count++ == frames; });
        StopServices();
    }
}

TEST_F(DownLoadHelperManagerTest, AnIdleFrameAllocatesNothing) {
    StartAgain("http://127.0.0.1:1");
    Files::WriteText(AddRow(1000)->GetWritablePath(), "x");
    Downloads().OpenUnpackDownloadHelper();
    ASSERT_EQ(Content(1000), "x");
    const Allocations allocations;
    Packs().UpdateForCreate(0, 1);
    Service().UpdateForDestroy(0, 1);
    Downloads().AdjustDownloadHelper(0);
    Downloads().UpdateForDestroy(0, 1);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(URLLoaderBase, PoolsSixNormalBuffersThatHaveNotGrown) {
    URLLoaderBase::ClearStreams();
    std::vector<std::vector<uint8_t>> streams;
    for (int i = 0; i < 8; ++i) {
        streams.push_back(URLLoaderBase::AttainStream(false));
    }
    streams[0].resize(URLLoaderBase::NORMAL_STREAM_CAPACITY + 1);
    streams[6].resize(10);
    const uint8_t* sixthKept = streams[6].data();
    for (std::vector<uint8_t>& stream : streams) {
        URLLoaderBase::ReleaseStream(false, std::move(stream));
    }
    const std::vector<uint8_t> reused = URLLoaderBase::AttainStream(false);
    EXPECT_EQ(reused.data(), sixthKept);
    EXPECT_TRUE(reused.empty());
    URLLoaderBase::ClearStreams();
}

TEST_F(SplitPackThreads, LoadersUndoTheScrambling) {
    const runtime::ScopedAssign<std::optional<std::string>> key(ZUroz::BuildConfig::splite_packreskey, "key");
    const std::string mark = AsText(SplitPack::kMark), zeros(2, '\0');
    const struct {
        std::string edition, file, content;
    } cases[] = {
        {"", "plain", "plain"},
        {"", Scrambled(mark, "content", "key"), "content" + zeros},
        {"pwqdlm", Scrambled("", "content", "key"), "content"},
    };
    for (const auto& [edition, file, content] : cases) {
        const runtime::ScopedAssign<std::string> scopedEdition(ZUroz::BuildConfig::splitePackKey, edition);
        Files::WriteText(AddRow(1000)->GetFullPath(), file);
        EXPECT_EQ(Content(1000), content);
    }

    const std::pair<std::string, std::string> bundles[] = {
        {"a", "content"},
        {"a", Scrambled(mark + "\2..", "content", "key")},
        {"rkzfo", Scrambled(mark, "content", "key")},
        {"pwqdlm", Scrambled("", "content", "key")},
    };
    for (const auto& [edition, file] : bundles) {
        const runtime::ScopedAssign<std::string> scopedEdition(ZUroz::BuildConfig::splitePackKey, edition);
        Files::WriteText(shipped + "/bundle", file);
        ABFileStream stream(shipped + "/bundle");
        std::vector<uint8_t> part(3);
        stream.ReadAt(4, part);
        EXPECT_EQ(stream.Size(), 7);
        EXPECT_EQ(AsText(part), "ent");
    }
}

TEST(EncryptResInfo, ScramblesEachSegmentAndKeepsItsLength) {
    EXPECT_EQ(EncryptResInfo::GetEncodeUrl("/a//b/", ""), "/a//b/");
    const std::string name = EncryptResInfo::GetEncodeStr("Zz9_模", "key");
    EXPECT_EQ(name.substr(3), "_Cw0_模");
    EXPECT_EQ(EncryptResInfo::GetEncodeUrl("/Zz9_模//Zz9_模", "key"), "/" + name + "//" + name);
}

TEST_F(SaveFileTaskThreads, WritesOnlyBytesWithTheExpectedDigest) {
    const std::string path = writable + "/deep/file";
    const std::pair<const char*, bool> cases[] = {{"0", true},
                                                  {"900150983cd24fb0d6963f7d28e17f72", false},
                                                  {"900150983CD24FB0D6963F7D28E17F72", true},
                                                  {"wrong", false}};
    for (const auto& [digest, written] : cases) {
        Downloads().saveFileMgr()->SaveFile(path, AsBytes("abc"), digest);
        ASSERT_TRUE(RunUntil([&] { return Files::Exists(path) == written; })) << digest;
    }
    Downloads().saveFileMgr()->SaveFile(path, {}, "0");
    EXPECT_TRUE(log.Contains("字节数组为空"));
    EXPECT_EQ(MD5Checker::CountMD5ByFile(path), "");
    EXPECT_TRUE(log.Contains("要计算MD5的文件不存在:" + path));
}

}  // namespace
}  // namespace LightQz::download_test
