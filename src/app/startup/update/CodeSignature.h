#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace ZUroz {

/// Checks the signature of a code module for `DllHotLoaderStep`. The last 64 bytes of a module are the Ed25519
/// signature of all bytes before them.
class CodeSignature {
public:
    /// The key has 64 hexadecimal digits. With any other key, the empty one included, every module fails.
    static bool Verify(std::span<const uint8_t> module, std::string_view publicKey);
};

}  // namespace ZUroz
