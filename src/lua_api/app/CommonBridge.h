#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "script/callbacks/CallbackId.h"

namespace runtime {
class Value;
class WebRequest;
}  // namespace runtime

namespace luaBridge {

/// The application services of the Lua module "luaBridge.EngineBridge.CommonBridge": the loading screen, HTTP requests,
/// error reports and small helpers. The log catcher and the loading screen send their reports through it, too.
/// Functions that only forward to another class are declared with the module. Main thread only.
class CommonBridge {
public:
    // The loading screen and restoring the installation, in CommonBridge.cpp.
    static void ShowFirstLoading(std::string_view text);
    static void HideFirstLoading(float delay);
    /// Destroys the loading screen, and ends the collection of `Global::ClientLog`.
    static void UnloadFirstLoading();
    /// Deletes the unpacked Lua scripts and asks the player to restart.
    static void ClearLuaCache();
    /// Deletes everything in the writable folder and asks the player to restart.
    static void ClearGameRes();
    static void LuaDoFile(std::string_view fileName);

    // Requests and reports, in CommonBridgeHttp.cpp.
    /// Sends a GET. The answer goes to `LuaHttpManager.OnHttpResponse` or `OnHttpError`, with `sessionID`. It is
    /// decompressed when the address contains "isZip=1". A request that cannot be started is only logged.
    static void SendHttpRequest(CallbackId sessionID, std::optional<std::string> url, bool addCacheBuster);
    /// Posts in the background and ignores the answer.
    static void PostWebRequest(std::string_view url, std::string_view body);
    /// Queues the text at the address for the callback, or nothing after a failure. Calls for an address that is
    /// already being loaded share its request.
    static void LuaCallCSLoadTextByUrl(const std::string& url, CallbackId callbackId);
    /// Queues the package's "gaininfonotice.json" for the callback, or the empty string if there is none.
    static void LoadGainInfoNotice(CallbackId callbackId);
    /// Adds an entry to `TesmorGlobalStr` and posts all entries to the area's log-capture service, if there is one.
    static void ReportFirstErrorTesmor(std::string_view content, int32_t number);
    /// Posts `Global::ClientLog` to that service in the background, unless the last post is still under way.
    static void UpdateLoadClientCLog();

    // Text and data helpers, in CommonBridgeHelpers.cpp.
    /// Returns 32 lower-case hexadecimal digits.
    static std::string GetMD5(const std::vector<uint8_t>& bytes);
    /// Pads the digits with leading zeros; the sign does not count.
    static std::string ToFillInt(int32_t value, uint32_t digits);
    /// Whether the text is a number. White space, a leading or trailing sign, parentheses, the currency sign "¤",
    /// thousands separators and an exponent are allowed.
    static bool TryParseDouble(std::string_view text);
    /// Replaces whatever is not valid UTF-8 by U+FFFD.
    static std::string GetUTF8Str(std::string_view text);
    /// Logs a failure and returns nothing.
    static std::optional<std::string> DecompressFromGzip(const std::vector<uint8_t>& bytes);

    /// The error reports of this run, each followed by ";". Lua may replace it.
    static inline std::string TesmorGlobalStr;

    /// Forgets the reports and the callbacks that wait for a text. For tests.
    static void Reset();

private:
    static void OnHttpResponse(runtime::WebRequest& request, CallbackId sessionID);
    static void OnTextLoaded(runtime::WebRequest& request, const runtime::Value& url);

    /// The callback ids that wait for each text download.
    static inline std::map<std::string, std::vector<CallbackId>> textLoadDic;
    static inline bool isUploadingLog = false;
};

}  // namespace luaBridge
