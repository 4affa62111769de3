#include "resources/update/repair/BackgroundDownloadHelper.h"

#include <algorithm>
#include <initializer_list>

#include "host/util/CLog.h"
#include "host/util/HttpUtils.h"
#include "resources/download/MD5Checker.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/net/HttpClient.h"
#include "runtime/platform/Files.h"
#include "runtime/plugin/Plugin.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::Log;
using runtime::ToText;
using ZUroz::CLog;

std::unique_ptr<BackgroundDownloadHelper>& BackgroundInstance() {
    static std::unique_ptr<BackgroundDownloadHelper> instance;
    return instance;
}

runtime::Value CallDownloadPlugin(std::string_view method, std::initializer_list<runtime::Value> arguments = {}) {
    return runtime::Plugin::Call(BackgroundDownloadHelper::kPluginClass, method, {arguments.begin(), arguments.size()});
}

bool IsPluginDownloading() {
    return CallDownloadPlugin("NativeBackgroundDownloadGetState").As<bool>();
}

void LogBackground(std::string_view text) {
    CLog::Info("BgDownload, " + std::string(text));
}

/// Takes a copy of the callback, because the call may replace it.
template <class Callback, class... Arguments>
void NotifyIfSet(const Callback callback, const Arguments&... arguments) {
    if (callback) {
        callback(arguments...);
    }
}

}  // namespace

BackgroundDownloadHelper& BackgroundDownloadHelper::GetInstance() {
    std::unique_ptr<BackgroundDownloadHelper>& instance = BackgroundInstance();
    if (instance == nullptr) {
        LogBackground("plugin class : " + std::string(kPluginClass));
        LogBackground("init plugin");
        CallDownloadPlugin("NativeBackgroundDownloadInit", {"downloadDoneTips", "quichHint", true});
        instance.reset(new BackgroundDownloadHelper());
    }
    return *instance;
}

void BackgroundDownloadHelper::Reset() {
    if (const std::unique_ptr<BackgroundDownloadHelper> instance = std::move(BackgroundInstance())) {
        instance->m_CurRoutine.Stop();
    }
}

void BackgroundDownloadHelper::SetCallback(VoidDelegate itemDownLoadComplete, VoidDelegate downLoadComplete,
                                           VoidDelegate completeCallback, ErrorCallback errorCallback,
                                           VoidDelegate noSpaceCallback, BackgroudDownloadProcess processCallback) {
    m_ItemDownLoadComplete = std::move(itemDownLoadComplete);
    m_DownLoadComplete = std::move(downLoadComplete);
    m_CompleteCallback = std::move(completeCallback);
    m_ErrorCallback = std::move(errorCallback);
    m_NoSpaceCallback = std::move(noSpaceCallback);
    m_ProcessCallback = std::move(processCallback);
}

void BackgroundDownloadHelper::SetSpeedLimit(bool needLimitSpeed, int32_t speed) {
    constexpr int32_t kMaxLimit = 1048576;
    LogBackground("SetSpeedLimit : " + ToText(needLimitSpeed) + " , speed : " + ToText(speed));
    m_NeedLimitSpeed = needLimitSpeed;
    const int32_t limit = needLimitSpeed ? std::clamp(speed, 0, kMaxLimit) : 0;
    if (limit != m_SpeedLimit) {
        m_SpeedLimit = limit;
        CallDownloadPlugin("NativeBackgroundDownloadSetSpeedLimit", {limit * 1024});
    }
}

// The list of downloads.

void BackgroundDownloadHelper::AddDownLoad(const std::string& pUrl, const std::string& filePath,
                                           const std::string& unCompressPath, int64_t fileSize,
                                           const std::string& md5) {
    CallDownloadPlugin("NativeBackgroundDownloadSetAllowsCellularAccess", {true});
    const std::string url = runtime::NormalizeUrl(pUrl);
    if (GetCurDownloadData(url) != nullptr) {
        LogBackground("repeat Add download, url : " + url);
        return;
    }
    if (fileSize == 0) {
        fileSize = GetFileContentLength(url);
    }
    const bool done = CheckFileExists(url, filePath, fileSize);
    LogBackground("create download file , url : " + url + " , fileSize : " + ToText(fileSize) +
                  " , path : " + filePath + " , isDownloadFinish : " + ToText(done) + " , isUncompressFinish : False");
    if (!done) {
        if (const std::string folder = Files::Path(filePath).parent_path(); !folder.empty()) {
            Files::MakeFolder(folder);
        }
        Files::Delete(filePath);
    }
    CallDownloadPlugin("NativeBackgroundDownloadAdd", {url, filePath, fileSize, done});

    m_DownloadTotalSize += fileSize;
    m_DownloadDataList.push_back(std::make_shared<DownloadData>(
        DownloadData{url, fileSize, filePath, unCompressPath, md5, done ? DownloadState::Done : DownloadState::Idle}));
}

std::shared_ptr<DownloadData> BackgroundDownloadHelper::GetCurDownloadData(const std::string& url) const {
    const auto found = std::ranges::find(m_DownloadDataList, url, &DownloadData::V_Url);
    return found != m_DownloadDataList.end() ? *found : nullptr;
}

std::string BackgroundDownloadHelper::GetDownloadError(const DownloadData& data) const {
    return CallDownloadPlugin("NativeBackgroundDownloadGetError", {data.V_Url}).ToText();
}

void BackgroundDownloadHelper::Dispose() {
    ++m_disposals;
    m_CurRoutine.Stop();
    CallDownloadPlugin("NativeBackgroundDownloadDestroyAll");
    m_ItemDownLoadComplete = m_DownLoadComplete = m_CompleteCallback = nullptr;
    m_ErrorCallback = nullptr;
    m_DownloadSize = m_DownloadTotalSize = 0;
    m_DownloadSpeed = m_DownloadProgress = 0;
    m_IsDownloadComplete = false;
    m_DownloadDataList.clear();
}

// Starting and stopping.

void BackgroundDownloadHelper::Start() {
    StartPlugin("NativeBackgroundDownloadStart", "no download task can start", "repeat call start, task already start");
}

void BackgroundDownloadHelper::Resume() {
    StartPlugin("NativeBackgroundDownloadResume", "no download task can resume", "task already start");
}

void BackgroundDownloadHelper::StartPlugin(std::string_view method, std::string_view noItemsText,
                                           std::string_view runningText) {
    const bool downloading = IsPluginDownloading();
    if (m_DownloadDataList.empty()) {
        LogBackground(noItemsText);
        return;
    }
    if (downloading) {
        LogBackground(runningText);
    } else {
        CallDownloadPlugin(method);
    }
    StartPolling();
}

void BackgroundDownloadHelper::Pause(bool isNetworkChangePause, bool forcePause) {
    const bool downloading = IsPluginDownloading();
    if (m_DownloadDataList.empty()) {
        LogBackground("no download task can pause");
        return;
    }
    if (downloading) {
        CallDownloadPlugin("NativeBackgroundDownloadPause", {isNetworkChangePause});
    } else {
        LogBackground("repeat call pause, task already pause");
    }
    m_DownloadSpeed = 0;
    if (forcePause || !downloading) {
        m_CurRoutine.Stop();
    }
}

void BackgroundDownloadHelper::Retry(const std::string& url) {
    if (const std::shared_ptr<DownloadData> data = GetCurDownloadData(url)) {
        data->V_RetryCount = DownloadData::kRetries;
        Retry(data);
    }
}

void BackgroundDownloadHelper::Retry(std::shared_ptr<DownloadData> data) {
    if (data == nullptr) {
        return;
    }
    LogBackground("retry download : " + data->V_Url);
    data->V_UncomplessProgress = 0;
    data->V_DownloadState = DownloadState::Idle;
    data->V_DownloadSize = 0;
    data->V_UncomplessState = UncomplessState::Idle;

    const bool mayRetry = data->V_RetryCount > 0;
    if (mayRetry) {
        --data->V_RetryCount;
    } else {
        Log::Error("BgDownload : has not retry count : " + data->V_Url);
        Pause(false, false);
    }
    try {
        Files::Delete(data->V_FilePath);
    } catch (const runtime::IoError& failure) {
        Log::Error("BgDownload : del retry file exception : " + data->V_FilePath + " , " + failure.what());
    }
    CallDownloadPlugin("NativeBackgroundDownloadRetry", {data->V_Url, data->V_FilePath, data->V_FileSize, mayRetry});
    if (mayRetry) {
        StartPolling();
    } else {
        NotifyIfSet(m_ErrorCallback, data->V_Url);
    }
}

// Polling.

void BackgroundDownloadHelper::StartPolling() {
    if (m_CurRoutine.Running()) {
        return;
    }
    // The routine exists before the first poll, so that a retry or a pause inside that poll finds it running.
    constexpr float kInterval = 0.2f;
    m_CurRoutine = runtime::CallLater(&ZUroz::HttpUtils::Inst(), kInterval,
                                      runtime::Bind<&BackgroundDownloadHelper::Poll>(this), kInterval);
    Poll();
}

void BackgroundDownloadHelper::Poll() {
    if (!UpdateState()) {
        return;
    }
    m_CurRoutine.Stop();
    if (m_CompleteCallback) {
        LogBackground("all task Finish callback");
        NotifyIfSet(m_CompleteCallback);
    }
    LogBackground("all task Finish");
}

bool BackgroundDownloadHelper::UpdateState() {
    const uint32_t disposals = m_disposals;
    int64_t downloadSize = 0;
    for (std::size_t i = 0; i < m_DownloadDataList.size(); ++i) {  // A callback may change the list.
        const std::shared_ptr<DownloadData> data = m_DownloadDataList[i];
        downloadSize += data->V_DownloadState == DownloadState::Done ? data->V_FileSize : UpdateItem(data);
        if (m_disposals != disposals) {
            return false;
        }
        if (data->V_DownloadState == DownloadState::Idle) {
            break;
        }
    }
    ReportProgress(downloadSize);
    return m_disposals == disposals && std::ranges::all_of(m_DownloadDataList, [](const auto& data) {
               return data->V_DownloadState == DownloadState::Done;
           });
}

int64_t BackgroundDownloadHelper::UpdateItem(const std::shared_ptr<DownloadData>& data) {
    const std::string& url = data->V_Url;
    data->V_DownloadState = DownloadState{CallDownloadPlugin("NativeBackgroundDownloadGetStatus", {url}).As<int32_t>()};
    switch (data->V_DownloadState) {
        case DownloadState::Downloading:
            data->V_DownloadSize = CallDownloadPlugin("NativeBackgroundDownloadGetDownloadSize", {url}).As<int64_t>();
            return data->V_DownloadSize;
        case DownloadState::Pause: return data->V_DownloadSize;
        case DownloadState::Done:
            if (m_ItemDownLoadComplete) {
                LogBackground("download finish  callback : " + url);
                NotifyIfSet(m_ItemDownLoadComplete);
            }
            LogBackground("download finish : " + url);
            return data->V_FileSize;
        case DownloadState::Failed: OnItemFailed(data); return 0;
        default: return 0;
    }
}

void BackgroundDownloadHelper::OnItemFailed(const std::shared_ptr<DownloadData>& data) {
    const std::string error = GetDownloadError(*data);
    LogBackground("download error : " + data->V_Url + ", error : " + error);
    if (error != "downloadNoSpace") {
        Retry(data);
        return;
    }
    LogBackground("error, noSpace : " + data->V_Url);
    Pause(false, false);
    CallDownloadPlugin("NativeBackgroundDownloadResetState", {data->V_Url, static_cast<int32_t>(DownloadState::Pause)});
    NotifyIfSet(m_NoSpaceCallback);
}

void BackgroundDownloadHelper::ReportProgress(int64_t downloadSize) {
    const int64_t total = m_DownloadTotalSize;
    m_DownloadSize = downloadSize;
    m_DownloadSpeed = downloadSize < total ? CallDownloadPlugin("NativeBackgroundDownloadGetSpeed").As<int32_t>() : 0;
    const float fraction = total != 0 ? static_cast<float>(downloadSize) / static_cast<float>(total) : 0;
    m_DownloadProgress = runtime::ToInt(fraction * 100);
    NotifyIfSet(m_ProcessCallback, fraction);

    if (m_DownloadProgress <= 99 || m_IsDownloadComplete) {
        return;
    }
    m_IsDownloadComplete = true;
    if (m_DownLoadComplete) {
        LogBackground("all download finish callback");
        LogBackground("downloadSize:" + ToText(downloadSize) + "  m_DownloadTotalSize:" + ToText(total));
        NotifyIfSet(m_DownLoadComplete);
    }
    LogBackground("all download finish");
}

// Files and sizes.

bool BackgroundDownloadHelper::CheckFileExists(const std::string& url, const std::string& filePath, int64_t fileSize) {
    try {
        if (Files::Exists(filePath) && Files::Size(filePath) == fileSize) {
            CLog::Info(url + " BgDownload : before download, download complete");
            return true;
        }
    } catch (const runtime::IoError& failure) {
        Log::Error(failure.what());
    }
    return false;
}

bool BackgroundDownloadHelper::CheckZip(DownloadData* data) {
    if (data == nullptr) {
        return false;
    }
    const bool exists = Files::Exists(data->V_FilePath);
    if (const int64_t size = exists ? Files::Size(data->V_FilePath) : 0; !exists || size != data->V_FileSize) {
        data->V_UncomplessProgress = -1;
        Log::Error("BgDownload : verify failed, file size not match " + data->V_Url +
                   " , ori size : " + ToText(data->V_FileSize) + " , curr size : " + ToText(size));
        return false;
    }
    if (data->V_Md5.empty()) {
        return true;
    }
    const std::string md5 = MD5Checker::CountMD5ByFile(data->V_FilePath);
    if (md5 != data->V_Md5) {
        data->V_UncomplessProgress = -1;
        Log::Error("BgDownload : md5 verify failed : " + data->V_Url + " , ori md5 : " + data->V_Md5 +
                   " , curr md5 : " + md5);
    }
    return md5 == data->V_Md5;
}

int64_t BackgroundDownloadHelper::GetFileContentLength(const std::string& url) {
    return ZUroz::HttpUtils::GetFileContentLength(url);
}

runtime::HttpRequest BackgroundDownloadHelper::CreateHttp(const std::string& resurl) {
    runtime::HttpRequest request = ZUroz::HttpUtils::CreateHttp(resurl);
    request.keepHttps = true;
    return request;
}

}  // namespace LightQz
