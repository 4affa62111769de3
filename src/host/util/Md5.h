#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace ZUroz {

/// Computes MD5 digests as 32 upper-case hexadecimal digits, for the checks of downloads, packs and the Lua package.
/// Any thread may use an object of its own.
class Md5 {
public:
    static std::string OfBytes(std::span<const uint8_t> bytes);
    /// Reads the file in blocks. Throws IoError when it cannot be read.
    static std::string OfFile(std::string_view path);

    Md5();
    ~Md5();
    Md5(const Md5&) = delete;
    Md5& operator=(const Md5&) = delete;

    void Add(std::span<const uint8_t> bytes);
    /// Adds the whole file, for example the part of a download that is already on disk. Throws IoError.
    void AddFile(std::string_view path);
    /// Returns the digest of everything added so far and starts a new one.
    std::string Finish();

private:
    evp_md_ctx_st* context_;
};

}  // namespace ZUroz
