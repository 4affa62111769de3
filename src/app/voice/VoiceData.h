#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "kernel/data/RuvoLong.h"
#include "runtime/core/Object.h"

namespace runtime {
class AudioClip;
}

namespace ZUroz {

constexpr int32_t kVoiceSampleRate = 16000;
constexpr int32_t kMaxVoiceSamples = 15 * kVoiceSampleRate;

/// The successor of a map id or a translate id. Neither 0 nor the largest int is ever used.
constexpr int32_t NextVoiceCounter(int32_t last) {
    return last >= std::numeric_limits<int32_t>::max() - 1 ? 1 : last + 1;
}

/// The sender of a received voice, as the scripts describe it.
struct CSSender {
    LightQz::RuvoLong objId = LightQz::RuvoLong::ZERO;
    std::string name{};
    int32_t job = 0, sex = 0, battleScore = 0, level = 0, transferLevel = 0, vipLevel = 0, titleId = 0;
};

/// A voice message that the server has announced.
struct VoiceReceiveData {
    LightQz::RuvoLong voiceId = LightQz::RuvoLong::ZERO;        // The server's id.
    int32_t voiceMapId = 0;                                     // The id by which this client addresses it.
    int32_t translateId = 0;                                    // Of the sender's speech-to-text request.
    LightQz::RuvoLong privateChatId = LightQz::RuvoLong::ZERO;  // Zero for a channel message.
    int32_t recordTime = 0;
    int32_t recordLen = kMaxVoiceSamples;      // The most samples to decode.
    std::optional<std::string> text;           // The recognised text.
    std::optional<std::vector<uint8_t>> data;  // The compressed voice, once the server has sent it.
    int32_t channel = 0;
    bool hasPlay = false;
    CSSender sender;
};

/// A recording of the player's own voice that is ready to be sent.
struct VoiceData {
    int32_t recordTime = 0;
    int32_t recordLen = 0;  // In samples.
    LightQz::RuvoLong privateChatId = LightQz::RuvoLong::ZERO;
    std::vector<uint8_t> compressData;
    std::vector<float> decompressClip, originalClip;
    int32_t translateId = 0;
    int32_t channelId = 0;
    int32_t trumptNum = 0;
    runtime::Ref<runtime::AudioClip> clip;
};

/// A speech-to-text request.
struct TranslateData {
    int32_t Id = 0;
    std::vector<uint8_t> data;  // PCM.
    // The main thread sets these three when the server's id of the voice is known.
    LightQz::RuvoLong voiceID = LightQz::RuvoLong::ZERO;
    LightQz::RuvoLong privateChatID = LightQz::RuvoLong::ZERO;
    int32_t channelId = 0;
    // The worker writes these three before it passes the request on.
    std::string translateTxt;
    std::string log;  // The answer of the service if it held no result.
    int32_t badAnswers = 0;
    bool hasSend = false;       // It has been delivered or dropped.
    int32_t waitingTime = 100;  // The delivery ticks for which a text still waits for its voice id.
};

}  // namespace ZUroz
