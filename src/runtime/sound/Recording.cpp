/*
 * Simulates a microphone from the clock: no samples are stored, and both the position and the
 * sample values are computed when asked for. Read gets each amplitude from one signal function
 * shared by all recordings.
 */
#include "runtime/sound/Recording.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"

namespace runtime {
namespace {

std::function<float(double)>& MicrophoneSignal() {
    static std::function<float(double)> signal;
    return signal;
}

}  // namespace

Recording::Recording(int32_t maxSeconds, int32_t channels, int32_t rate)
    : start_(Time::Real()), maxSeconds_(maxSeconds), channels_(channels), rate_(rate) {
    if (maxSeconds <= 0 || channels <= 0 || rate <= 0) {
        throw ArgumentError("The length, channel count and sample rate of a recording must be positive!");
    }
}

int64_t Recording::Position() const {
    return std::llround(std::clamp<double>(Time::Real() - start_, 0, maxSeconds_) * rate_);
}

void Recording::Read(int64_t first, std::span<float> samples) const {
    const std::function<float(double)>& signal = MicrophoneSignal();
    const int64_t recorded = Position();
    for (float& sample : samples) {
        // All channels of a frame get the same value: with 2 channels, samples 6 and 7 both belong
        // to frame 3. The division truncates towards zero, so -1 / 2 would also give frame 0,
        // which is why the next line tests `first` itself.
        const int64_t frame = first / channels_;
        sample = signal && first >= 0 && frame < recorded ? signal(static_cast<double>(frame) / rate_) : 0;
        ++first;
    }
}

void Recording::SetSignal(std::function<float(double)> signal) {
    MicrophoneSignal() = std::move(signal);
}

}  // namespace runtime
