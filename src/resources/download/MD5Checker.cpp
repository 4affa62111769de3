/*
 * Computes MD5 digests of memory and of files through `ZUroz::Md5`, and answers for a missing file
 * with an empty string instead of trying to read it.
 */
#include "resources/download/MD5Checker.h"

#include "host/util/Md5.h"
#include "kernel/core/LDebug.h"
#include "runtime/platform/Files.h"

namespace LightQz {

std::string MD5Checker::CountMD5ByByteArray(std::span<const uint8_t> rawBytes) {
    return ZUroz::Md5::OfBytes(rawBytes);
}

std::string MD5Checker::CountMD5ByFile(std::string_view filePath) {
    if (!runtime::Files::Exists(filePath)) {
        LDebug::Error("要计算MD5的文件不存在:", filePath);
        return {};
    }
    return ZUroz::Md5::OfFile(filePath);
}

std::string MD5Checker::CountMD5AndSizeByFile(std::string_view filePath, int64_t& fileSize) {
    const bool exists = runtime::Files::Exists(filePath);
    // The size is set for a missing file too, so the caller's old value does not survive.
    fileSize = exists ? runtime::Files::Size(filePath) : 0;
    return exists ? ZUroz::Md5::OfFile(filePath) : std::string();
}

}  // namespace LightQz
