#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"
#include "resources/update/UpdateCallbacks.h"

namespace LightQz {

class LoadProcessSub;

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

/// The version service. `LoadProcess` asks it which version of the resources is installed, and the engine facade tells
/// it what was preloaded at engine start.
class VersionManager : public Singleton {
public:
    static inline VersionManager* Inst = nullptr;

    /// The tag at the head of diff packets and of the parts of the extra pack.
    static constexpr std::string_view VERSION_DIFF_TAG = "lqz";
    /// The types of progress: downloading, unpacking, and reloading the catalogue and the preloaded data.
    static constexpr int32_t TYPE_DOWN = 0, TYPE_UNZIP = 1, TYPE_RELOAD = 2;

    VersionManager();

    void InitSingleton() override { m_state = eUpdateState::eNone; }
    void UnInitSingleton() override;
    bool IsAutoUpdate(bool /*bLogic*/) const override { return m_state != eUpdateState::eDone; }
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

    // Repairs. They are admitted only in `eDone`; otherwise `onError` is called inside the call.
    void LiteCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError);
    void DeepCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError);
    /// Makes the channels A and B and the extra pack's channel forget their checks and runs.
    void ResetDiffABChannel();

    /// Reads the installed versions from the writable folder into `GlobalConfig`. Returns the version of the base
    /// resources, which is 1 before the first update.
    int32_t LoadVersion();

    // What has to be loaded again after the catalogue was updated.
    void AddPreLoadResId(int32_t resId);
    void AddPreLoadProcess(std::shared_ptr<LoadProcessSub> proc) { m_lstPreLoadPro.push_back(std::move(proc)); }
    const std::vector<int32_t>& PreLoadResIds() const { return m_preLoadResIds; }
    const std::vector<std::shared_ptr<LoadProcessSub>>& PreLoadProcesses() const { return m_lstPreLoadPro; }

private:
    eUpdateState m_state = eUpdateState::eNone;
    std::vector<int32_t> m_preLoadResIds;
    std::vector<std::shared_ptr<LoadProcessSub>> m_lstPreLoadPro;
};

}  // namespace LightQz
