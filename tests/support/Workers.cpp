#include "tests/support/Workers.h"

#include <dirent.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>

namespace {

/// Whether the thread runs, is ready to run or waits for the disk.
bool IsThreadBusy(int folder, int thread) {
    char path[32], status[64];
    std::snprintf(path, sizeof path, "%d/stat", thread);
    const int file = openat(folder, path, O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        return false;
    }
    const ssize_t size = read(file, status, sizeof status);
    close(file);
    const std::string_view text(status, size > 0 ? static_cast<std::size_t>(size) : 0);
    return text.find(") R ") != text.npos || text.find(") D ") != text.npos;
}

bool IsAnotherThreadBusy() {
    const int folder = open("/proc/self/task", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    alignas(dirent64) char entries[4096];
    const ssize_t size = getdents64(folder, entries, sizeof entries);
    bool busy = false;
    for (ssize_t at = 0; at < size && !busy;) {
        const auto* entry = reinterpret_cast<const dirent64*>(entries + at);
        const int thread = std::atoi(entry->d_name);
        busy = thread != 0 && thread != gettid() && IsThreadBusy(folder, thread);
        at += entry->d_reclen;
    }
    close(folder);
    return busy;
}

}  // namespace

void LetWorkersFinish() {
    if (testing::UnitTest::GetInstance()->current_test_info() == nullptr) {
        return;  // Benches and fuzz targets share the fixtures, and must not wait.
    }
    const auto limit = std::chrono::steady_clock::now() + std::chrono::milliseconds(20);
    while (IsAnotherThreadBusy() && std::chrono::steady_clock::now() < limit) {
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
}
