#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/HttpUtils.h"
#include "host/util/Secrets.h"
#include "lua_api/app/CommonBridge.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Encoding.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Files.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"

namespace luaBridge {

using runtime::Log;
using runtime::WebRequest;
using ZUroz::CLog;
using ZUroz::HideSecrets;
using ZUroz::HttpUtils;

namespace {

void LogFailedRequest(const WebRequest& request) {
    const std::string message = "http请求错误 url：" + HideSecrets(request.Url()) + "\n  error：" + request.Error();
    CLog::Error(message);
    Log::Error(message);
}

/// Returns the gzip stream of a zipped answer. Some servers send it as text, with one character for each byte.
std::vector<uint8_t> ZippedBody(const WebRequest& request) {
    const std::vector<uint8_t>& bytes = request.Bytes();
    if (bytes.size() >= 2 && bytes[0] == 0x1F && bytes[1] == 0x8B) {
        return bytes;
    }
    const std::string restored = runtime::text::Encode(request.Text(), "iso-8859-1");
    return {restored.begin(), restored.end()};
}

std::string ReadGainInfoNotice(const WebRequest& copy, const std::string& path) {
    if (copy.Failed()) {
        Log::Information("没有gaininfonotice文件，走原来的读表逻辑");
        return "";
    }
    try {
        return runtime::Files::Exists(path) ? CommonBridge::GetUTF8Str(runtime::Files::ReadText(path)) : "";
    } catch (const runtime::Error& error) {
        Log::Error(std::string("gaininfonotice文件加载失败！") + error.what());
        return "";
    }
}

}  // namespace

void CommonBridge::SendHttpRequest(CallbackId sessionID, std::optional<std::string> url, bool addCacheBuster) {
    try {
        CLog::Info("CommonBridge.SendHttpRequest");
        if (!url) {
            throw runtime::NullReferenceError("SendHttpRequest needs an address.");
        }
        if (addCacheBuster) {
            *url += "&v=" + runtime::FormatLocalTime("yyyymmddhhmmss");
        }
        CLog::Info(HideSecrets(*url));
        HttpUtils::Inst().Get(
            *url, [sessionID](WebRequest& request, const runtime::Value&) { OnHttpResponse(request, sessionID); });
    } catch (const std::exception& error) {
        Log::Error(error.what());
    }
}

void CommonBridge::OnHttpResponse(WebRequest& request, CallbackId sessionID) {
    if (!ZUroz::Global::isReStartLuaSingleton || !sessionID.IsCurrent()) {
        return;
    }
    if (request.Failed()) {
        LogFailedRequest(request);
        ZUroz::CsCallLuaMgr::OnHttpError(sessionID);
        return;
    }
    std::string text;
    if (request.Url().find("isZip=1") != std::string::npos && !request.Bytes().empty()) {
        CLog::Info("http bytes:" + std::to_string(request.Bytes().size()));
        const std::optional<std::string> unzipped = DecompressFromGzip(ZippedBody(request));
        if (!unzipped) {
            ZUroz::CsCallLuaMgr::OnHttpError(sessionID);
            return;
        }
        text = GetUTF8Str(*unzipped);
    } else {
        text = request.Text();
    }
    CLog::Info("http返回" + HideSecrets(request.Url()));
    if (const int32_t length = runtime::text::Length(text); length < 200) {
        CLog::Info(runtime::ToText(length));
        CLog::Info(HideSecrets(text));
    }
    ZUroz::CsCallLuaMgr::OnHttpResponse(sessionID, text);
}

void CommonBridge::PostWebRequest(std::string_view url, std::string_view body) {
    HttpUtils::Inst().PostWebRequestAsync(url, body);
}

void CommonBridge::LuaCallCSLoadTextByUrl(const std::string& url, CallbackId callbackId) {
    if (!textLoadDic.contains(url)) {
        HttpUtils::Inst().Get(url, &OnTextLoaded, url);
    }
    textLoadDic[url].push_back(callbackId);
}

void CommonBridge::OnTextLoaded(WebRequest& request, const runtime::Value& url) {
    const auto waiting = textLoadDic.extract(url.As<std::string>());
    if (request.Failed()) {
        LogFailedRequest(request);
    } else if (waiting) {
        const std::string text = request.Text();
        CLog::Info("http返回" + HideSecrets(waiting.key()) + HideSecrets(text));
        for (const CallbackId callbackId : waiting.mapped()) {
            CallBackManager::CallStringDelegate(callbackId, text);
        }
    }
}

void CommonBridge::LoadGainInfoNotice(CallbackId callbackId) {
    const std::string name = "/gaininfonotice.json";
    const std::string copyPath = ZUroz::BuildConfig::GetWritePath() + name;
    const auto onCopied = [callbackId, copyPath](WebRequest& copy) {
        CallBackManager::CallStringDelegate(callbackId, ReadGainInfoNotice(copy, copyPath));
    };
    HttpUtils::Inst().DownloadFile(ZUroz::BuildConfig::GetStreamingAssetsPath() + name, copyPath, onCopied,
                                   /*isShowErr=*/false, /*isCreateFile=*/true);
}

void CommonBridge::ReportFirstErrorTesmor(std::string_view content, int32_t number) {
    const std::string kind = number == 2 ? "SecondError" : number == 3 ? "ThirdError" : "FirstError";
    TesmorGlobalStr += kind + ":" + runtime::FormatLocalTime("M/d H:m:s") + " " + std::string(content) + ";";
    if (const std::string url = ZUroz::ClickStreamMgr::ErrorReportUrl(); !url.empty()) {
        PostWebRequest(url, TesmorGlobalStr);
    }
}

void CommonBridge::UpdateLoadClientCLog() {
    Log::Information("UpdateLoadClientCLog");
    const std::string url = ZUroz::ClickStreamMgr::ErrorReportUrl();
    // A finger that rests on the loading screen asks for an upload every few frames.
    if (url.empty() || std::exchange(isUploadingLog, true)) {
        return;
    }
    HttpUtils::Inst().PostWebRequestAsync(
        url, HttpUtils::WithDeviceId(ZUroz::Global::ClientLog), {}, {}, {},
        [](const std::string&, const std::string&, const runtime::Value&) { isUploadingLog = false; });
}

const runtime::lua::Module kCommonBridgeHttpModule =
    runtime::lua::Module("luaBridge.EngineBridge.CommonBridge")
        // (sessionID, url, addCacheBuster): sends a GET. The Lua function `LuaHttpManager.OnHttpResponse` receives the
        // `sessionID` and the text, or `OnHttpError` the `sessionID`. The flag adds the time to the address, so that no
        // cache answers.
        .Function("SendHttpRequest", &CommonBridge::SendHttpRequest)
        // (url, body): ignores the answer.
        .Function("PostWebRequest", &CommonBridge::PostWebRequest)
        // (url, callbackId): the callback receives the text. A failed request sends no answer.
        .Function("LuaCallCSLoadTextByUrl", &CommonBridge::LuaCallCSLoadTextByUrl)
        // (callbackId): the callback receives the text of "gaininfonotice.json" in the package, or an empty text.
        .Function("LoadGainInfoNotice", &CommonBridge::LoadGainInfoNotice)
        // (content, number): posts an error report to the log-capture service.
        .Function("ReportFirstErrorTesmor", &CommonBridge::ReportFirstErrorTesmor)
        // It has no effect.
        .Function("ReportShenheTesmor", [](runtime::lua::StackValue /*content*/) {})
        // Posts the log of the start-up to the same service.
        .Function("UpdateLoadClientCLog", &CommonBridge::UpdateLoadClientCLog)
        // The error reports of this run.
        .Property("TesmorGlobalStr", &CommonBridge::TesmorGlobalStr);

}  // namespace luaBridge
