#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "resources/update/ChannelHelper.h"
#include "resources/update/DownloadChannel.h"
#include "resources/update/VersionList.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

class AllResinfo_Csv;

/// The family of resources that an `UpdateChannel` updates.
enum class eUpdateType : int32_t {
    eAll,      // All resources of a build without an extra pack.
    eUpdateA,  // The resources of the installed package.
    eUpdateB,  // The resources of the extra pack.
    eBranch,
    eMultiLanguage,
};

/// Receives 0 when the version list has been read, and 1 when its download has failed.
using OnVersionLoaded = runtime::Delegate<void(int32_t state)>;

/// Updates one family of cached resources for `VersionManager`. A check downloads the family's version list and chooses
/// a diff; a run downloads, checks and unpacks the parts of that diff. The parts and the replaced files stay on disk
/// until the new version is stored, so an interrupted update neither loses the old version nor downloads a part again.
class UpdateChannel final : public DownloadChannel {
public:
    UpdateChannel(std::string writablePath, eUpdateType updateType, const std::string& branchTag = {});
    /// Puts the language into the file names, unless it is empty.
    void SetMultiLanguageConfig(const std::string& multiLanguage);

    /// Starts a check. The answer comes from a later `CheckDownloadVersionList`.
    void DownloadVersionList(int32_t curResVersion, OnVersionLoaded onVersionLoaded, int32_t cdnTopVersion,
                             std::shared_ptr<AllResinfo_Csv> resCsv);
    /// Advances the check. Called once a frame.
    void CheckDownloadVersionList();
    bool IsWaitingForVersionList() const { return m_listFetch.IsActive(); }
    bool HasVersionListFailed() const { return m_bListFailed; }
    /// Why the list could not be stored. Empty if the download has failed for another reason.
    const std::string& ListStorageError() const { return m_listStorageError; }

    // The result of the check.
    bool NeedUpdate() const { return m_bNeedUpdate; }
    int32_t GetSrcVersion() const { return m_destVersionItem ? m_destVersionItem->src_v : -1; }
    /// The current version if no update is needed.
    int32_t GetDestVersion() const { return m_nDestVersion; }
    int32_t GetUpdateKb() const { return m_destVersionItem ? m_destVersionItem->size_kb : 0; }
    int32_t GetPacketN() const { return PartCount(); }
    /// The share of the diff that is on disk already.
    int64_t GetCacheFileSizeKb() const;

    /// After a failed list download, the run fails at once.
    void StartUpdate(bool bRestart) override;
    /// After a finished run, appends the files that are useless once the new version is stored: the replaced resources
    /// and the parts of this and all earlier diffs of the family.
    void CollectObsoleteFiles(std::vector<std::string>& paths) const;
    void Clear() override;
    /// Forgets the check as well as the run.
    void Reset();

private:
    struct UnpackJob;

    void OnVersionListDownLoaded(bool complete);
    std::string PartName(int32_t index) const;
    std::string PartPath(int32_t index) const { return m_writablePath + "/" + PartName(index); }

    int32_t PartCount() const override;
    void FetchPart() override;
    void OnPartFetched(const std::string& digest) override;
    void OnJobDone(Job& job) override;

    const std::string m_writablePath;
    std::string m_family;  // What the file names have after "version_list" and "diff", such as "_a".
    int32_t m_curResVersion = 0;
    std::string m_versionListCachePath;
    OriginFetch m_listFetch;
    OnVersionLoaded m_onVersionLoaded;
    bool m_bListFailed = false;
    std::string m_listStorageError;
    std::optional<VersionItem> m_destVersionItem;
    bool m_bNeedUpdate = false;
    int32_t m_nDestVersion = 0;
    std::shared_ptr<AllResinfo_Csv> m_resCsv;
    std::vector<PacketEntry> m_installed;  // By the parts that this run has unpacked.
    std::vector<std::string> m_vUnusedResPath;
};

}  // namespace LightQz
