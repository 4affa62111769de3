#include "resources/update/repair/RepairFiles.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "kernel/core/LDebug.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace LightQz {

bool IsInsideCache(const std::string& writablePath, const std::string& path, const std::string& rowName) {
    constexpr std::string_view kSkipped = "The repair skips a resource whose path leads out of the cache: ";
    if (path.empty() || !path.starts_with(writablePath)) {
        LDebug::Warning(kSkipped, rowName, {}, 2);
        return false;
    }
    try {
        const std::size_t start = std::min(path.find_first_not_of("/\\", writablePath.size()), path.size());
        runtime::Files::Inside(writablePath, path.substr(start));
        return true;
    } catch (const runtime::IoError& failure) {
        LDebug::Warning(kSkipped, rowName + ". ", failure.what(), 2);
        return false;
    }
}

void DeleteWithRetries(const std::string& path, std::string_view logPrefix) {
    constexpr int kMaxAttempts = 50;
    for (int attempt = 1;; ++attempt) {
        try {
            runtime::Files::Delete(path);
            return;
        } catch (const runtime::IoError& failure) {
            if (attempt == kMaxAttempts) {
                throw;
            }
            runtime::Log::Error(std::string(logPrefix) + "(" + path + ")失败，原因:" + failure.what() + ", 重试... ");
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

}  // namespace LightQz
