/*
 * Converts voices between float samples, 16-bit PCM and Speex frames. Compression goes through
 * `ToShortArray` and `EncodeFrames`, and `SpeexDecompress` is the way back through `ToFloatArray`.
 * One encoder and one decoder are created on first use and shared by all calls, so each is reset
 * before a voice, and calls that use the same one must not overlap.
 */
#include "app/voice/VoiceUtil.h"

#include <speex/speex.h>

#include <algorithm>
#include <array>
#include <memory>

#include "runtime/core/Numbers.h"
#include "runtime/sound/AudioClip.h"

namespace ZUroz {
namespace {

// The frame length of Speex's wideband mode: 320 samples at 16000 Hz are 20 ms. It must change
// together with the mode chosen below.
constexpr std::size_t kSpeexFrameSize = 320;
constexpr float kShortScale = 32767;

using SpeexState = std::unique_ptr<void, void (*)(void*)>;

void* m_SpeexEnc() {
    static const SpeexState encoder = [] {
        SpeexState state(speex_encoder_init(speex_lib_get_mode(SPEEX_MODEID_WB)), &speex_encoder_destroy);
        spx_int32_t quality = 2;
        speex_encoder_ctl(state.get(), SPEEX_SET_QUALITY, &quality);
        return state;
    }();
    return encoder.get();
}

void* m_SpeexDec() {
    static const SpeexState decoder = [] {
        SpeexState state(speex_decoder_init(speex_lib_get_mode(SPEEX_MODEID_WB)), &speex_decoder_destroy);
        spx_int32_t enhance = 1;
        speex_decoder_ctl(state.get(), SPEEX_SET_ENH, &enhance);
        return state;
    }();
    return decoder.get();
}

// Ties the bit buffer to a scope, so that it is released even if a vector allocation throws.
struct BitStream : SpeexBits {
    BitStream() { speex_bits_init(this); }
    ~BitStream() { speex_bits_destroy(this); }
    BitStream(const BitStream&) = delete;
    BitStream& operator=(const BitStream&) = delete;
};

std::vector<uint8_t> EncodeFrames(std::vector<int16_t> samples) {
    // The codec takes whole frames only, so the end is padded with silence: 700 samples become
    // 960, or 3 frames.
    samples.resize((samples.size() + kSpeexFrameSize - 1) / kSpeexFrameSize * kSpeexFrameSize);
    speex_encoder_ctl(m_SpeexEnc(), SPEEX_RESET_STATE, nullptr);
    BitStream bits;
    // The frames follow one another in a single bit stream without lengths between them, so the
    // decoder has to read them from the start in the same mode.
    for (std::size_t first = 0; first < samples.size(); first += kSpeexFrameSize) {
        speex_encode_int(m_SpeexEnc(), &samples[first], &bits);
    }
    std::vector<uint8_t> bytes(speex_bits_nbytes(&bits));
    speex_bits_write(&bits, reinterpret_cast<char*>(bytes.data()), static_cast<int>(bytes.size()));
    return bytes;
}

std::vector<float> CutClip(const runtime::AudioClip& clip, int32_t length) {
    if (length < 0) {
        throw runtime::ArgumentError("The number of samples is negative!");
    }
    std::vector<float> samples = *VoiceUtil::F_GetClipData(&clip);
    // This cuts or pads: a clip of 1000 samples with a length of 1600 gains 600 zeros, and a clip
    // without sound becomes silence.
    samples.resize(length);
    return samples;
}

}  // namespace

std::vector<uint8_t> VoiceUtil::SpeexCompress(const runtime::AudioClip& clip, int32_t cutlen) {
    return EncodeFrames(ToShortArray(CutClip(clip, cutlen)));
}

std::vector<uint8_t> VoiceUtil::SpeexCompress(std::span<float> input) {
    // The conversion must come before the caller's samples are overwritten with silence.
    std::vector<int16_t> samples = ToShortArray(input);
    std::ranges::fill(input, 0.0f);
    return EncodeFrames(std::move(samples));
}

std::vector<float> VoiceUtil::SpeexDecompress(std::span<const uint8_t> data, int32_t len) {
    if (data.empty()) {
        return {};
    }
    // The end of one player's voice must not carry over into the next one.
    speex_decoder_ctl(m_SpeexDec(), SPEEX_RESET_STATE, nullptr);
    BitStream bits;
    // The codec counts bits in an int. This many bytes are hours of speech.
    const auto size = static_cast<int>(std::min<std::size_t>(data.size(), 1 << 24));
    speex_bits_read_from(&bits, reinterpret_cast<const char*>(data.data()), size);
    std::vector<int16_t> samples;
    std::array<int16_t, kSpeexFrameSize> frame;
    // Decoding ends at `len` samples, at the end of the stream or at a decoding error. A frame
    // that read past the last bit is discarded.
    while (std::ssize(samples) < len && speex_decode_int(m_SpeexDec(), &bits, frame.data()) == 0 &&
           speex_bits_remaining(&bits) >= 0) {
        // The last frame is cut to fit. With a `len` of 700, two frames give 640 samples and the
        // third adds 60.
        samples.insert(samples.end(), frame.begin(), frame.begin() + std::min(frame.size(), len - samples.size()));
    }
    return ToFloatArray(samples, static_cast<int32_t>(samples.size()));
}

std::vector<uint8_t> VoiceUtil::GetData16(const runtime::AudioClip& clip, int32_t cutlen) {
    // `EncodeToPCM` zeroes its input, which here is only this local copy and not the clip.
    std::vector<float> samples = CutClip(clip, cutlen);
    return EncodeToPCM(samples);
}

std::vector<uint8_t> VoiceUtil::EncodeToPCM(std::span<float> clip) {
    std::vector<uint8_t> bytes;
    bytes.reserve(2 * clip.size());
    for (const int16_t sample : ToShortArray(clip)) {
        // The low byte comes first, so a sample of 300 (0x012C) is written as 0x2C, 0x01.
        bytes.push_back(static_cast<uint8_t>(sample));
        bytes.push_back(static_cast<uint8_t>(sample >> 8));
    }
    std::ranges::fill(clip, 0.0f);
    return bytes;
}

std::vector<int16_t> VoiceUtil::ToShortArray(std::span<const float> input) {
    std::vector<int16_t> output(input.size());
    std::ranges::transform(input, output.begin(), [](float sample) {
        // Without the clamp a sample that is too loud would wrap round: 1.5 scales to 49150, which
        // would turn into -16386 instead of 32767.
        return static_cast<int16_t>(std::clamp(runtime::ToInt(sample * kShortScale), -32768, 32767));
    });
    return output;
}

std::vector<float> VoiceUtil::ToFloatArray(std::span<const int16_t> input, int32_t len) {
    if (len > std::ssize(input)) {
        throw runtime::IndexError();
    }
    // The result has the length of `input`, and whatever lies beyond `len` stays 0.
    std::vector<float> output(input.size());
    for (int32_t i = 0; i < len; ++i) {
        output[i] = input[i] / kShortScale;
    }
    return output;
}

// Nothing is returned for a null clip, but an empty vector for a clip without a sound. Callers
// that pass an address can therefore dereference the result.
std::optional<std::vector<float>> VoiceUtil::F_GetClipData(const runtime::AudioClip* clip) {
    if (clip == nullptr) {
        return std::nullopt;
    }
    return clip->GetSound() != nullptr ? clip->GetSound()->ReadSamples() : std::vector<float>();
}

std::vector<uint8_t> VoiceUtil::AudioClipToBytes(const runtime::AudioClip& clip) {
    const std::vector<float> samples = *F_GetClipData(&clip);
    std::vector<uint8_t> bytes(samples.size());
    std::ranges::transform(samples, bytes.begin(), [](float sample) {
        // Silence becomes 127 and 1.0 becomes 255. The clamp is needed even for -1.0, which would
        // give -1.
        return static_cast<uint8_t>(std::clamp(runtime::RoundToInt(sample * 128) + 127, 0, 255));
    });
    return bytes;
}

}  // namespace ZUroz
