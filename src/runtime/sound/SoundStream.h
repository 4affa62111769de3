#pragma once

#include <cstdint>
#include <span>

namespace runtime {

/// Plays stereo samples that arrive in blocks, such as the sound track of a video. Without a device it drops them.
/// Main thread only.
class SoundStream {
public:
    SoundStream() = default;
    ~SoundStream() { Clear(); }
    SoundStream(const SoundStream&) = delete;
    SoundStream& operator=(const SoundStream&) = delete;

    /// Appends interleaved 16-bit stereo samples and plays. The rate must stay the same until `Clear`.
    void Push(std::span<const uint8_t> samples, int32_t rate);
    void SetPaused(bool paused);
    void SetGain(float gain);
    /// Stops and drops the queued samples.
    void Clear();

private:
    bool HasSource() const;
    void DeletePlayedBuffers();

    uint32_t source_ = 0;
    int32_t device_ = 0;  // the `SoundDevice::Generation` that the source belongs to
    float gain_ = 1;
};

}  // namespace runtime
