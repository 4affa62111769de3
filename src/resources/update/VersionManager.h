#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/core/Singleton.h"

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

    VersionManager();

    void InitSingleton() override { m_state = eUpdateState::eNone; }
    void UnInitSingleton() override;
    bool IsAutoUpdate(bool /*bLogic*/) const override { return m_state != eUpdateState::eDone; }
    eUpdateState State() const { return m_state; }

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
