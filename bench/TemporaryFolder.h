#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

#include "runtime/platform/Files.h"

/// The client's folders during a bench. They are deleted at its end.
class TemporaryFolder {
public:
    TemporaryFolder() { runtime::Files::SetFolders(path_, path_); }
    ~TemporaryFolder() { runtime::Files::DeleteFolder(path_); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

private:
    const std::string path_ = std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()));
};
