// Loads the file of resource versions.

#include <unistd.h>

#include <filesystem>

#include "data/files/FileHelper.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/platform/Files.h"

using namespace LightQz;

// Writes the input to a temporary file named after the process and loads versions from it.
static const FuzzTarget fuzzVersionFile("VersionFile", [](std::span<const uint8_t> bytes) {
    static const std::string file =
        std::filesystem::temp_directory_path() / ("fuzz-versions-" + std::to_string(getpid()));
    runtime::Files::WriteWithoutSync(file, bytes);
    // The destructor also runs when an exception leaves this function, so neither the file nor the
    // global version map reaches the next input.
    struct Tidy {
        ~Tidy() {
            GlobalConfig::s_mapResID2Version.reset();
            runtime::Files::Delete(file);
        }
    } tidy;
    FileHelper::LoadVersion(file);
});
