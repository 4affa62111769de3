#pragma once

#include <unistd.h>

#include <string>

#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/SettingBridge.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "runtime/platform/Files.h"

/// Gives one fuzz input an empty writable folder, and forgets the state that the input leaves behind. Every input
/// writes files, so set TMPDIR to a file system in memory.
class ScratchInstallation {
public:
    ScratchInstallation() { runtime::Files::SetFolders(folder, ""); }
    ~ScratchInstallation() {
        luaBridge::SettingBridge::Reset();
        ZUroz::BuildConfig::Reset();
        ZUroz::ClickStreamMgr::Reset();
        ZUroz::CLog::Reset();
        ZUroz::Global::Reset();
        runtime::Files::SetFolders(oldFolder_, "");
        runtime::Files::DeleteFolder(folder);
    }

    const std::string folder = std::filesystem::temp_directory_path() / ("fuzz-host-" + std::to_string(getpid()));

private:
    const std::string oldFolder_ = runtime::Files::PersistentFolder();
};
