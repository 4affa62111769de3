/*
 * Plays any number of voices over a limited pool of OpenAL sources. Play, SetPaused and SetTime
 * lead to Resume, which fetches the decoded buffer and tries to take a source; UpdateAll then
 * moves the clock of each unpaused voice, ends or loops it, and hands sources to the waiting
 * voices that rank highest. Gain, pitch, loop and position are kept in the voice and copied to a
 * source only while it has one, so a voice can lose its source and get another at any time. The
 * voices share one table of raw pointers, which a voice enters in Play and leaves in Stop.
 */
#include "runtime/sound/Voice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundDevice.h"

namespace runtime {
namespace {

// Keeps 1 / attenuation finite: an attenuation of 0 gives a distance of about 1,000,000 and so a
// gain of about 0.000001.
constexpr float kMinAttenuation = 1e-6f;
constexpr float kMaxPitch = 16;
/// A voice takes the source of one with the same priority only if it is this much louder, so that two similar voices
/// do not take turns.
constexpr float kStealMargin = 1.5f;

struct VoiceTable {
    std::vector<Voice*> voices;  // all that are not stopped
    std::vector<ALuint> idleSources;
    int32_t usedSources = 0;
    int32_t limit = 64;
};

// The table is never destroyed, so a voice that dies during static destruction can still take
// itself off the list.
VoiceTable& Voices() {
    static auto& table = *new VoiceTable;
    return table;
}

/// Maps NaN to 0.
float ClampFromZero(float value, float max) {
    return value > 0 ? std::min(value, max) : 0;
}

bool SourceIsPlaying(ALuint source) {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

}  // namespace

void Voice::Play(std::shared_ptr<Sound> sound) {
    // A stopped voice skips Stop, which would set `time_` to 0 and lose the position given to
    // SetTime.
    if (!Stopped()) {
        Stop();
    }
    if (sound != nullptr) {
        sound_ = std::move(sound);
        Voices().voices.push_back(this);
        Resume();
    }
}

void Voice::Stop() {
    if (!Stopped()) {
        // The source lets go of the buffer before the voice does, because OpenAL refuses to delete
        // a buffer that is still attached to a source.
        ReturnSource();
        std::erase(Voices().voices, this);
        sound_ = nullptr;
        buffer_ = nullptr;
    }
    // Must come after ReturnSource, which may write the device's position to `time_`.
    time_ = 0;
    paused_ = false;
}

void Voice::SetPaused(bool paused) {
    if (Stopped() || paused == paused_) {
        return;
    }
    paused_ = paused;
    if (paused) {
        ReturnSource();
    } else {
        Resume();
    }
}

void Voice::SetTime(double seconds) {
    // Comes first because it overwrites `time_`. A playing voice then takes a source again at the
    // new position.
    ReturnSource();
    time_ = seconds > 0 && std::isfinite(seconds) ? seconds : 0;
    if (Playing()) {
        Resume();
    }
}

/// Continues from `time_`, audibly if the sound is decoded and a source is free.
void Voice::Resume() {
    // Time spent paused, stopped or waiting for the decoder is not counted: Advance calls Resume
    // in each update until the buffer is there, and each call moves this mark.
    advancedAt_ = Time::Real();
    if (buffer_ == nullptr) {
        buffer_ = sound_->Buffer();
        if (buffer_ == nullptr) {
            sound_->LoadAsync();
            return;
        }
        length_ = buffer_->Length();
    }
    if (WantsSource()) {
        TakeSource();
    }
}

void Voice::SetGain(float gain) {
    gain = ClampFromZero(gain, 1);
    if (std::exchange(gain_, gain) != gain && source_ != 0) {
        alSourcef(source_, AL_GAIN, gain);
    }
}

void Voice::SetPitch(float pitch) {
    pitch = ClampFromZero(pitch, kMaxPitch);
    if (std::exchange(pitch_, pitch) != pitch && source_ != 0) {
        alSourcef(source_, AL_PITCH, pitch);
    }
}

void Voice::SetLoop(bool loop) {
    if (std::exchange(loop_, loop) != loop && source_ != 0) {
        alSourcei(source_, AL_LOOPING, loop);
    }
}

void Voice::Place(Vec3 direction, float attenuation) {
    // OpenAL's default gain is 1 / distance. Placing the source at 1 / attenuation sets both values in one call.
    attenuation_ = ClampFromZero(attenuation, 1);
    const float distance = 1 / std::max(attenuation_, kMinAttenuation);
    const float length = Length(direction);
    Vec3 position;
    if (length > 1e-4f && std::isfinite(length)) {
        // OpenAL's listener looks along -z, hence the sign. The factor gives the vector the wanted
        // distance whatever its length was: (0, 0, 2) with an attenuation of 0.25 becomes (0, 0,
        // -4).
        position = Vec3{direction.x, direction.y, -direction.z} * (distance / length);
    } else if (attenuation_ < 1) {
        position.z = -distance;
    }
    const Vec3 before = std::exchange(position_, position);
    if (source_ != 0 && position != before) {
        alSource3f(source_, AL_POSITION, position.x, position.y, position.z);
        if ((position == Vec3()) != (before == Vec3())) {
            ApplySpatialMode();
        }
    }
}

// Needs a source and a buffer. A placed voice is spatialised even if it is stereo; an unplaced
// stereo one sends its channels straight to the matching outputs.
void Voice::ApplySpatialMode() const {
    const bool placed = position_ != Vec3();
    alSourcei(source_, AL_SOURCE_SPATIALIZE_SOFT, placed ? AL_TRUE : AL_AUTO_SOFT);
    ALint channels = 1;
    alGetBufferi(buffer_->Handle(), AL_CHANNELS, &channels);
    alSourcei(source_, AL_DIRECT_CHANNELS_SOFT, !placed && channels == 2);
}

// May leave `source_` at 0, when the device is closed, the limit is reached or no source can be
// made. The voice then keeps waiting, and UpdateAll tries again.
void Voice::TakeSource() {
    VoiceTable& table = Voices();
    if (!SoundDevice::IsOpen() || table.usedSources >= table.limit || buffer_->Handle() == 0) {
        return;
    }
    if (table.idleSources.empty()) {
        alGenSources(1, &source_);
        if (source_ == 0) {
            return;
        }
        alSourcei(source_, AL_SOURCE_RELATIVE, AL_TRUE);
    } else {
        source_ = table.idleSources.back();
        table.idleSources.pop_back();
    }
    ++table.usedSources;
    // A reused source still has the settings of its last voice, so all of them are written again.
    // The offset follows the buffer, to which it refers, and precedes the start.
    alSourcei(source_, AL_BUFFER, static_cast<ALint>(buffer_->Handle()));
    alSourcei(source_, AL_LOOPING, loop_);
    alSourcef(source_, AL_GAIN, gain_);
    alSourcef(source_, AL_PITCH, pitch_);
    alSource3f(source_, AL_POSITION, position_.x, position_.y, position_.z);
    ApplySpatialMode();
    alSourcef(source_, AL_SEC_OFFSET, static_cast<float>(time_));
    alSourcePlay(source_);
}

void Voice::ReturnSource() {
    if (source_ == 0) {
        return;
    }
    ALfloat offset = 0;
    alGetSourcef(source_, AL_SEC_OFFSET, &offset);
    // A source that has already finished reports 0, and the time kept by the clock then stands.
    if (offset > 0) {  // The device's position is more exact than the clock.
        time_ = offset;
    }
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
    Voices().idleSources.push_back(std::exchange(source_, 0));
    --Voices().usedSources;
}

void Voice::Advance(double now) {
    if (buffer_ == nullptr) {
        if (sound_->LoadState() == Sound::State::Failed) {
            Stop();
        } else {
            Resume();
        }
        return;
    }
    // With a pitch of 2, 0.016 s of real time move the voice by 0.032 s. A clock that steps back
    // counts as no time.
    time_ += std::max(now - std::exchange(advancedAt_, now), 0.0) * pitch_;
    if (time_ < length_) {
        return;
    }
    if (loop_ && length_ > 0) {
        time_ = std::fmod(time_, length_);
    } else if (source_ != 0 && SourceIsPlaying(source_)) {  // The device is a little behind the clock.
        // Holding the time at the end keeps the voice alive until the source falls silent; a later
        // update then stops it.
        time_ = length_;
    } else {
        Stop();
    }
}

bool Voice::Outranks(const Voice& other, float margin) const {
    const float level = gain_ * attenuation_, otherLevel = other.gain_ * other.attenuation_;
    // Priority decides only between two audible voices, and without the margin. Otherwise the
    // level does: with equal priority and a margin of 1.5, a level of 0.6 does not displace 0.5,
    // since it would need more than 0.75.
    if (priority_ != other.priority_ && level > 0 && otherLevel > 0) {
        return priority_ < other.priority_;
    }
    return level > otherLevel * margin;
}

void Voice::UpdateAll() {
    VoiceTable& table = Voices();
    const double now = Time::Real();
    bool anyWaiting = false;
    for (std::size_t i = table.voices.size(); i-- > 0;) {  // backwards, because a voice that ends leaves the list
        Voice& voice = *table.voices[i];
        if (!voice.paused_) {
            voice.Advance(now);
            anyWaiting = anyWaiting || voice.WantsSource();
        }
    }
    // Each round serves the best waiting voice, at the limit by taking the source of the worst one
    // that has any. The loop ends when nobody waits or the best one got nothing.
    while (anyWaiting && SoundDevice::IsOpen()) {
        Voice* best = nullptr;
        Voice* worst = nullptr;
        for (Voice* voice : table.voices) {
            if (voice->WantsSource() && (best == nullptr || voice->Outranks(*best, 1))) {
                best = voice;
            } else if (voice->source_ != 0 && (worst == nullptr || worst->Outranks(*voice, 1))) {
                worst = voice;
            }
        }
        if (best == nullptr) {
            return;
        }
        if (table.usedSources >= table.limit && worst != nullptr && best->Outranks(*worst, kStealMargin)) {
            worst->ReturnSource();
        }
        best->TakeSource();
        anyWaiting = best->source_ != 0;
    }
}

void Voice::SetAudibleLimit(int32_t count) {
    VoiceTable& table = Voices();
    table.limit = std::clamp(count, 0, SoundDevice::kMaxVoices);
    // Sources are taken in the order in which the voices started, not by rank. The next UpdateAll
    // gives the remaining ones to the most important voices.
    for (std::size_t i = 0; i < table.voices.size() && table.usedSources > table.limit; ++i) {
        table.voices[i]->ReturnSource();
    }
}

int32_t Voice::AudibleCount() {
    return Voices().usedSources;
}

void Voice::DeleteSources() {
    VoiceTable& table = Voices();
    // Returning them first puts every source in the idle list, which is then deleted as a whole.
    // The voices keep their time and can take new sources once a device is open.
    for (Voice* voice : table.voices) {
        voice->ReturnSource();
    }
    alDeleteSources(static_cast<ALsizei>(table.idleSources.size()), table.idleSources.data());
    table.idleSources.clear();
}

}  // namespace runtime
