#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

namespace ZUroz {

/// The folder and the limits of the client log.
struct CLogConfig {
    /// The folder that holds the log folder "CLOG", read when the logger is created. Empty means the writable folder.
    static inline std::string LOG_OUTPUT_PATH;
    /// The number of older files that are kept when the logger is created and when the current file is rolled over.
    static constexpr int32_t LOG_FILE_NUM_MAX = 5;
    /// The size in bytes above which the current file is rolled over.
    static constexpr int64_t LOG_FILE_CAPACTITY = 10485760;
};

/// Writes the files of the client log. `CLog` owns the one logger; the log catcher closes and reopens it to read the
/// files. Main thread only.
class CLogger {
public:
    /// Deletes the oldest files of the log folder and opens today's file.
    explicit CLogger(std::string_view name);
    ~CLogger() { Dispose(); }
    CLogger(const CLogger&) = delete;
    CLogger& operator=(const CLogger&) = delete;

    /// Opens today's file with the number `num` and writes a start line. When that fails it tries the numbers up to 4.
    void InitFileInfo(int32_t num);
    /// Writes and flushes one entry. Entries are dropped while no file is open.
    void Log(std::string_view type, std::string_view text, bool traceStack);
    /// Closes the file.
    void Dispose();
    /// The full paths of the files in the log folder, oldest first.
    std::vector<std::string> GetLogFiles() const;

private:
    void DeleteOldFiles() const;
    void Open(int32_t num);
    bool Write(std::string_view text);
    void RollOver();

    std::string logName;
    std::string folder_;
    std::string path_;  // of the current file
    std::FILE* file_ = nullptr;
};

}  // namespace ZUroz
