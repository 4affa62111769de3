#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "resources/update/UpdateCallbacks.h"

namespace LightQz {

class AllResinfo_Csv;
class NewCatalogue;

/// The deep repair. It deletes the stored versions and every cached resource, goes back to the catalogue of the
/// installed package, and then has the version service apply the update and the extra pack again. `VersionManager` owns
/// it and calls `Update` every frame while it runs. Main thread only.
///
/// The versions are deleted first. After a failure or a kill, the next start therefore finds a fresh installation and
/// updates it in the usual way.
class DeepCheckChannel : public LeakTracker {
public:
    /// The progress callback receives the state as its type.
    enum class State : int32_t {
        NONE,
        DELETE_OLD_FILE,
        UPDATE_DIFFA,
        DOWNLOAD_B,
        UPDATE_DIFFB,
        eUpdateResinfo,  // The catalogue of the package is being read.
        eWaitResinfo,    // The resource service was busy, and the next step asks again.
        ERROR,
        DONE,
    };

    explicit DeepCheckChannel(std::string writablePath) : m_writablePath(std::move(writablePath)) {}

    /// The run ends with one call of `onSuccess` or `onError`.
    void StartDeepCheck(const AllResinfo_Csv& resInfo, OnResCheckSuccess onSuccess, OnResCheckProgress onProgress,
                        OnResCheckError onError);
    void Update();
    bool IsRunning() const { return m_state != State::NONE; }

private:
    struct Deletion;

    // The steps, in their order.
    void OnFilesDeleted();
    void FetchPackageCatalogue();
    void OnCatalogueRead(NewCatalogue& packageCatalogue);
    void OnCheckAUpdate(bool needed, int32_t resVersion, int32_t packetSize);
    void OnAProgress(int32_t type, float totalProgress, int32_t totalSize, float speed);
    void OnAInstalled();
    void OnAUpdated();
    void OnCheckBUpdate(bool needed, int32_t resVersion, int32_t packetSize, int32_t downloadedSize);
    void OnBProgress(int32_t type, float totalProgress, int32_t totalSize, float speed);
    void OnBUpdated();

    void OnCheckError(const std::string& error) { Fail("检查资源更新失败， " + error); }
    void OnAError(const std::string& error) { Fail("更新首包失败， " + error); }
    void OnBError(const std::string& error) { Fail("更新扩展包失败， " + error); }
    void Fail(std::string error);
    void Enter(State state);

    const std::string m_writablePath;
    State m_state = State::NONE;
    float m_progress = 0;  // Of the current state.
    int32_t m_newVersion = 0;
    std::string m_errorMsg;
    std::shared_ptr<Deletion> m_deletion;
    std::shared_ptr<NewCatalogue> m_packageCatalogue;

    OnResCheckSuccess m_onSucess;
    OnResCheckProgress m_onProgress;
    OnResCheckError m_onError;
};

}  // namespace LightQz
