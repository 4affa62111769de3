/*
 * Feeds blocks of samples to one OpenAL source through its buffer queue. Push creates the source
 * when needed, removes the buffers already played, appends the new block and starts playback if it
 * is not running. A source from a closed device counts as absent, so the next Push creates
 * another.
 */
#include "runtime/sound/SoundStream.h"

#include <AL/al.h>

#include <algorithm>
#include <utility>

#include "runtime/sound/SoundDevice.h"

namespace runtime {

bool SoundStream::HasSource() const {
    return source_ != 0 && device_ == SoundDevice::Generation();
}

void SoundStream::Push(std::span<const uint8_t> samples, int32_t rate) {
    if (!SoundDevice::IsOpen() || samples.empty()) {
        return;
    }
    if (!HasSource()) {
        // A failed call leaves the variable as it was, so an old number would look like success.
        source_ = 0;
        alGenSources(1, &source_);
        if (source_ == 0) {
            return;
        }
        device_ = SoundDevice::Generation();
        // The gain may have been set before there was a source, or on one that is gone.
        alSourcef(source_, AL_GAIN, gain_);
    }
    DeletePlayedBuffers();
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), static_cast<ALsizei>(samples.size()), rate);
    alSourceQueueBuffers(source_, 1, &buffer);
    ALint state = AL_STOPPED;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING) {  // This is the first block, or the queue has run empty.
        alSourcePlay(source_);
    }
}

void SoundStream::SetPaused(bool paused) {
    if (!HasSource()) {
        return;
    }
    ALint state = AL_STOPPED;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    if (paused) {
        // Only a paused source is resumed. Playing a stopped one would repeat the buffers still in
        // its queue.
        alSourcePause(source_);
    } else if (state == AL_PAUSED) {
        alSourcePlay(source_);
    }
}

void SoundStream::SetGain(float gain) {
    // Negative values and NaN become 0, and 1.5 becomes 1.
    gain = gain > 0 ? std::min(gain, 1.0f) : 0;
    if (std::exchange(gain_, gain) != gain && HasSource()) {
        alSourcef(source_, AL_GAIN, gain);
    }
}

void SoundStream::Clear() {
    if (HasSource()) {
        alSourceStop(source_);  // This marks all buffers as played.
        DeletePlayedBuffers();
        alDeleteSources(1, &source_);
    }
    source_ = 0;
}

void SoundStream::DeletePlayedBuffers() {
    ALint played = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) {
        ALuint buffer = 0;
        // OpenAL refuses to delete a buffer that is still queued, so each is unqueued first, the
        // oldest one leading.
        alSourceUnqueueBuffers(source_, 1, &buffer);
        alDeleteBuffers(1, &buffer);
    }
}

}  // namespace runtime
