#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

class RuvoStream;

/// The ids of the scrambler's keys, one byte each.
class ResourceDecryptEncryptIdStream : public LeakTracker {
public:
    static constexpr std::array<uint32_t, 8> s_forConstructBuffer{};

    ResourceDecryptEncryptIdStream() {
        for (const uint32_t word : s_forConstructBuffer) {
            s_defaultBuffer.push_back(static_cast<uint8_t>(word));
        }
    }

    std::vector<uint8_t> s_defaultBuffer;
};

/// Encryption hooks for resources that are flagged as encrypted. Such resources are stored unencrypted, so every
/// operation leaves the stream unchanged.
struct ResourceDecrypt {
    static constexpr int32_t s_oneBytes = 0, s_muchBytes = 0, s_maxBytes = 0, s_maxShifti = 0, s_key = 0;
    static inline ResourceDecryptEncryptIdStream* s_encryptIdStream = nullptr;

    static void Encrypt(RuvoStream& /*buffer*/) {}
    static void EncryptProvideIDStream(RuvoStream& /*buffer*/, RuvoStream& /*idStream*/) {}
    static void Decrypt(RuvoStream& /*ls*/) {}
    static void DecryptProvideIDStream(RuvoStream& /*ls*/, RuvoStream& /*idStream*/) {}
    static void _Working(uint32_t /*key*/, RuvoStream& /*buffer*/, int32_t /*ioffset*/) {}
};

}  // namespace LightQz
