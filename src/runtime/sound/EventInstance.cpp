/*
 * Runs one playback of an event on a voice, or switches a snapshot on if the description has no
 * sound. `Start` sets gain and position before the voice plays, and `Update` then follows the
 * position and carries out a fade that `Stop` began. A snapshot makes no sound itself, but changes
 * the VCA gains of the instances.
 */
#include "runtime/sound/EventInstance.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/sound/EventSystem.h"

namespace runtime {

// The description must not be null. `is3D_` reads the member, which is declared first and so
// already set, not the parameter that was moved from.
EventInstance::EventInstance(std::shared_ptr<const EventDescription> description)
    : description_(std::move(description)), is3D_(description_->is3D) {
    voice_.SetLoop(description_->loop);
}

void EventInstance::Start() {
    if (!valid_) {
        return;
    }
    if (description_->sound == nullptr) {
        snapshotActive_ = true;
        EventSystem::ApplyVcaGains();
        return;
    }
    stopping_ = false;
    fade_ = 1;
    vcaGain_ = EventSystem::VcaGain(description_->vca);
    ApplyGain();
    ApplyPosition();
    voice_.Play(description_->sound);
    // This follows `Play` so that a paused instance or bus also holds the new playback.
    ApplyPause();
}

void EventInstance::Stop(bool allowFadeOut) {
    if (snapshotActive_) {
        snapshotActive_ = false;
        EventSystem::ApplyVcaGains();
    } else if (allowFadeOut && description_->fadeOut > 0 && voice_.Playing()) {
        stopping_ = true;
    } else {
        stopping_ = false;
        voice_.Stop();
    }
}

void EventInstance::Invalidate() {
    // The gains of other instances are not recomputed here; `EventSystem::ReleaseAllInstances`
    // does that for a snapshot.
    valid_ = snapshotActive_ = stopping_ = false;
    voice_.Stop();
}

void EventInstance::SetPaused(bool paused) {
    paused_ = paused;
    ApplyPause();
}

int32_t EventInstance::TimelinePosition() const {
    return ToInt(voice_.Time() * 1000 + 1e-6);  // The offset makes a position read back as it was set.
}

void EventInstance::SetVolume(float volume) {
    volume_ = volume;
    ApplyGain();
}

void EventInstance::Update(float seconds) {
    if (!voice_.Playing()) {
        return;
    }
    ApplyPosition();
    if (stopping_) {
        // `Stop` starts a fade only for a positive time, so this never divides by 0. With 0.5 s, a
        // step of 0.1 s takes off 0.2.
        fade_ -= seconds / description_->fadeOut;
        if (fade_ > 0) {
            ApplyGain();
        } else {
            Stop(false);
        }
    }
}

void EventInstance::ApplyGain() {
    voice_.SetGain(std::min(description_->volume, 1.0f) * volume_ * vcaGain_ * fade_);
}

void EventInstance::ApplyPause() {
    voice_.SetPaused(paused_ || EventSystem::IsBusPaused(description_->bus));
}

void EventInstance::ApplyPosition() {
    if (is3D_) {
        const Vec3 offset = EventSystem::Listener().ToLocal(position);
        // This carries the part of the event volume that `ApplyGain` cuts off: a volume of 2 gives
        // a gain factor of 1 there and 2 here.
        voice_.Place(offset, std::max(description_->volume, 1.0f) *
                                 LogarithmicRollOff(Length(offset), minDistance, maxDistance));
    }
}

}  // namespace runtime
