#include "lua_api/app/HttpBridge.h"

#include "app/net/UnpackManager.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "host/util/LoginBridge.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Files.h"
#include "script/callbacks/CallBackManager.h"

namespace luaBridge {

namespace {

/// What the callback of a message file receives if the file cannot be decoded.
constexpr const char* kUndecodable = "unknow";

}  // namespace

void HttpBridge::DownloadStringFile(std::string_view url, std::string_view cachePath, CallbackId callbackId,
                                    bool needReplace, bool needAlert) {
    if (!needReplace && runtime::Files::Exists(cachePath)) {
        CallBackManager::CallStringDelegate(callbackId, ReadStringFile(cachePath));
        return;
    }
    const auto onDone = [path = std::string(cachePath), callbackId](const runtime::WebRequest& request) {
        CallBackManager::CallStringDelegate(callbackId, request.Failed() ? "ERROR" : ReadStringFile(path));
    };
    ZUroz::HttpUtils::Inst().DownloadFile(url, cachePath, onDone, needAlert, true);
}

void HttpBridge::DownloadByteFile(std::optional<std::string_view> url, std::string_view cachePath,
                                  CallbackId callbackId, bool needReplace, bool needAlert, bool IsLittleEndian) {
    if ((!needReplace && ReadByteFile(cachePath, IsLittleEndian, callbackId)) || url.value_or("").empty()) {
        return;
    }
    const auto onDone = [path = std::string(cachePath), callbackId, IsLittleEndian](runtime::WebRequest& request) {
        if (request.Failed()) {
            CallBackManager::CallStringDelegate(callbackId, "networkerror");
            return;
        }
        try {
            if (!ReadByteFile(path, IsLittleEndian, callbackId)) {  // An empty answer leaves no file.
                CallBackManager::CallStringDelegate(callbackId, kUndecodable);
            }
        } catch (const runtime::Error&) {
            runtime::Log::Caught();
            CallBackManager::CallStringDelegate(callbackId, kUndecodable);
        }
    };
    ZUroz::HttpUtils::Inst().DownloadFile(*url, cachePath, onDone, needAlert, true);
}

void HttpBridge::UnPackBytes(std::optional<std::vector<uint8_t>> bytes, bool IsLittleEndian, CallbackId callbackId) {
    if (bytes && !bytes->empty()) {
        ZUroz::UnpackManager::read(ZUroz::RuvoStreamQuick(std::move(*bytes), IsLittleEndian, true), callbackId);
    }
}

void HttpBridge::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    ZUroz::UnpackManager::Deliver();
}

std::string HttpBridge::ReadStringFile(std::string_view cachePath) {
    try {
        return runtime::Files::ReadText(cachePath);
    } catch (const runtime::IoError&) {
        return "";
    }
}

bool HttpBridge::ReadByteFile(std::string_view cachePath, bool IsLittleEndian, CallbackId callbackId) {
    std::optional<std::vector<uint8_t>> bytes = ZUroz::FileUtils::ReadFile(cachePath);
    if (!bytes) {
        return false;
    }
    const auto onFailed = [path = std::string(cachePath), callbackId] {
        ZUroz::LoginBridge::DeleteFile(path);  // The next request downloads it again.
        CallBackManager::CallStringDelegate(callbackId, kUndecodable);
    };
    if (bytes->empty()) {
        onFailed();
    } else {
        ZUroz::UnpackManager::read({std::move(*bytes), IsLittleEndian, true}, callbackId, onFailed);
    }
    return true;
}

namespace {

// HttpBridge.h explains the arguments and the answers.
const runtime::lua::Module kHttpBridgeModule = runtime::lua::Module("luaBridge.EngineBridge.HttpBridge")
                                                   .Function("DownloadStringFile", &HttpBridge::DownloadStringFile)
                                                   .Function("DownloadByteFile", &HttpBridge::DownloadByteFile)
                                                   .Function("UnPackBytes", &HttpBridge::UnPackBytes)
                                                   .Function("SingletonUpdate", &HttpBridge::SingletonUpdate);

}  // namespace
}  // namespace luaBridge
