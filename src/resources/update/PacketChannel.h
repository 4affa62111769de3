#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "resources/update/DownloadChannel.h"

namespace LightQz {

/// Installs the extra pack for `VersionManager`: the resources that a split build does not ship. It downloads the parts
/// that the pack description in `GlobalConfig` lists, and then checks and unpacks all of them on an IO worker.
class PacketChannel final : public DownloadChannel {
public:
    explicit PacketChannel(std::string writablePath) : m_writablePath(std::move(writablePath)) {}

    void SetPacketInfo(int32_t nOriVersion, int32_t nPacketSize);
    bool NeedUpdate() const { return true; }
    /// The share of the pack that is on disk already. The progress of the next run starts there.
    int64_t GetCacheFileSizeKb();

    void StartUpdate(bool bRestart) override;
    /// Returns false once all parts are on disk.
    bool PauseUpdate() override;
    /// Never decreases within a run.
    float GetDownloaded() override;
    /// After a finished run, appends the parts of this and all other versions of the pack.
    void CollectObsoleteFiles(std::vector<std::string>& paths) const;
    /// Forgets the pack as well as the run.
    void Reset();

private:
    struct UnpackJob;

    std::string PartName(int32_t index) const;
    std::string PartPath(int32_t index) const { return m_writablePath + "/" + PartName(index); }

    int32_t PartCount() const override;
    bool MayFetch() const override;
    void FetchPart() override;
    void OnPartFetched(const std::string& digest) override;
    void OnAllDownloaded() override;
    void OnJobDone(Job& job) override;

    const std::string m_writablePath;
    int32_t m_nOriVersion = 0;
    int32_t m_nPacketSize = 1;
    int64_t m_cacheFileSize = 0;
    float m_lastDownloadedSize = 0;
    bool m_bStoppedFromOutside = false;  // The part is fetched again when the transport's stop switch is off.
};

}  // namespace LightQz
