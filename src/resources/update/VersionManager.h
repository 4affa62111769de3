#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/files/FileHelper.h"
#include "kernel/core/Singleton.h"
#include "resources/update/UpdateCallbacks.h"

namespace LightQz {

class AllResinfo_Csv;
class DeepCheckChannel;
class DownloadChannel;
class HotfixChannel;
class LiteCheckChannel;
class LoadProcessSub;
class NewCatalogue;
class PacketChannel;
class ResInfo;
class RuvoStream;
class UpdateChannel;
struct DamagedFile;
struct WorkerJob;

/// The state of a resource update.
enum class eUpdateState : int32_t {
    eNone,
    eReadyUpdate,
    eReadyExtra,
    eDownloadHotfix,
    eDownloadDiffA,
    eDownloadDiffB,
    eDownloadDiffBranch,
    eDownloadDiffMultiLanguage,
    eDownloadExtra,
    ePauseExtra,
    ePauseloadDiffB,
    eParsing,
    eWaitResinfo,
    eUpdateResinfo,
    eUpdatePreloadProcess,
    eUpdated,
    eError,
    eDone,
};

/// The version service, which keeps the cached resources in step with the resource origin. The start-up steps reach it
/// through the engine facade. A check finds out what there is to download, and a run applies it in this order, skipping
/// what is not needed:
///
///     resources:   hotfixes, diff B, diff A, branch diff, reload of the catalogue and the preloaded data
///     language:    its diff, the same reload
///     extra pack:  its parts, diff B
///
/// New files have new names, and the versions are stored as the last step. So until a run has succeeded, a failure or
/// a kill leaves the old version usable. Main thread only. VersionManagerRun.cpp has the steps of a run.
class VersionManager : public Singleton {
public:
    static inline VersionManager* Inst = nullptr;

    /// The tag at the head of diff packets and of the parts of the extra pack.
    static constexpr std::string_view VERSION_DIFF_TAG = "lqz";
    /// The file of the installed versions, to be appended to the writable folder.
    static constexpr char kVersionFile[] = "/res_version.Qz";
    /// The types of progress: downloading, unpacking, and reloading the catalogue and the preloaded data.
    static constexpr int32_t TYPE_DOWN = 0, TYPE_UNZIP = 1, TYPE_RELOAD = 2;

    VersionManager();
    ~VersionManager() override;

    void InitSingleton() override;
    void UnInitSingleton() override;
    /// Advances the check, the run or the repair in progress.
    void UpdateForCreate(double fTime, float fDTime) override;
    bool IsAutoUpdate(bool /*bLogic*/) const override { return m_state != eUpdateState::eDone || IsRepairing(); }
    eUpdateState State() const { return m_state; }

    // Checks. Each answers once, through `callback` or `onCheckError`. `cdnTopVersion` selects the version lists on the
    // origin; 0 means the ones without a version in their name.
    /// Not supported: always answers that no update is needed.
    void CheckAppUpdate(const OnCheckAppUpdate& callback);
    /// `vResIDAndVersion` lists hotfixes as "ID" or "ID_VERSION". `forceDownLoadResA` asks for the diff from version 0.
    void CheckResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                        int32_t cdnTopVersion, bool forceDownLoadResA, OnResUpdateError onCheckError);
    void CheckMultiLanguageResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                                     int32_t cdnTopVersion, OnResUpdateError onCheckError,
                                     const std::string& multiLanguage, int32_t curMultiLanguageVersion);
    /// `v` is the version of the extra pack. If the pack is installed, the answer comes inside the call.
    void CheckExtraUpdate(int32_t v, OnCheckExtraResUpdate callback, int32_t cdnTopVersion);

    // Runs, which apply what the last check has found. Each ends with one call of `onSuccess` or `onError`. If there is
    // nothing to apply, `onError` is called inside the call.
    void StartResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError);
    void StartMultiLanguageResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                     OnResUpdateError onError);
    void StartExtraUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError);
    // Both apply to the download of the extra pack and of its diff. `errorStr` is empty if they return true.
    bool PauseExtraUpdate(std::string& errorStr);
    bool RestartExtraUpdate(std::string& errorStr);

    // Repairs. They are admitted only in `eDone` and one at a time; otherwise `onError` is called inside the call.
    void LiteCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError);
    void DeepCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError);
    /// Makes the channels A and B and the extra pack's channel forget their checks and runs.
    void ResetDiffABChannel();
    /// Ends a check whose update nobody will start, so that repairs are admitted again.
    void AbandonCheck();

    /// Reads the installed versions from the writable folder into `GlobalConfig`. Returns the version of the base
    /// resources, which is 1 before the first update. If the last update was killed while it deleted its obsolete
    /// files, they are deleted now.
    int32_t LoadVersion();
    /// Stores the versions in `GlobalConfig` and those of the downloaded hotfixes. Returns false if that fails.
    bool SaveVersion();
    /// Called for a resource that is not in the cache, that could not be loaded, or whose compressed file has lost its
    /// end. If its cache file is damaged or missing, the next start installs the update or the extra pack again that
    /// brought it. A damaged copy of a file that the package has is deleted. Returns whether there is a damaged file of
    /// an update, which may then be deleted too. An intact file may fail to load too, for lack of memory.
    bool ReinstallIfDamaged(ResInfo& row, bool isTruncated = false);
    /// Deletes the stored versions and forgets those of the hotfixes. Returns false if none were stored.
    bool DeleteVersion();
    /// Adds the downloaded hotfixes to `GlobalConfig::s_mapResID2Version` and returns that map.
    const std::optional<runtime::OrderedMap<int32_t, int32_t>>& CollectMappingResID2VersionMap();
    /// The whole file as a read stream. A missing file logs an error and gives null.
    static std::shared_ptr<RuvoStream> LoadStreamSync(const std::string& filePath);

    // What has to be loaded again after the catalogue was updated.
    void AddPreLoadResId(int32_t resId);
    void AddPreLoadProcess(std::shared_ptr<LoadProcessSub> proc) { m_lstPreLoadPro.push_back(std::move(proc)); }
    const std::vector<int32_t>& PreLoadResIds() const { return m_preLoadResIds; }
    const std::vector<std::shared_ptr<LoadProcessSub>>& PreLoadProcesses() const { return m_lstPreLoadPro; }
    /// The first of those steps that is a `LanguageStep`, or null. The caller names the class, which belongs to the UI.
    template <class LanguageStep>
    std::shared_ptr<LanguageStep> GetLanaguageLoadProcess() const {
        for (const std::shared_ptr<LoadProcessSub>& step : m_lstPreLoadPro) {
            if (auto found = std::dynamic_pointer_cast<LanguageStep>(step)) {
                return found;
            }
        }
        return nullptr;
    }

private:
    enum class Pack { Base, Extra };
    struct Run {
        OnResUpdateSuccess onSuccess;
        OnResUpdateProgress onProgress;
        OnResUpdateError onError;
        std::shared_ptr<WorkerJob> cleanup{};  // The success callback waits for it.
        InstalledVersions before{};            // A failed run restores them.
    };

    // Versions, checks and repairs: VersionManager.cpp.
    /// The versions in use, except that a damaged update or extra pack counts as not installed.
    InstalledVersions VersionsToStore();
    /// Whether a file has been found for which the next start installs the pack again.
    bool IsDamaged(Pack pack) const;
    /// Makes the next start install the file's update or the extra pack again. Returns false if that would not help, or
    /// if it cannot be stored.
    bool Reinstall(const DamagedFile& file);
    /// Called after a light repair, which may have restored the files for which an update was to be installed again.
    void KeepRepairedUpdate();
    bool StoreVersions(const InstalledVersions& versions) const;
    /// Throws NullReferenceError before the catalogue is loaded.
    static std::shared_ptr<AllResinfo_Csv> Catalogue();
    static int32_t CatalogueVersion();
    /// Whether a check asks for the list of the extra pack. A build that no longer has the pack has no such list.
    static bool UpdatesExtraPack();
    void BeginCheck(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                    OnResUpdateError onCheckError);
    void NoteVersionList(std::string_view name, const UpdateChannel& channel, int32_t state, std::string_view failure);
    void OnVersionALoaded(int32_t state);
    void OnVersionBLoaded(int32_t state);
    void OnVersionBranchLoaded(int32_t state);
    void OnVersionMultiLanguageLoaded(int32_t state);
    void OnExtraVersionLoaded(int32_t state);
    void OnResVersionLoaded();
    void AnswerCheck(bool needed, int64_t size, std::string_view logText, std::string_view noCallbackText);

    bool IsRepairing() const;
    bool AdmitRepair(const OnResCheckError& onError) const;

    // Runs: VersionManagerRun.cpp.
    /// Channels that do not exist are null.
    std::array<UpdateChannel*, 4> DiffChannels() const;
    void BeginRun(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError);
    void Download(DownloadChannel& channel, eUpdateState state);
    /// Starts the first of the diffs A and branch that is needed. Returns false if neither is.
    bool DownloadCatalogueDiff();
    void StepChannel(DownloadChannel& channel, void (VersionManager::*onDone)());
    void ReportDownload(DownloadChannel& channel);
    void Report(int32_t type, float progress, int32_t size = 0, float speed = 0) const;
    void OnHotfixDone();
    void OnBDiffDone();
    void OnADiffDone();
    void OnPacketDone();
    void UpdateResinfo();
    void StepResinfo();
    void ReloadResinfo(NewCatalogue& catalogue);
    void StepPreLoadProcesses();
    /// Stores the versions and starts to delete the files that the run has made obsolete. If storing fails, so does the
    /// run.
    bool Commit();
    void Fail(std::string error);
    void EndRun();

    eUpdateState m_state = eUpdateState::eNone;
    std::string m_writablePath;
    std::string m_strError;

    std::unique_ptr<HotfixChannel> m_hotfixChannel;
    std::unique_ptr<UpdateChannel> m_adiffChannel, m_bdiffChannel;
    std::unique_ptr<UpdateChannel> m_branchChannel;  // Null unless this is a branch build.
    std::unique_ptr<UpdateChannel> m_multiLanguageChannel;
    std::unique_ptr<PacketChannel> m_packetChannel;
    std::unique_ptr<LiteCheckChannel> m_liteCheckChannel;
    std::unique_ptr<DeepCheckChannel> m_deepCheckChannel;

    OnCheckResUpdate m_onCheckResUpdate;
    OnCheckExtraResUpdate m_onCheckExtraUpdate;
    OnResUpdateError m_onCheckError;
    bool m_bCheckError = false;
    int32_t m_nDestVersion = 0, m_nDestVersionB = 0;
    std::vector<DamagedFile> m_damagedFiles;  // Found in this session, whose update or extra pack is needed again.

    Run m_run;
    int32_t m_totalSize = 0;     // In kilobytes.
    float m_downloadedSize = 0;  // Of the channels that have finished.
    float m_parseProgress = 0;
    std::shared_ptr<NewCatalogue> m_newCatalogue;
    std::vector<int32_t> m_preLoadResIds;
    std::vector<std::shared_ptr<LoadProcessSub>> m_lstPreLoadPro;
};

}  // namespace LightQz
