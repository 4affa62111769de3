#pragma once

#include <map>

#include "kernel/config/DataConfig.h"
#include "tests/support/PacketWriter.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TestServer.h"

/// The resource services with version 1 installed and an origin that has nothing yet. The resources 1000 to 1002 are
/// the custom files "res/a", "res/b" and "res/c", cached with the content "old".
class UpdateFixture : public ResourceFixture {
protected:
    /// What a check has answered, or the text of its error.
    struct CheckResult {
        bool needed = false;
        int32_t version = 0, size = 0, downloaded = 0;
        std::string error{};
    };
    struct Progress {
        int32_t type;
        float fraction;
    };
    static constexpr char kSuccess[] = "success";

    UpdateFixture() {
        LightQz::GlobalConfigIP::s_vIPAddress = {"127.0.0.1"};
        LightQz::GlobalConfigIP::s_vIPPort = {std::to_string(origin.Port())};
        for (const char* name : {"a", "b", "c"}) {
            const auto id = static_cast<int32_t>(999 + catalogue.rows.size());
            catalogue.rows.push_back({.id = id, .name = name, .type = "custom", .size = 2048});
        }
        runtime::Files::WriteWithoutSync(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
        Install();
        LoadInstalledCatalogue();
    }
    ~UpdateFixture() override {
        StopServices();
        LightQz::DataConfig::s_nCurUseHttpUrl = 0;
        LightQz::DataConfig::s_vDynamicResCanStopDownLoad = false;
        LightQz::DownLoadHelperManager::s_bStopHttps = false;
    }

    static LightQz::VersionManager& Versions() { return *LightQz::VersionManager::Inst; }

    /// Puts the writable folder back to version 1.
    void Install() const {
        runtime::Files::DeleteFolder(writable);
        constexpr uint8_t kOld[] = {'o', 'l', 'd'};
        for (const char* name : {"a", "b", "c"}) {
            runtime::Files::WriteWithoutSync(writable + "/res/" + name + "_v1.Qz", kOld);
        }
    }
    /// Quits if the services are running, and starts them with what is on disk.
    void StartAgain() {
        StopServices();
        LightQz::GlobalConfig::s_mapResID2Version.reset();
        LightQz::GlobalConfig::s_bNeedDiffExtraPackDownloaded = false;
        StartServices();
        LoadInstalledCatalogue();
    }

    /// The catalogue of a version, in which the given resources have that version too.
    PacketFile CatalogueFile(int32_t version, const std::vector<int32_t>& changed) const {
        CataloguePack next = catalogue;
        for (CatalogueRow& row : next.rows) {
            if (row.id == 1 || std::ranges::count(changed, row.id) > 0) {
                row.version = version;
            }
        }
        const std::vector<uint8_t> bytes = Compressed(next.Build());
        return {"bytes/resinfo", version, {bytes.begin(), bytes.end()}, 1, LightQz::eResType::eResInfo};
    }
    /// Serves a diff and a version list with only that diff. `family` is "a", "b", a branch or a language.
    void PublishDiff(const std::string& family, int32_t from, int32_t to, const std::vector<std::string>& parts) {
        std::size_t size = 0;
        std::string entries;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            Serve("/diff_" + family + "_" + std::to_string(from) + "to" + std::to_string(to) + "_" + std::to_string(i) +
                      ".zip",
                  parts[i]);
            size += parts[i].size();
            entries += " " + PacketWriter::Digest(parts[i]) + " " + std::to_string(parts[i].size());
        }
        Serve("/version_list_" + family + ".txt", std::to_string(from) + " " + std::to_string(to) + " " +
                                                      std::to_string(size) + " " + std::to_string(parts.size()) +
                                                      entries + "\n");
    }
    /// Serves the extra pack of version 1 and describes it as the package does.
    void PublishExtraPack(const std::vector<std::string>& parts) {
        using LightQz::GlobalConfig;
        GlobalConfig::s_nExtraZipCount = static_cast<int32_t>(parts.size());
        GlobalConfig::s_nExtraPackSize = 0;
        GlobalConfig::s_vExtraZipMD5.clear();
        GlobalConfig::s_vExtraZipSize.clear();
        for (std::size_t i = 0; i < parts.size(); ++i) {
            Serve("/origin_b_v1_" + std::to_string(i) + ".zip", parts[i]);
            GlobalConfig::s_vExtraZipMD5.push_back(PacketWriter::Digest(parts[i]));
            GlobalConfig::s_vExtraZipSize.push_back(static_cast<int32_t>(parts[i].size() / 1024));
            GlobalConfig::s_nExtraPackSize += GlobalConfig::s_vExtraZipSize.back();
        }
    }
    void Serve(const std::string& path, const std::string& body) {
        served[path] = body;
        origin.Set(path, {.body = body});
    }

    static CheckResult Check(const std::vector<std::string>& hotfixes = {}, int32_t topVersion = 0,
                             bool forceA = false) {
        std::optional<CheckResult> result;
        Versions().CheckResUpdate(
            [&](bool needed, int32_t version, int32_t size) {
                result = {needed, version, size};
            },
            hotfixes, topVersion, forceA, [&](const std::string& error) { result = CheckResult{.error = error}; });
        FramesUntil([&] { return result.has_value(); });
        return result.value_or(CheckResult());
    }
    static CheckResult CheckExtra() {
        std::optional<CheckResult> result;
        const auto answer = [&](bool needed, int32_t version, int32_t size, int32_t downloaded) {
            result = {needed, version, size, downloaded};
        };
        Versions().CheckExtraUpdate(1, answer, 0);
        FramesUntil([&] { return result.has_value(); });
        return result.value_or(CheckResult());
    }

    using StartOperation = decltype(&LightQz::VersionManager::StartResUpdate);
    void Start(StartOperation start = &LightQz::VersionManager::StartResUpdate) {
        outcome.reset();
        progress.clear();
        const auto end = [this](const std::string& text) { EXPECT_FALSE(std::exchange(outcome, text).has_value()); };
        (Versions().*start)([end] { end(kSuccess); },
                            [this](int32_t type, float fraction, int32_t, float) {
                                progress.push_back({type, fraction});
                            },
                            end);
    }
    /// Waits for the end of the run, and returns `kSuccess` or the text of its error.
    std::string Outcome() {
        FramesUntil([this] { return outcome.has_value(); });
        return outcome.value_or("no end");
    }
    std::string Update(StartOperation start = &LightQz::VersionManager::StartResUpdate) {
        Start(start);
        return Outcome();
    }

    /// The content of every file in the writable folder, temporary ones included, without lists and logs.
    std::map<std::string, std::string> Cache() const {
        std::map<std::string, std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(writable)) {
            const std::string path = entry.path();
            if (entry.is_regular_file() && !path.ends_with(".txt")) {
                files[path.substr(writable.size() + 1)] = runtime::Files::ReadText(path);
            }
        }
        return files;
    }
    /// The content of the cache file that the catalogue assigns to a resource.
    static std::string InUse(int32_t id) {
        const std::string path = Service().CheckResInfo(id)->GetWritablePath();
        return runtime::Files::Exists(path) ? runtime::Files::ReadText(path) : "missing";
    }

    TestServer origin;
    std::map<std::string, std::string> served;
    std::optional<std::string> outcome;
    std::vector<Progress> progress;

private:
    static void LoadInstalledCatalogue() {
        LightQz::LoadProcess start;
        start.QuestResFileDown("LoadResInfo");
        FramesUntil([&start] {
            start.GetPercent();
            return start.m_bDone || start.FindFailed() != nullptr;
        });
        ASSERT_TRUE(start.m_bDone) << "The catalogue did not load.";
    }

    const runtime::ScopedAssign<bool> needDiff_{LightQz::GlobalConfig::s_bNeedDiffExtraPackDownloaded, false};
    const runtime::ScopedAssign<int32_t> packSize_{LightQz::GlobalConfig::s_nExtraPackSize, 0};
    const runtime::ScopedAssign<int32_t> partCount_{LightQz::GlobalConfig::s_nExtraZipCount, 0};
    const runtime::ScopedAssign<std::vector<std::string>> partDigests_{LightQz::GlobalConfig::s_vExtraZipMD5, {}};
    const runtime::ScopedAssign<std::vector<int32_t>> partSizes_{LightQz::GlobalConfig::s_vExtraZipSize, {}};
};
