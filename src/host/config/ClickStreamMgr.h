#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {
class Value;
class WebRequest;
}  // namespace runtime

namespace ZUroz {

/// Reports how far a player gets through start-up and login. The start-up queue, the SDK login and the build
/// configuration send numbered events (`ClickStreamType`); each goes to the click endpoint of the service area and into
/// a batch that also collects caught errors. Nothing is sent unless the build configuration names a host for it.
class ClickStreamMgr {
public:
    /// Whether events and log lines are added to the batch.
    static inline bool s_bSend2BSD = true;
    /// Kept for the Lua scripts.
    static inline std::string gid;

    /// Sends the event and adds it to the batch. Does nothing in the editor and in the development network. A failure
    /// is only logged.
    static void SendClickData(int32_t code);

    // These add an item to the batch, except for the code 0 and the empty string. The batch stops growing at 1 MiB.
    static void AppedClickStream(int32_t code);
    static void AppedClickStream(std::string_view text);
    static void SetIsSend2BSD(bool send) { s_bSend2BSD = send; }
    /// Starts the batch with the device header, unless it has been started.
    static void CreateBSDHead();
    /// Closes the batch and posts it. Blocks until the server has answered, and throws IoError after a failure.
    static void SendClickStream2BSD(std::string_view url);

    /// The error-report (log-capture) endpoint of the service area; empty when there is none.
    static std::string ErrorReportUrl();
    /// Posts the device fields and the content to that endpoint in the background.
    static void SendErrorDataToBSD(std::string_view content);

    /// Account, server id, platform id, game id, device id and an empty string. The first two are always empty.
    static std::array<std::string, 6> SendData_Get();

    /// Empties the batch and restores the switch. For tests.
    static void Reset();

private:
    static void OnResponse(runtime::WebRequest& request, const runtime::Value& parm);
    static void AppendItem(std::string_view item);

    static inline std::string s_sbBSD;  // the batch
};

}  // namespace ZUroz
