#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace runtime {

/// A child process. It never outlives this object or the thread that started it.
class Process {
public:
    /// The first word of the command is the path of the program. If `outputFile` is given, it receives the standard
    /// output and the standard error stream.
    explicit Process(const std::vector<std::string>& command, const std::string& outputFile = "");
    /// Kills the process if it is still running.
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    /// Waits for the end. Returns the exit status as a shell does: 127 if the program could not be started, and 128
    /// plus the number of a signal that ended it.
    int Wait();
    /// Whether `Wait` would return at once.
    bool HasEnded() const;

private:
    pid_t id_ = 0;
};

}  // namespace runtime
