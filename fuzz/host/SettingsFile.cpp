// The file of the settings store. Whatever it holds, a new pair must be there at the next start and harm no other.

#include <cstdlib>

#include "fuzz/Driver.h"
#include "fuzz/host/ScratchInstallation.h"

static const FuzzTarget fuzzSettingsFile("SettingsFile", [](std::span<const uint8_t> bytes) {
    using luaBridge::SettingBridge;
    const ScratchInstallation installation;
    runtime::Files::WriteWithoutSync(installation.folder + "/tavtg.a", bytes);
    const std::string other = SettingBridge::ReadValue("a");
    SettingBridge::SetValue("b", "new");
    SettingBridge::Reset();
    if (SettingBridge::ReadValue("a") != other || SettingBridge::ReadValue("b") != "new") {
        std::abort();
    }
});
