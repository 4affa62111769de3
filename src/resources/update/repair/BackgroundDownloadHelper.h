#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Routine.h"

namespace runtime {
struct HttpRequest;
}

namespace LightQz {

/// The state of a background download, with the numbers that the plugin reports.
enum class DownloadState : int32_t { Idle, Downloading, Pause, Done, Failed, TryAgain };
/// The state of unpacking a finished download, which is up to the caller.
enum class UncomplessState : int32_t { Idle, Uncomplessing, Done, Failed };

/// One background download. Sizes are in bytes.
struct DownloadData {
    static constexpr int32_t kRetries = 3;

    std::string V_Url;  // In its normal form. It identifies the download.
    int64_t V_FileSize = 0;
    std::string V_FilePath, V_UncomplessPath;
    std::string V_Md5;  // In upper case. Empty if it is not checked.
    DownloadState V_DownloadState = DownloadState::Idle;
    int64_t V_DownloadSize = 0;
    UncomplessState V_UncomplessState = UncomplessState::Idle;
    int32_t V_UncomplessProgress = 0;  // -1 after a failed verification.
    int32_t V_RetryCount = kRetries;   // The retries that are left.
};

/// The bridge to the Android plugin that keeps downloading while the game is in the background. It registers downloads
/// with the plugin, polls their states every 0.2 seconds, retries failures and reports through callbacks, which may
/// call it again. `PhoneMsgReceiver` makes it poll when the plugin asks for that. Main thread only.
class BackgroundDownloadHelper {
public:
    using VoidDelegate = runtime::Delegate<void()>;
    using ErrorCallback = runtime::Delegate<void(const std::string& url)>;
    using BackgroudDownloadProcess = runtime::Delegate<void(float fraction)>;

    static constexpr std::string_view kPluginClass = "com.corvel.tav.backgrounddownload.BackgroundDownloadMgr";

    /// The first call initialises the plugin.
    static BackgroundDownloadHelper& GetInstance();
    /// Destroys the instance. For tests.
    static void Reset();

    /// In this order, they report: one download is done; the progress has reached 100 percent; all downloads are done;
    /// a download has used up its retries; the disk is full; the progress, at every poll. Any of them may be null.
    void SetCallback(VoidDelegate itemDownLoadComplete, VoidDelegate downLoadComplete, VoidDelegate completeCallback,
                     ErrorCallback errorCallback, VoidDelegate noSpaceCallback,
                     BackgroudDownloadProcess processCallback);
    /// If `fileSize` is 0, the server is asked for the size, which blocks. A file that has the size already counts as
    /// done, and any other file at `filePath` is deleted. Throws ParseError if the URL is malformed.
    void AddDownLoad(const std::string& pUrl, const std::string& filePath, const std::string& unCompressPath,
                     int64_t fileSize, const std::string& md5);

    void Start();
    /// Without `forcePause`, polling goes on until the plugin has stopped and `Pause` is called again.
    void Pause(bool isNetworkChangePause, bool forcePause);
    void Resume();
    /// Starts a download again, with all of its retries.
    void Retry(const std::string& url);
    /// Uses up one retry. If none is left, it pauses the downloads and calls the error callback.
    void Retry(std::shared_ptr<DownloadData> data);
    /// Cancels and forgets all downloads. Only the callbacks for a full disk and for the progress stay.
    void Dispose();
    /// Polls the plugin once.
    void ResumeDownload() { UpdateState(); }

    /// Null if no download has exactly this URL.
    std::shared_ptr<DownloadData> GetCurDownloadData(const std::string& url) const;
    /// The plugin's name for the error.
    std::string GetDownloadError(const DownloadData& data) const;
    /// `speed` is in kilobytes per second.
    void SetSpeedLimit(bool needLimitSpeed, int32_t speed);
    bool GetSpeedLimit() const { return m_NeedLimitSpeed; }
    void SetShowNoNetworkTips(bool show) { m_NoNetworkTips = show; }

    int64_t GetDownloadSize() const { return m_DownloadSize; }
    int64_t GetDownloadTotalSize() const { return m_DownloadTotalSize; }
    int32_t GetDownloadSpeed() const { return m_DownloadSpeed; }
    /// In percent.
    int32_t GetDownloadProgress() const { return m_DownloadProgress; }

    /// Whether the file exists and has this size.
    static bool CheckFileExists(const std::string& url, const std::string& filePath, int64_t fileSize);
    /// Verifies the size and the digest of a finished download. Use its file only if this returns true.
    static bool CheckZip(DownloadData* data);
    /// The size that the server announces, or 0 if the request fails. It blocks for up to a second.
    static int64_t GetFileContentLength(const std::string& url);
    /// Throws NotSupportedError unless the URL is HTTP or HTTPS.
    static runtime::HttpRequest CreateHttp(const std::string& resurl);

private:
    BackgroundDownloadHelper() = default;

    void StartPlugin(std::string_view method, std::string_view noItemsText, std::string_view runningText);
    /// Unless polling is under way, polls at once and then every 0.2 seconds until all downloads are done.
    void StartPolling();
    void Poll();
    /// Returns whether all downloads are done.
    bool UpdateState();
    /// Asks the plugin for the state of an unfinished download, acts on it and returns the bytes that count as done.
    int64_t UpdateItem(const std::shared_ptr<DownloadData>& data);
    void OnItemFailed(const std::shared_ptr<DownloadData>& data);
    void ReportProgress(int64_t downloadSize);

    std::vector<std::shared_ptr<DownloadData>> m_DownloadDataList;
    runtime::Routine m_CurRoutine;

    VoidDelegate m_ItemDownLoadComplete, m_DownLoadComplete, m_CompleteCallback, m_NoSpaceCallback;
    ErrorCallback m_ErrorCallback;
    BackgroudDownloadProcess m_ProcessCallback;

    int64_t m_DownloadSize = 0, m_DownloadTotalSize = 0;
    int32_t m_DownloadSpeed = 0, m_DownloadProgress = 0;
    int32_t m_SpeedLimit = 0;  // In kilobytes per second; 0 means no limit.
    bool m_NeedLimitSpeed = false;
    bool m_IsDownloadComplete = false;  // 100 percent has been reported.
    uint32_t m_disposals = 0;  // A poll ends when a callback disposes of its downloads, even if new ones were started.
    bool m_NoNetworkTips = false;
};

}  // namespace LightQz
