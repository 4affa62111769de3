#pragma once

#include <cstdint>
#include <span>

namespace runtime {

/// The OpenAL device through which all voices and streams play. While none is open, they are silent but keep time.
/// Main thread only.
class SoundDevice {
public:
    /// The most voices that can be audible at once.
    static constexpr int32_t kMaxVoices = 256;

    /// Opens the default output. If there is none, it logs a warning and returns false.
    static bool Open();
    /// For tests: opens a stereo device that produces samples only when `Render` asks for them.
    static void OpenLoopback(int32_t rate);
    static void Close();
    static bool IsOpen();
    /// Changes whenever a device is closed. OpenAL handles of an earlier generation are invalid.
    static int32_t Generation();

    /// Asks the output to mix at this sample rate. A loopback device keeps its own.
    static void SetRate(int32_t rate);
    /// A suspended output does no work, as suits an application in the background.
    static void SetSuspended(bool suspended);
    /// Fills `samples` with the next interleaved stereo frames of the loopback device.
    static void Render(std::span<float> samples);
};

}  // namespace runtime
