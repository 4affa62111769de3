/*
 * Builds package bytes in memory with LuaPackageWriter, so that tests can feed them to an unpack
 * or compare them with a packed folder.
 */
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "app/startup/luapack/LuaPackage.h"

struct PackedFile {
    std::string dirPath;
    std::string fileName;
    std::string content;
};

// The span only borrows the characters, so the text must outlive it.
inline std::span<const uint8_t> BytesOfText(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

/// The package stream of the files, in the given order.
inline std::string PackageOf(const std::vector<PackedFile>& files) {
    std::ostringstream stream;
    ZUroz::LuaPackageWriter writer(stream, static_cast<uint32_t>(files.size()));
    for (const PackedFile& file : files) {
        writer.Add(file.dirPath, file.fileName, BytesOfText(file.content));
    }
    return stream.str();
}
