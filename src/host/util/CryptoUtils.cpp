/*
 * Restores scrambled data in two steps: the marker at the start decides which key applies, and
 * Scramble then undoes the transform with that key. DecryptSimple passes marked data on to
 * DecryptByPrivateKey, and both end in Unscramble, which turns an empty key into a logged error
 * before Scramble could throw.
 */
#include "host/util/CryptoUtils.h"

#include <algorithm>
#include <string>

#include "host/config/BuildConfig.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

namespace ZUroz {
namespace {

std::optional<std::vector<uint8_t>> Unscramble(std::vector<uint8_t> bytes, std::string_view key, const char* keyName) {
    if (key.empty()) {
        runtime::Log::Error(std::string("Scrambled data cannot be restored: the build configuration has no ") +
                            keyName);
        return std::nullopt;
    }
    CryptoUtils::Scramble(bytes, key);
    return bytes;
}

}  // namespace

bool CryptoUtils::ContainPrivateKeyHead(std::span<const uint8_t> bytes) {
    // The size test must come first, since std::equal reads seven bytes from the data.
    return bytes.size() >= privateKeyHead.size() &&
           std::equal(privateKeyHead.begin(), privateKeyHead.end(), bytes.begin());
}

std::optional<std::vector<uint8_t>> CryptoUtils::DecryptByPrivateKey(std::vector<uint8_t> bytes) {
    if (!ContainPrivateKeyHead(bytes)) {
        return bytes;
    }
    // The marker goes first because the transform counts positions from the first byte behind it.
    bytes.erase(bytes.begin(), bytes.begin() + privateKeyHead.size());
    return Unscramble(std::move(bytes), BuildConfig::splite_packreskey.value_or(""), "splite_packreskey");
}

std::optional<std::vector<uint8_t>> CryptoUtils::DecryptSimple(std::vector<uint8_t> bytes) {
    if (ContainPrivateKeyHead(bytes)) {
        return DecryptByPrivateKey(std::move(bytes));
    }
    return Unscramble(std::move(bytes), BuildConfig::publicKey, "publicKey");
}

// XOR with the same key bytes is its own inverse, so a second call with the same key restores the
// data.
void CryptoUtils::Scramble(std::span<uint8_t> bytes, std::string_view key) {
    if (key.empty()) {
        throw runtime::ArgumentError("Data cannot be scrambled with an empty key.");
    }
    // Only bytes at even positions change. `k` follows the position modulo the key's length without a division.
    const std::size_t step = 2 % key.size();
    // With a key of three characters, positions 0, 2, 4 and 6 use key characters 0, 2, 1 and 0.
    // Both `k` and `step` are below the key's length, so one subtraction is enough.
    for (std::size_t i = 0, k = 0; i < bytes.size(); i += 2) {
        bytes[i] ^= static_cast<uint8_t>(key[k]);
        k += step;
        if (k >= key.size()) {
            k -= key.size();
        }
    }
}

}  // namespace ZUroz
