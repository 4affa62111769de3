#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {
class Steps;
}

namespace ZUroz {

class CLogger;

/// The client log: daily text files in the writable folder that a player can upload for support. The framework and Lua
/// write to it, on the main thread only. Every entry is flushed at once.
class CLog {
public:
    static constexpr std::string_view T_DEBUG = "[Debug]", T_INFO = "[Info]", T_WARN = "[Warn]", T_ERROR = "[Error]";

    /// Keeps the log file closed while it exists, so that the files can be read.
    struct Closed {
        Closed() { Dispose(); }
        ~Closed();
        Closed(const Closed&) = delete;
        Closed& operator=(const Closed&) = delete;
    };

    static void Debug(std::string_view str);
    static void Info(std::string_view str);
    /// Like Info, and writes the same text to the engine log.
    static void InfoU(std::string_view str);
    static void Warn(std::string_view str);
    static void Error(std::string_view str);

    // These append the current call stack to the entry.
    static void SDebug(std::string_view str);
    static void SInfo(std::string_view str);
    static void SWarn(std::string_view str);
    static void SError(std::string_view str);

    /// Closes the current file. Entries are dropped until the logger opens a file again.
    static void Dispose();
    /// Returns the full paths of all log files, oldest first.
    static std::vector<std::string> GetLogFiles();
    /// Returns a routine that posts every log file to `url` and stops at the first failure. The caller starts it.
    static runtime::Steps UploadFiles(std::string url, std::string roleID, std::function<void()> onUploadComplete,
                                      std::function<void()> onError);

    /// The one logger, created on first use.
    static CLogger& logger();
    /// Drops the logger, so that the next entry opens a file in the current writable folder. For tests.
    static void Reset();
};

}  // namespace ZUroz
