/*
 * Gives static access to one `CLogger`, created on first use, and posts its files to a server.
 * Each severity method hands the logger a label, the text and a flag that asks for the call stack.
 * The upload is a coroutine that closes the log, sends the files one at a time, reopens the log
 * and then reports through one callback.
 */
#include "host/util/CLog.h"

#include <memory>

#include "host/util/CLogger.h"
#include "runtime/core/Log.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {
namespace {

// A plain pointer, so that destructors of other statics can still log. Every entry is flushed, so nothing is lost.
CLogger* clientLogger = nullptr;

std::shared_ptr<runtime::WebRequest> SendLogFile(const std::string& url, const std::string& roleID,
                                                 const std::string& file) {
    // Puts the role in front of the bare file name: role "7" and "/logs/a.txt" give "7_a.txt".
    const std::string name = roleID + "_" + runtime::Files::Path(file).filename().string();
    const std::shared_ptr<runtime::WebRequest> request =
        runtime::WebRequest::PostForm(url, {{"file_name", {name.begin(), name.end()}, "", ""},
                                            {"file", runtime::Files::Read(file), name, "application/octet-stream"}});
    request->Send();
    return request;
}

}  // namespace

CLogger& CLog::logger() {
    if (clientLogger == nullptr) {
        clientLogger = new CLogger("clog");
    }
    return *clientLogger;
}

CLog::Closed::~Closed() {
    logger().InitFileInfo(0);
}

void CLog::Reset() {
    // The pointer is already null when the delete runs. Without a logger this deletes null, which
    // does nothing.
    delete std::exchange(clientLogger, nullptr);
}

void CLog::Debug(std::string_view str) {
    logger().Log(T_DEBUG, str, false);
}

void CLog::Info(std::string_view str) {
    logger().Log(T_INFO, str, false);
}

void CLog::InfoU(std::string_view str) {
    Info(str);
    runtime::Log::Information(str);
}

void CLog::Warn(std::string_view str) {
    logger().Log(T_WARN, str, false);
}

void CLog::Error(std::string_view str) {
    logger().Log(T_ERROR, str, false);
}

void CLog::SDebug(std::string_view str) {
    logger().Log(T_DEBUG, str, true);
}

void CLog::SInfo(std::string_view str) {
    logger().Log(T_INFO, str, true);
}

void CLog::SWarn(std::string_view str) {
    logger().Log(T_WARN, str, true);
}

void CLog::SError(std::string_view str) {
    logger().Log(T_ERROR, str, true);
}

void CLog::Dispose() {
    logger().Dispose();
}

std::vector<std::string> CLog::GetLogFiles() {
    return logger().GetLogFiles();
}

// The strings and callbacks are taken by value because the routine outlives the call that creates
// it.
runtime::Steps CLog::UploadFiles(std::string url, std::string roleID, std::function<void()> onUploadComplete,
                                 std::function<void()> onError) {
    bool failed = false;
    {
        // Entries logged during the upload are dropped. The block ends before the callback runs,
        // so the callback can log again.
        const Closed closed;
        const std::vector<std::string> files = GetLogFiles();
        for (std::size_t i = 0; i < files.size() && !failed; ++i) {
            const std::shared_ptr<runtime::WebRequest> request = SendLogFile(url, roleID, files[i]);
            co_yield runtime::UntilDone(request);
            failed = request->Failed();
        }
    }
    // An empty file list counts as success. A callback that holds no function is skipped.
    if (const std::function<void()>& callback = failed ? onError : onUploadComplete) {
        callback();
    }
}

}  // namespace ZUroz
