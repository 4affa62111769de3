// Resource packs, behind their header, unpacked into a folder of their own.

#include "resources/download/PackPayload.h"

#include <unistd.h>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "resources/core/ResType.h"
#include "runtime/platform/Files.h"

static const FuzzTarget packPayloadTarget("PackPayload", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    using runtime::Files;
    static const std::string folder =
        std::filesystem::temp_directory_path() / ("fuzz-resource-pack-" + std::to_string(getpid()));
    ResType::Init();
    RuvoStream file({}, false);
    file.WriteString(PackPayload::PACK_HEADER);
    file.Write(bytes);
    RuvoStream stream(file.PopBuffer().Take(), true);
    try {
        PackPayload::UnZipFromStream(stream, folder + "/out", false);
    } catch (const runtime::Error&) {
        // What a failed unpack leaves behind is checked too.
    }
    if (Files::FolderExists(folder)) {
        Files::DeleteFolder(folder + "/out");
        if (!std::filesystem::is_empty(folder)) {
            __builtin_trap();  // something was written beside "out"
        }
        Files::DeleteFolder(folder);
    }
});
