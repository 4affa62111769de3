#pragma once

#include <sys/resource.h>

#include <csignal>
#include <string>
#include <utility>

#include "runtime/platform/Files.h"

/// Makes every write beyond a file size fail until it ends, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 0) : handler_(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &old_);
        const rlimit limit{bytes, old_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &old_);
        std::signal(SIGXFSZ, handler_);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    void (*const handler_)(int);
    rlimit old_;
};

/// Makes every read of a file fail until it ends, as a worn disk does now and then. With the file's own path as the
/// target of the link, the questions whether it exists and how large it is fail too.
class UnreadableFile {
public:
    explicit UnreadableFile(std::string path, const std::string& target = "/proc/self/mem") : path_(std::move(path)) {
        runtime::Files::Move(path_, path_ + kAside);
        std::filesystem::create_symlink(target, path_);  // The first bytes of /proc/self/mem can never be read.
    }
    ~UnreadableFile() {
        if (std::filesystem::is_symlink(path_)) {
            runtime::Files::Move(path_ + kAside, path_);
        } else {
            runtime::Files::Delete(path_ + kAside);  // The client has replaced the file.
        }
    }
    UnreadableFile(const UnreadableFile&) = delete;
    UnreadableFile& operator=(const UnreadableFile&) = delete;

private:
    static constexpr char kAside[] = ".aside";
    const std::string path_;
};
