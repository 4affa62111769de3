#include "runtime/platform/Process.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "runtime/core/Errors.h"

namespace runtime {

Process::Process(const std::vector<std::string>& command, const std::string& outputFile) {
    std::vector<char*> arguments;
    for (const std::string& word : command) {
        arguments.push_back(const_cast<char*>(word.c_str()));
    }
    arguments.push_back(nullptr);

    id_ = fork();
    if (id_ < 0) {
        throw IoError("Cannot start " + command.front() + ".");
    }
    if (id_ == 0) {
        // The parent has other threads, so only system calls are safe here.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (!outputFile.empty()) {
            const int file = open(outputFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
            dup2(file, STDOUT_FILENO);
            dup2(file, STDERR_FILENO);
        }
        execv(arguments.front(), arguments.data());
        _exit(127);
    }
}

Process::~Process() {
    if (id_ != 0) {
        kill(id_, SIGKILL);
        Wait();
    }
}

bool Process::HasEnded() const {
    siginfo_t info{};
    return waitid(P_PID, static_cast<id_t>(id_), &info, WEXITED | WNOHANG | WNOWAIT) != 0 || info.si_pid != 0;
}

int Process::Wait() {
    int status = 0;
    while (waitpid(id_, &status, 0) < 0 && errno == EINTR) {
    }
    id_ = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

}  // namespace runtime
