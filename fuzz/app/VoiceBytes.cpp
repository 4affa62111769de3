// The compressed voice of another player. The limit is low so that inputs reach it.

#include <cstdlib>

#include "app/voice/VoiceUtil.h"
#include "fuzz/Driver.h"

static const FuzzTarget voiceBytesTarget("VoiceBytes", [](std::span<const uint8_t> bytes) {
    constexpr int32_t kLimit = 1000;
    if (std::ssize(ZUroz::VoiceUtil::SpeexDecompress(bytes, kLimit)) > kLimit) {
        std::abort();
    }
});
