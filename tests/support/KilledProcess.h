#pragma once

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <new>
#include <thread>

/// Calls `work(0)`, `work(1)`, … in a process of its own and kills that some time after the first calls are done,
/// whatever it is doing then. Returns how many calls were done.
template <class Work>
int RunUntilKilled(std::chrono::microseconds after, const Work& work) {
    void* memory = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& done = *new (memory) std::atomic<int>(0);
    const pid_t child = fork();
    if (child == 0) {
        for (;; ++done) {
            work(done.load());
        }
    }
    int status = 0;
    while (done < 2 && waitpid(child, &status, WNOHANG) == 0) {  // ends too when the child fails
        std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    std::this_thread::sleep_for(after);
    if (kill(child, SIGKILL) == 0) {
        waitpid(child, &status, 0);
    }
    const int result = done;
    munmap(memory, sizeof(std::atomic<int>));
    return result;
}
