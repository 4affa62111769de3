#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace runtime {

/// A recording from the microphone. It starts when it is constructed and ends at its maximum length. The microphone
/// delivers silence unless a test has set a signal.
class Recording {
public:
    /// Throws ArgumentError unless all three are positive.
    Recording(int32_t maxSeconds, int32_t channels, int32_t rate);

    /// The number of frames recorded so far.
    int64_t Position() const;
    /// Copies interleaved samples, starting at the sample with the index `first`. Samples outside the recorded range
    /// are 0.
    void Read(int64_t first, std::span<float> samples) const;
    int32_t Channels() const { return channels_; }

    /// For tests: the amplitude at a time since the start of the recording. Null restores the silence.
    static void SetSignal(std::function<float(double seconds)> signal);

private:
    double start_;
    int32_t maxSeconds_;
    int32_t channels_;
    int32_t rate_;
};

}  // namespace runtime
