// Unpacks packs of Lua scripts. No file may be written outside the output folder.

#include <unistd.h>

#include <filesystem>

#include "data/files/FileHelper.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "runtime/platform/Files.h"

using namespace LightQz;

static const FuzzTarget fuzzLuaPack("LuaPack", [](std::span<const uint8_t> bytes) {
    static const std::string folder =
        std::filesystem::temp_directory_path() / ("fuzz-pack-" + std::to_string(getpid()));
    RuvoStream pack({}, false);
    pack.WriteString("lqz");
    pack.Write(bytes);
    pack.CompressToZip();
    FileHelper::UnpackLuaStream(pack.PopBuffer().Take(), folder + "/out");
    if (runtime::Files::FolderExists(folder)) {
        if (!runtime::Files::List(folder).empty()) {
            __builtin_trap();  // a file was written outside "out"
        }
        runtime::Files::DeleteFolder(folder);
    }
});
