#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace runtime {
class AudioClip;
}

namespace ZUroz {

/// Converts voice samples, which are mono at 16000 samples per second, to and from the compressed form of chat messages
/// and to the PCM of the speech service. Compressed voice is one bit stream of Speex wideband frames, without a header.
/// Main thread only, because all calls share one encoder and one decoder.
class VoiceUtil {
public:
    /// Encodes the first `cutlen` samples of the clip. The last frame is padded with silence.
    static std::vector<uint8_t> SpeexCompress(const runtime::AudioClip& clip, int32_t cutlen);
    /// Encodes all samples and sets them to 0.
    static std::vector<uint8_t> SpeexCompress(std::span<float> input);
    /// Stops after `len` samples, at the end of the data or at a damaged frame.
    static std::vector<float> SpeexDecompress(std::span<const uint8_t> data, int32_t len);

    // PCM is 16-bit little-endian.
    /// The clip is cut, or padded with zeros, to `cutlen` samples.
    static std::vector<uint8_t> EncodeToPCM(const runtime::AudioClip& clip, int32_t cutlen) {
        return GetData16(clip, cutlen);
    }
    static std::vector<uint8_t> GetData16(const runtime::AudioClip& clip, int32_t cutlen);
    /// Converts all samples and sets them to 0.
    static std::vector<uint8_t> EncodeToPCM(std::span<float> clip);

    static std::vector<int16_t> ToShortArray(std::span<const float> input);
    /// The result is as long as the input, and is 0 after its first `len` values.
    static std::vector<float> ToFloatArray(std::span<const int16_t> input, int32_t len);
    /// The interleaved samples, or nothing without a clip.
    static std::optional<std::vector<float>> F_GetClipData(const runtime::AudioClip* clip);
    /// Unsigned 8-bit samples, in which silence is 127.
    static std::vector<uint8_t> AudioClipToBytes(const runtime::AudioClip& clip);
};

}  // namespace ZUroz
