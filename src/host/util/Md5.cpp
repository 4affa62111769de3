/*
 * Feeds bytes into one OpenSSL context and writes the digest as text. The static functions run a
 * temporary object through adding and finishing; callers with data in pieces take these steps
 * themselves. The context is ready for input after construction and after each finish.
 */
#include "host/util/Md5.h"

#include <openssl/evp.h>

#include <new>

#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"

namespace ZUroz {

std::string Md5::OfBytes(std::span<const uint8_t> bytes) {
    Md5 md5;
    md5.Add(bytes);
    return md5.Finish();
}

std::string Md5::OfFile(std::string_view path) {
    Md5 md5;
    md5.AddFile(path);
    return md5.Finish();
}

Md5::Md5() : context_(EVP_MD_CTX_new()) {
    if (context_ == nullptr) {
        throw std::bad_alloc();
    }
    if (EVP_DigestInit_ex2(context_, EVP_md5(), nullptr) != 1) {
        // The destructor does not run when the constructor throws, so the context is freed here.
        EVP_MD_CTX_free(context_);
        throw runtime::NotSupportedError("OpenSSL offers no MD5 on this system.");
    }
}

Md5::~Md5() {
    EVP_MD_CTX_free(context_);
}

void Md5::Add(std::span<const uint8_t> bytes) {
    EVP_DigestUpdate(context_, bytes.data(), bytes.size());
}

void Md5::AddFile(std::string_view path) {
    runtime::Files::ReadBlocks(path, [this](std::span<const uint8_t> block) { Add(block); });
}

std::string Md5::Finish() {
    unsigned char digest[16] = {};
    EVP_DigestFinal_ex(context_, digest, nullptr);
    EVP_DigestInit_ex2(context_, nullptr, nullptr);  // the same algorithm again

    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string text;
    for (const unsigned char byte : digest) {
        // The high half comes first, so 0x3C gives "3C".
        text += {kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return text;
}

}  // namespace ZUroz
