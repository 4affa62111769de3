#pragma once

#include <unistd.h>

#include "resources/core/ResType.h"
#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

/// Stores the bytes behind the tag of an update packet and has `unpack(file, folder)` unpack them. Traps if anything is
/// written beside the folder, or if a failed unpack leaves a file in it.
template <class Unpack>
void CheckUnpackedFolder(std::span<const uint8_t> bytes, const Unpack& unpack) {
    using runtime::Files;
    static const std::string root =
        std::filesystem::temp_directory_path() / ("fuzz-update-packet-" + std::to_string(getpid()));
    LightQz::ResType::Init();
    Files::MakeFolder(root);
    runtime::RandomAccessFile file(root + "/packet", runtime::RandomAccessFile::Access::ReadWrite);
    Files::Delete(root + "/packet");
    constexpr uint8_t kTag[] = {3, 0, 'l', 'q', 'z'};
    file.Write(kTag);
    file.Write(bytes);
    file.Seek(0);

    bool unpacked = false;
    try {
        unpacked = unpack(file, root + "/out");
    } catch (const runtime::Error&) {
        // What a failed unpack leaves behind is checked too.
    }
    if (!unpacked && !Files::List(root + "/out", true).empty()) {
        __builtin_trap();
    }
    Files::DeleteFolder(root + "/out");
    if (!std::filesystem::is_empty(root)) {
        __builtin_trap();
    }
    Files::DeleteFolder(root);
}
