#pragma once

#include "kernel/config/DataConfig.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResInfoResourceManager.h"
#include "tests/support/ResourceFixture.h"

namespace LightQz::download_test {

using runtime::Files;

inline std::string AsText(std::span<const uint8_t> bytes) {
    return {bytes.begin(), bytes.end()};
}

inline std::vector<uint8_t> AsBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

/// Bytes that do not compress and in which a shifted part does not fit.
inline std::string Noise(std::size_t size) {
    std::string text(size, '\0');
    uint32_t state = 1;
    for (char& c : text) {
        state = state * 1664525 + 1013904223;
        c = static_cast<char>(state >> 24);
    }
    return text;
}

/// A resource whose content is its file. The row's extra value chooses how the file is stored.
class FileResource : public Resource {
public:
    enum Form { kPlain, kCompressed, kBundle };
    using Resource::Resource;

    bool Compress() const override { return Row().m_ResExr == kCompressed; }
    bool IsLoadAssetBundle() const override { return Row().m_ResExr == kBundle; }
    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return content.has_value(); }

    std::optional<std::string> content;

private:
    bool _LoadByCustom() override {
        if (HasData()) {
            content = AsText(GetStream()->GetByteBuffer());
        }
        return true;
    }
    void _DestoryRes() override {}
};

/// The resource services with a loaded catalogue, to which the test adds rows of `FileResource`.
class DownloadFixture : public ResourceFixture {
public:
    static constexpr eResType kType = eResType::eModel;  // its files end with ".Qz"

protected:
    DownloadFixture() { Prepare(); }
    ~DownloadFixture() override {
        StopServices();
        DataConfig::s_nCurUseHttpUrl = 0;
    }

    /// Quits and starts again. With a server URL it runs as the small client.
    void StartAgain(const std::string& server = {}) {
        StopServices();
        GlobalConfig::s_IsMiniClient = false;
        StartServices();
        Prepare();
        if (!server.empty()) {
            GlobalConfig::s_IsMiniClient = true;
            Resource::s_FilePath = server;
            Downloads().UnInitSingleton();
            Downloads().InitSingleton();
        }
    }

    static DownLoadHelperManager& Downloads() { return *DownLoadHelperManager::Inst; }
    static PackageManager& Packs() { return *PackageManager::Inst; }
    static std::string Deflated(std::string_view text) { return AsText(Compressed(AsBytes(text))); }

    /// The row of the file "files/ID.Qz".
    static std::shared_ptr<ResInfo> AddRow(int32_t id, FileResource::Form form = FileResource::kPlain,
                                           int32_t version = 1, int32_t size = 0) {
        const auto row = std::make_shared<ResInfo>(std::to_string(id), "files/", version, kType, size, id);
        row->m_ResExr = form;
        return Service().GetResInfoManager()->GetCsv()->m_mapResinfo[id] = row;
    }

    /// Runs frames until the condition holds, and returns whether it did. The game clock barely moves, so that the
    /// number of frames does not matter.
    template <class Condition>
    static bool RunUntil(const Condition& condition) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > limit) {
                return false;
            }
            Frames(1, 0.0001);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        return true;
    }

    /// Loads and releases a resource. None if the load fails.
    static std::optional<std::string> Content(int32_t id) {
        const auto res = std::static_pointer_cast<FileResource>(Load(id));
        const std::optional<std::string> content = res->content;
        Service().UnLoadResource(res);
        ResourceSingleton::UnLoadUnRefResource();
        return content;
    }

private:
    void Prepare() {
        Service().UnRegManager(kType);
        Service().RegManager(kType, std::make_unique<ResourceManagerOf<FileResource>>(
                                        kType, "model", ResourceManager::AutoUnload::Yes, 0));
        runtime::Files::WriteWithoutSync(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
        const auto res = Service().LoadResource(
            std::make_shared<ResInfo>("resinfo", "bytes/", 1, eResType::eResInfo, 0, DataConfig::s_Resinfo), nullptr);
        ASSERT_TRUE(RunUntil([&] { return res->IsLoaded(); }));
    }

    const runtime::ScopedAssign<bool> miniClient_{GlobalConfig::s_IsMiniClient, false};
    const runtime::ScopedAssign<std::string> server_{Resource::s_FilePath, ""};
};

}  // namespace LightQz::download_test
