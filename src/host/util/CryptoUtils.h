#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace ZUroz {

/// Restores scrambled Lua files and the built-in Lua package, for the Lua loader and the start-up steps. Both keys come
/// from the build configuration; when the key that is needed is empty, an error is logged and nothing is returned. The
/// result is not checked: a wrong key gives garbled bytes.
class CryptoUtils {
public:
    /// The marker at the start of data that is scrambled with `BuildConfig::splite_packreskey`.
    static constexpr std::array<uint8_t, 7> privateKeyHead = {0x89, 'Q', 'z', 'K', 'e', 'y', 0x1A};

    static bool ContainPrivateKeyHead(std::span<const uint8_t> bytes);
    /// Removes the marker and restores the rest. Data without the marker is returned unchanged.
    static std::optional<std::vector<uint8_t>> DecryptByPrivateKey(std::vector<uint8_t> bytes);
    /// The same for marked data. Data without the marker is restored with `BuildConfig::publicKey`.
    static std::optional<std::vector<uint8_t>> DecryptSimple(std::vector<uint8_t> bytes);

    /// The transform itself, which both scrambles and restores. Throws ArgumentError for an empty key.
    static void Scramble(std::span<uint8_t> bytes, std::string_view key);
};

}  // namespace ZUroz
