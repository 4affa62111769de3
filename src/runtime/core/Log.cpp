/*
 * Collects log lines from all threads in one queue behind a mutex and prints them at once, or
 * hands them to the active capture instead of printing. The queue is emptied by NotifyListeners,
 * which passes the lines on outside the lock. Captured lines stay in the queue too, so listeners
 * still receive them.
 */
#include "runtime/core/Log.h"

#include <cstdio>
#include <mutex>
#include <unordered_set>

namespace runtime {
namespace {

/// Shared by all threads. It outlives them and every static object.
struct Shared {
    std::mutex mutex;
    std::vector<LogLine> untold;  // not yet delivered to the listeners
    std::unordered_set<std::string> once;
    Log::Capture* capture = nullptr;

    static Shared& Get() {
        static Shared& shared = *new Shared;
        return shared;
    }
};

// Indexed by LogLevel, so the order must match the enumeration.
constexpr const char* kPrefix[] = {"", "Warning: ", "Error: ", "Exception: "};

}  // namespace

void Log::Information(std::string_view text) {
    Write(LogLevel::Information, text);
}

void Log::Warning(std::string_view text) {
    Write(LogLevel::Warning, text);
}

void Log::Error(std::string_view text) {
    Write(LogLevel::Error, text);
}

void Log::Exception(std::string_view text) {
    Write(LogLevel::Exception, text);
}

void Log::Caught(std::string_view where) {
    std::string text = CaughtText();
    if (!where.empty()) {
        text.append(" (").append(where).append(")");
    }
    Exception(text);
}

std::string Log::CaughtText() {
    try {
        // Rethrows the exception being handled to learn its type. With none active, this would end
        // the program.
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "An unknown exception";
    }
}

void Log::ErrorOnce(std::string_view text) {
    Shared& shared = Shared::Get();
    {
        // The lock must end before Error is called, because Write locks the same mutex, which is
        // not recursive.
        const std::lock_guard lock(shared.mutex);
        if (!shared.once.emplace(text).second) {
            return;
        }
    }
    Error(text);
}

void Log::Write(LogLevel level, std::string_view text) {
    Shared& shared = Shared::Get();
    {
        const std::lock_guard lock(shared.mutex);
        shared.untold.push_back({level, std::string(text)});
        if (shared.capture != nullptr) {
            shared.capture->lines_.push_back(shared.untold.back());
            return;
        }
    }
    // Printing happens after the lock is released, so a slow stream does not hold up other
    // threads.
    std::string line = kPrefix[static_cast<int>(level)];
    line.append(text).append("\n");
    std::fwrite(line.data(), 1, line.size(), stderr);  // in one piece: lines of several threads do not mix
}

DelegateList<void(const LogLine&)>& Log::Listeners() {
    static DelegateList<void(const LogLine&)>& listeners = *new DelegateList<void(const LogLine&)>;
    return listeners;
}

void Log::NotifyListeners() {
    std::vector<LogLine> lines;
    {
        const std::lock_guard lock(Shared::Get().mutex);
        // Swapping under the lock lets listeners log without a deadlock; their lines land in the
        // emptied queue and wait for the next call.
        lines.swap(Shared::Get().untold);
    }
    for (const LogLine& line : lines) {
        Listeners().Each([&line](const auto& listener) {
            try {
                listener(line);
            } catch (...) {
                // Caught for each listener, so one that throws does not keep the line from the
                // others.
                Caught("log listener");
            }
        });
    }
}

Log::Capture::Capture() {
    const std::lock_guard lock(Shared::Get().mutex);
    // Captures nest: the inner one receives the lines alone until its destructor puts the outer
    // one back. They must therefore end in reverse order.
    outer_ = std::exchange(Shared::Get().capture, this);
}

Log::Capture::~Capture() {
    const std::lock_guard lock(Shared::Get().mutex);
    Shared::Get().capture = outer_;
}

std::vector<LogLine> Log::Capture::Lines() const {
    const std::lock_guard lock(Shared::Get().mutex);
    // Returns a copy, since other threads may append as soon as the lock is released.
    return lines_;
}

bool Log::Capture::Contains(std::string_view text) const {
    const std::lock_guard lock(Shared::Get().mutex);
    for (const LogLine& line : lines_) {
        if (line.text.find(text) != std::string::npos) {
            return true;
        }
    }
    return false;
}

void Log::Capture::Clear() {
    const std::lock_guard lock(Shared::Get().mutex);
    lines_.clear();
}

}  // namespace runtime
