#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace LightQz {

/// MD5 digests as 32 upper-case hexadecimal digits, the form in which downloads, packs and updates compare them. Any
/// thread.
class MD5Checker {
public:
    /// False for "" and "0", which the catalogue has in place of a digest.
    static bool IsDigest(std::string_view md5) { return !md5.empty() && md5 != "0"; }
    static std::string CountMD5ByByteArray(std::span<const uint8_t> rawBytes);
    /// Reads the file in blocks. A missing file logs an error and gives "".
    static std::string CountMD5ByFile(std::string_view filePath);
    /// A missing file gives "" and size 0 without a message.
    static std::string CountMD5AndSizeByFile(std::string_view filePath, int64_t& fileSize);
};

}  // namespace LightQz
