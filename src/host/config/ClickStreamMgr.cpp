#include "host/config/ClickStreamMgr.h"

#include "host/config/BuildConfig.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/CommonUtil.h"
#include "host/util/HttpUtils.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"

namespace ZUroz {
namespace {

using runtime::ToText;

/// Nothing empties the batch, so without a limit an error in every frame would fill the memory.
constexpr std::size_t kMaxBatchSize = 1 << 20;

std::string AreaPlatformName() {
    return BuildConfig::ByArea("usa", "europe");
}

std::string BatchTime() {
    return runtime::FormatLocalTime("MM-dd HH:mm:ss:ffff");
}

/// The fields that the batch header and the error report share.
std::string DeviceFields() {
    const auto [account, serverId, pid, gid, deviceId, unused] = ClickStreamMgr::SendData_Get();
    const runtime::Device& device = runtime::Device::Current();
    return ",gid:" + gid + ",imei:" + deviceId + ",device:" + runtime::text::ToLower(device.model) +
           ",,net:" + NetTypeName(PhoneInterface::GetCurNetType()) + ",serverId:" + serverId +
           ",appVersionStr:" + BuildConfig::appVersionStr + ",codeVersion:" + ToText(BuildConfig::codeVersion()) +
           ",resVersion:" + ToText(BuildConfig::resVersion()) + ", systemVersion:" + device.operatingSystem;
}

}  // namespace

void ClickStreamMgr::SendClickData(int32_t code) {
    if (BuildConfig::IsEditor() || BuildConfig::isInnerNet) {
        return;
    }
    try {
        const auto [account, serverId, pid, gameId, deviceId, unused] = SendData_Get();
        AppedClickStream(code);
        const std::string endpoint = BuildConfig::ServiceUrl(
            BuildConfig::ByArea(BuildConfig::NAclickStreamHost, BuildConfig::WEclickStreamHost), "/click");
        if (endpoint.empty()) {
            return;
        }
        const std::string url = endpoint + "?type=" + (code != 0 ? ToText(code) : "") + "&account=" + account +
                                "&time=" + CommonUtil::GetTimeStamp() + "&plat=" + AreaPlatformName() +
                                "&sid=" + serverId + "&pid=" + pid + "&gid=" + gameId + "&traceId=" + deviceId;
        CLog::Info("CommonBridge.SendHttpRequest");
        CLog::Info("点击流发送2：" + url);
        HttpUtils::Inst().Get(url, &OnResponse);
    } catch (const std::exception& error) {
        runtime::Log::Error(std::string("The client-side click stream failed: ") + error.what());
    }
}

void ClickStreamMgr::OnResponse(runtime::WebRequest& request, const runtime::Value&) {
    if (request.Failed()) {
        CLog::Error("http请求错误 url：" + request.Url() + "\n  error：" + request.Error());
    }
}

void ClickStreamMgr::AppedClickStream(int32_t code) {
    if (code != 0) {
        AppendItem("{id:" + ToText(code) + ", time:" + BatchTime() + "},");
    }
}

void ClickStreamMgr::AppedClickStream(std::string_view text) {
    if (!text.empty()) {
        AppendItem("\r\n{id:" + std::string(text) + ",time:" + BatchTime() + "},");
    }
}

void ClickStreamMgr::AppendItem(std::string_view item) {
    if (s_bSend2BSD && s_sbBSD.size() < kMaxBatchSize) {
        CreateBSDHead();
        s_sbBSD += item;
    }
}

void ClickStreamMgr::CreateBSDHead() {
    if (s_sbBSD.empty()) {
        const auto [account, serverId, pid, gameId, deviceId, unused] = SendData_Get();
        s_sbBSD = "{\r\nid:tav,account=" + account + ",pid:" + pid + DeviceFields() + "ids:[";
    }
}

void ClickStreamMgr::SendClickStream2BSD(std::string_view url) {
    if (!s_bSend2BSD) {
        runtime::Log::Information("BSD标志位为false，不需要上传到BSD");
        return;
    }
    CreateBSDHead();
    s_sbBSD += "{id:游戏退出, time:" + BatchTime() + "}]\r\n}";
    runtime::Log::Information("提交到BSD：" + s_sbBSD);
    HttpUtils::PostWebRequest(url, s_sbBSD);
}

std::string ClickStreamMgr::ErrorReportUrl() {
    return BuildConfig::ServiceUrl(BuildConfig::ByArea(BuildConfig::NAerrorReportHost, BuildConfig::WEerrorReportHost),
                                   BuildConfig::ByArea("/tav_usa_client", "/tav_europe_client"));
}

void ClickStreamMgr::SendErrorDataToBSD(std::string_view content) {
    const std::string url = ErrorReportUrl();
    if (!url.empty()) {
        HttpUtils::Inst().PostWebRequestAsync(url, DeviceFields() + ",content:" + std::string(content));
    }
}

std::array<std::string, 6> ClickStreamMgr::SendData_Get() {
    if (BuildConfig::Pid.empty()) {
        BuildConfig::Pid = PhoneInterface::GetPid();
    }
    if (BuildConfig::Gid.empty()) {
        BuildConfig::Gid = PhoneInterface::GetGid();
    }
    return {"", "", BuildConfig::Pid, BuildConfig::Gid, PhoneInterface::GetIMEI(), ""};
}

void ClickStreamMgr::Reset() {
    s_bSend2BSD = true;
    gid.clear();
    s_sbBSD.clear();
}

}  // namespace ZUroz
