#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Delegate.h"

namespace runtime {

enum class LogLevel { Information, Warning, Error, Exception };

struct LogLine {
    LogLevel level = LogLevel::Information;
    std::string text;
};

/// The platform log. It writes to the standard error stream immediately and may be used from any thread.
class Log {
public:
    static void Information(std::string_view text);
    static void Warning(std::string_view text);
    static void Error(std::string_view text);
    /// Logs the message of an exception that aborted a callback.
    static void Exception(std::string_view text);
    /// Logs the current exception; call it from a catch block. `where` names the code that threw.
    static void Caught(std::string_view where = {});
    /// Returns the message of the current exception, for callers that format their own log line.
    static std::string CaughtText();
    /// Logs each distinct message only once per process. Used for repeating errors such as a missing font or shader.
    static void ErrorOnce(std::string_view text);

    /// Listeners receive each line on the main thread, early in the next frame. Lines that a listener logs are
    /// delivered one frame later.
    static DelegateList<void(const LogLine&)>& Listeners();
    static void NotifyListeners();

    /// For tests: while it exists, it collects the log lines instead of the standard error stream.
    class Capture;

private:
    static void Write(LogLevel level, std::string_view text);
};

class Log::Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;

    std::vector<LogLine> Lines() const;
    bool Contains(std::string_view text) const;
    void Clear();

private:
    friend class Log;

    std::vector<LogLine> lines_;
    Capture* outer_;
};

}  // namespace runtime
