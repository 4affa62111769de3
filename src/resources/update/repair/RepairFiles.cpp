/*
 * Keeps the flag for the separately downloaded base resources in the settings, and tests whether a
 * row's path stays in the cache folder. The flag matters only in builds that set `downLoadResA`;
 * in others it is neither read nor written.
 */
#include "resources/update/repair/RepairFiles.h"

#include <algorithm>

#include "host/config/BuildConfig.h"
#include "host/config/SettingBridge.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {

bool IsBaseMissing() {
    using ZUroz::BuildConfig;
    if (!BuildConfig::downLoadResA) {
        return false;
    }
    const std::string isDownloaded = luaBridge::SettingBridge::ReadValue(BuildConfig::downLoadResAKey);
    // A value that was never stored counts as missing, and any other text than "false" as
    // downloaded.
    return isDownloaded.empty() || runtime::text::EqualNoCase(isDownloaded, "false");
}

void MarkBaseDownloaded(bool isDownloaded) {
    if (ZUroz::BuildConfig::downLoadResA) {
        luaBridge::SettingBridge::SetValue(ZUroz::BuildConfig::downLoadResAKey, isDownloaded ? "True" : "false");
    }
}

bool IsInsideCache(const std::string& writablePath, const std::string& path, const std::string& rowName) {
    constexpr std::string_view kSkipped = "The repair skips a resource whose path leads out of the cache: ";
    if (path.empty() || !path.starts_with(writablePath)) {
        LDebug::Warning(kSkipped, rowName, {}, 2);
        return false;
    }
    try {
        // For the folder "/data" and the path "/data/a/b" this passes on "a/b". If nothing but
        // separators follows, the minimum turns `npos` into the path's length, so `substr` yields
        // an empty string instead of throwing.
        const std::size_t start = std::min(path.find_first_not_of("/\\", writablePath.size()), path.size());
        runtime::Files::Inside(writablePath, path.substr(start));
        return true;
    } catch (const runtime::IoError& failure) {
        LDebug::Warning(kSkipped, rowName + ". ", failure.what(), 2);
        return false;
    }
}

}  // namespace LightQz
