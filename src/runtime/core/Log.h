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

/// The platform's log: writes to the standard error stream at once, from any thread.
class Log {
public:
    static void Information(std::string_view text);
    static void Warning(std::string_view text);
    static void Error(std::string_view text);
    /// An exception that ended a callback.
    static void Exception(std::string_view text);
    /// The exception at hand, logged from a catch block; `where` tells whose it was.
    static void Caught(std::string_view where = {});
    /// What the exception at hand says, for a line of one's own.
    static std::string CaughtText();
    /// Each distinct text once in the life of the process: a missing font, a missing shader.
    static void ErrorOnce(std::string_view text);

    /// Listeners hear each line on the main thread, early in the next frame; lines that they log themselves
    /// one frame later.
    static DelegateList<void(const LogLine&)>& Listeners();
    static void TellListeners();

    /// Takes the lines in place of the standard error stream until it is destroyed. For tests.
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
