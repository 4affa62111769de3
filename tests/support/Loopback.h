#pragma once

#include <cmath>
#include <functional>
#include <vector>

#include "runtime/sound/SoundDevice.h"
#include "runtime/sound/Voice.h"

/// What came out of the sound device during some time.
struct Heard {
    float left = 0, right = 0;  // root mean square
    float frequency = 0;        // from the zero crossings, so it means something only for a single tone

    float Level() const { return (left + right) / 2; }
    bool Silent() const { return Level() < 1e-4f; }
};

/// Opens the loopback device for a test, and listens to it while the test's frames run.
class Loopback {
public:
    static constexpr int kRate = 48000;
    static constexpr double kFrameSeconds = 0.02;

    /// `frame` runs one frame of 0.02 s.
    explicit Loopback(std::function<void()> frame) : frame_(std::move(frame)) {
        runtime::SoundDevice::OpenLoopback(kRate);
    }
    ~Loopback() {
        runtime::SoundDevice::Close();
        runtime::Voice::SetAudibleLimit(64);
    }

    /// Runs a few frames first, in which changes of the volume settle.
    Heard Listen(double seconds = 0.2) {
        Record(2 * kFrameSeconds);
        return Record(seconds);
    }

    Heard Record(double seconds) {
        std::vector<float> block(static_cast<std::size_t>(2 * kRate * kFrameSeconds));
        double squares[2] = {}, crossings = 0, count = 0;
        bool positive = false;
        for (long i = std::lround(seconds / kFrameSeconds); i > 0; --i) {
            runtime::SoundDevice::Render(block);
            frame_();
            for (std::size_t j = 0; j < block.size(); j += 2, ++count) {
                squares[0] += block[j] * block[j];
                squares[1] += block[j + 1] * block[j + 1];
                if (const float sum = block[j] + block[j + 1]; std::abs(sum) > 1e-3f && (sum > 0) != positive) {
                    positive = !positive;
                    ++crossings;
                }
            }
        }
        return {static_cast<float>(std::sqrt(squares[0] / count)), static_cast<float>(std::sqrt(squares[1] / count)),
                static_cast<float>(crossings / 2 / (count / kRate))};
    }

private:
    std::function<void()> frame_;
};
