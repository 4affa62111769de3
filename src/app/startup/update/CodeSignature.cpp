#include "app/startup/update/CodeSignature.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <memory>
#include <string>

namespace ZUroz {

bool CodeSignature::Verify(std::span<const uint8_t> module, std::string_view publicKey) {
    constexpr std::size_t kSignatureSize = 64;
    uint8_t keyBytes[32];
    std::size_t keySize = 0;
    if (module.size() < kSignatureSize ||
        OPENSSL_hexstr2buf_ex(keyBytes, sizeof keyBytes, &keySize, std::string(publicKey).c_str(), '\0') != 1) {
        return false;
    }
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, keyBytes, keySize), &EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    return key != nullptr && context != nullptr &&
           EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), module.last(kSignatureSize).data(), kSignatureSize, module.data(),
                            module.size() - kSignatureSize) == 1;
}

}  // namespace ZUroz
