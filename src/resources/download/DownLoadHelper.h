#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "resources/download/StreamProcessor.h"
#include "resources/download/URLLoaderBase.h"
#include "resources/download/UriProcessor.h"

namespace runtime {
class Steps;
}

namespace LightQz {

class Resource;
class SaveFileTaskManager;

/// Fetches one resource at a time: chooses URL and transport, hands the bytes or the asset bundle to the resource, and
/// tries the backup servers after a failure. `DownLoadHelperManager` owns the helpers and steps them once a frame.
class DownLoadHelper {
public:
    enum LoaderType : int32_t { LOADER_TYPE_3W, LOADER_TYPE_EX, LOADER_TYPE_REQ, LOADER_TYPE_FS, LOADER_TYPE_WEB };

    /// Compressed payloads of at least this many bytes are inflated on a worker.
    static constexpr int32_t COMPRESS_SIZE = 1024;
    /// URL prefixes that are tried in turn when the resource's own URL fails.
    static inline std::vector<std::string> s_arrBackupPrefixUrl;

    DownLoadHelper() = default;
    virtual ~DownLoadHelper() = default;
    DownLoadHelper(const DownLoadHelper&) = delete;
    DownLoadHelper& operator=(const DownLoadHelper&) = delete;

    void InitNewDownLoad(std::shared_ptr<Resource> res);
    void UpdateDownLoad();
    /// True until the download has ended. A failed one leaves the resource in the state `eNoFile`.
    bool IsStart() const { return m_bStart; }
    /// Stops the download and forgets the resource.
    void Clear();

    /// The whole download as a routine, for a helper that nothing else steps.
    runtime::Steps DownLoadWeb(std::shared_ptr<Resource> res);

    static LoaderType GetLoaderType(std::string_view url, bool isUseAB);

protected:
    /// Called after a successful download, while the transport still holds the payload.
    virtual void OnDownLoaded(Resource& /*res*/, const URLLoaderBase& /*loader*/) {}

private:
    enum State {
        STATE_IDLE,
        STATE_PARSING_URI,
        STATE_LOADING,
        STATE_UNCOMPRESSING_Qz,
        STATE_FAIL,
        STATE_OK,
        STATE_ERROR
    };

    void TryAsyncLoad();
    std::string GetFinalResUrl() const;
    URLLoaderBase& CreateLoader(LoaderType type);
    void StartTransport(const std::string& uri);
    // These three return the next state.
    State OnAsyncLoadDone();
    State DeliverBundle();
    State DeliverBytes();
    void DeleteDamagedBundle() const;
    void OnAttemptFailed();
    void OnLoadFailed();
    void ClearRubbish();

    std::shared_ptr<Resource> m_res;
    bool m_bStart = false;
    State m_state = STATE_IDLE;
    std::size_t m_iPrefixUrlIndex = 0;  // 0 for the resource's own URL, n for the n-th backup prefix
    std::string m_res_url;
    bool m_isLoadAB = false;
    UriProcessor m_uriProcessor;
    StreamProcessor m_streamProcessor;
    std::array<std::unique_ptr<URLLoaderBase>, 5> m_loaders;  // by type, created on first use
    URLLoaderBase* m_loader = nullptr;                        // of the current attempt
};

/// The helper of the small client, which keeps what it downloads in the disk cache.
class MiniClientDownLoadHelper final : public DownLoadHelper {
public:
    explicit MiniClientDownLoadHelper(SaveFileTaskManager& saveMgr) : m_saveMgr(saveMgr) {}

private:
    void OnDownLoaded(Resource& res, const URLLoaderBase& loader) override;

    SaveFileTaskManager& m_saveMgr;
};

}  // namespace LightQz
