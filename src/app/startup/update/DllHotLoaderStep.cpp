#include "app/startup/update/DllHotLoaderStep.h"

#include <algorithm>

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/UpdateAlerts.h"
#include "app/startup/update/CodeSignature.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "host/util/StartConfig.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace ZUroz {

using runtime::Log;
using runtime::ToText;

void DllHotLoaderStep::Start() {
    if (!BuildConfig::hotload || BuildConfig::codeVersion() >= StartConfig::codeVersion) {
        Finish();
        return;
    }
    dllUrl = BuildConfig::CdnUrl + "/GameCode_" + ToText(StartConfig::codeVersion) + ".dll";
    ClickStreamMgr::SendClickData(type + kUpdateNeededCode);
    FirstMeet::Instance().ShowLoading("Looking for new game code.", false, 2);
    ReqDllHeadInfo();
}

void DllHotLoaderStep::ReqDllHeadInfo() {
    if (const std::optional<int64_t> downSize = RequestSize()) {
        UpdateAlerts::ConfirmDownload(*downSize, Callback<&DllHotLoaderStep::OnOk>());
    } else {
        sizeMilliseconds = std::min(2 * sizeMilliseconds, kMaxSizeMilliseconds);
        UpdateAlerts::ShowNetworkError(ErrorCodeDllHead, Callback<&DllHotLoaderStep::ReqDllHeadInfo>());
    }
}

std::optional<int64_t> DllHotLoaderStep::RequestSize() {
    for (int32_t attempt = 0; attempt < 3; ++attempt) {
        Log::Information("第" + ToText(attempt) + "次请求DLL头信息");
        if (attempt > 0) {
            dllUrl = BuildConfig::ReplaceNextResUrl(dllUrl);
        }
        runtime::HttpRequest request = HttpUtils::CreateHttp(dllUrl);
        request.method = "HEAD";
        request.keepHttps = true;
        request.totalMilliseconds = sizeMilliseconds;
        const runtime::HttpResponse response = runtime::Fetch(request);
        const std::string failure = "请求DLL文件头信息失败！ url:" + dllUrl;
        if (!response.error.empty()) {
            Log::Error(failure + "  error:" + response.error);
        } else if (response.status != 200) {
            Log::Error(failure + "  StatusCode:" + ToText(response.status));
            break;
        } else {
            return response.contentLength;
        }
    }
    return std::nullopt;
}

void DllHotLoaderStep::OnOk() {
    if (downloadTimes == 0) {
        ClickStreamMgr::SendClickData(type + kFirstDownloadCode);
    }
    FirstMeet::Instance().ShowLoading("Downloading new game code.", false, 4);
    Download();
}

void DllHotLoaderStep::Download() {
    ++downloadTimes;
    FirstMeet::Instance().StartLoader(dllUrl, Callback<&DllHotLoaderStep::LoadDll>(), 0, false);
}

void DllHotLoaderStep::LoadDll(runtime::WebRequest& request) {
    if (request.Failed() || !CodeSignature::Verify(request.Bytes(), BuildConfig::codePublicKey)) {
        Log::Error("下载DLL失败！！" + (request.Failed() ? request.Error() : "The signature is not valid."));
        UpdateAlerts::ShowNetworkError(ErrorCodeDll, Callback<&DllHotLoaderStep::Download>());
        return;
    }
    const std::string path = BuildConfig::GetDllPath();
    const bool saved = FileUtils::CreateFile(path, "", request.Bytes()) &&
                       FileUtils::CreateFile(BuildConfig::GetDllPath2(), "", request.Bytes());
    FirstMeet::Instance().ClearLoader();
    if (!saved) {
        Log::Error("保存DLL失败" + path + "  DllSaveResult:False");
        UpdateAlerts::ShowStorageError(ErrorCodeDllSave);
        return;
    }
    Log::Information("保存DLL成功：" + path);
    BuildConfig::CacheNewCodeViersion(StartConfig::codeVersion);
    ReAcvity();
}

}  // namespace ZUroz
