/*
 * Owns the one OpenAL device and context that the process plays through, either a real output or a
 * loopback device for tests. Both ways of opening close the previous device first and then go
 * through UseDevice. Closing raises a generation number, by which holders of OpenAL handles notice
 * that theirs have become invalid.
 */
#include "runtime/sound/SoundDevice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <utility>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/sound/Voice.h"

namespace runtime {
namespace {

constexpr int32_t kMaxSoundStreams = 16;

struct OpenDevice {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    bool loopback = false;
};
constinit OpenDevice openDevice;
// Starts at 1, so that the initial 0 in buffers and streams matches no device.
constinit int32_t deviceGeneration = 1;

/// Completes a list of context attributes.
std::vector<ALCint> WithSourceCounts(std::vector<ALCint> attributes) {
    // The final 0 ends the list for OpenAL, so callers pass their pairs without one.
    attributes.insert(attributes.end(),
                      {ALC_MONO_SOURCES, SoundDevice::kMaxVoices, ALC_STEREO_SOURCES, kMaxSoundStreams, 0});
    return attributes;
}

bool UseDevice(ALCdevice* device, std::vector<ALCint> attributes, bool loopback) {
    if (device == nullptr) {
        return false;
    }
    ALCcontext* context = alcCreateContext(device, WithSourceCounts(std::move(attributes)).data());
    if (context == nullptr) {
        // This function takes over the device, so it must also close it on failure.
        alcCloseDevice(device);
        return false;
    }
    alcMakeContextCurrent(context);
    openDevice = {device, context, loopback};
    return true;
}

}  // namespace

bool SoundDevice::Open() {
    Close();
    if (!UseDevice(alcOpenDevice(nullptr), {}, false)) {
        Log::Warning("There is no sound device, so nothing will be heard.");
    }
    return IsOpen();
}

void SoundDevice::OpenLoopback(int32_t rate) {
    Close();
    if (!UseDevice(
            alcLoopbackOpenDeviceSOFT(nullptr),
            {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, rate},
            true)) {
        throw IoError("The loopback sound device cannot be opened.");
    }
}

void SoundDevice::Close() {
    if (!IsOpen()) {
        return;
    }
    // The order matters: the sources are deleted while their context is still current, and the
    // context is released before it is destroyed. The device can be closed only after its context
    // is gone.
    Voice::DeleteSources();
    const OpenDevice closing = std::exchange(openDevice, {});
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(closing.context);
    alcCloseDevice(closing.device);
    ++deviceGeneration;
}

bool SoundDevice::IsOpen() {
    return openDevice.device != nullptr;
}

int32_t SoundDevice::Generation() {
    return deviceGeneration;
}

void SoundDevice::SetRate(int32_t rate) {
    if (!IsOpen() || openDevice.loopback) {
        return;
    }
    ALCint current = 0;
    alcGetIntegerv(openDevice.device, ALC_FREQUENCY, 1, &current);
    // A reset reconfigures the running output, so it is skipped if the rate already fits. It takes
    // a complete new attribute list, hence the source counts are passed again.
    if (current != rate) {
        alcResetDeviceSOFT(openDevice.device, WithSourceCounts({ALC_FREQUENCY, rate}).data());
    }
}

void SoundDevice::SetSuspended(bool suspended) {
    if (IsOpen() && !openDevice.loopback) {
        (suspended ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(openDevice.device);
    }
}

void SoundDevice::Render(std::span<float> samples) {
    // This also throws while no device is open, because the flag is then false.
    if (!openDevice.loopback) {
        throw NotSupportedError("Only a loopback device renders on request.");
    }
    // OpenAL counts frames here: 1024 floats are 512 stereo frames.
    alcRenderSamplesSOFT(openDevice.device, samples.data(), static_cast<ALCsizei>(samples.size() / 2));
}

}  // namespace runtime
