/*
 * Mixes the animations of several tracks into one skeleton pose. Setting an animation, or adding
 * one to an idle track, starts an entry at once, while further ones wait in the track's queue.
 * `Update` moves the times on, starts a queued entry that is due and drops hidden ones; `Apply`
 * then blends what is left, from the lowest track to the highest. A track with queued entries
 * always has a playing one, and `Update` relies on that when it reads the last.
 */
#include "runtime/skeleton/SkeletonState.h"

#include <algorithm>
#include <cmath>

namespace runtime {
namespace {

/// More entries than these would hardly show, so the oldest stops fading out.
constexpr std::size_t kMostMixedEntries = 4;

// The weight rises from 0 to 1: 0.05 s into a mix of 0.2 s gives 0.25. A mix duration of 0 gives 1
// at once and never reaches the division.
float MixWeight(const TrackEntry& entry) {
    return entry.mixTime < entry.mixDuration ? static_cast<float>(entry.mixTime / entry.mixDuration) : 1;
}

// A loop of 2 s at track time 5 ends its pass at 6. A single run that is already over ends now
// rather than in the past: at track time 3 of 2 s the result is 3.
double EndOfPass(const TrackEntry& entry) {
    const float duration = entry.Duration();
    return entry.loop && duration > 0 ? duration * (1 + std::floor(entry.trackTime / duration))
                                      : std::max<double>(duration, entry.trackTime);
}

void WriteEntry(TrackEntry& entry, std::span<BonePose> pose) {
    if (entry.animation == nullptr) {
        return;
    }
    const float time = WrapTime(entry.trackTime, entry.Duration(), entry.loop ? WrapMode::Loop : WrapMode::Once);
    int32_t* segment = entry.segments.data();
    for (const SkeletonData::BoneCurve& curve : entry.animation->curves) {
        // `NewEntry` sized the segments from these same curves, so both advance in step.
        pose[curve.bone].*curve.channel = curve.curve.At(time, *segment++);
    }
}

void BlendBone(BonePose& pose, const BonePose& target, float weight) {
    pose.x += (target.x - pose.x) * weight;
    pose.y += (target.y - pose.y) * weight;
    // The remainder turns the short way round: from 170 to -170 the difference is 20, not -340.
    pose.rotation += std::remainder(target.rotation - pose.rotation, 360.0f) * weight;
    pose.scaleX += (target.scaleX - pose.scaleX) * weight;
    pose.scaleY += (target.scaleY - pose.scaleY) * weight;
}

}  // namespace

SkeletonState::SkeletonState(SkeletonDataAsset* asset)
    : asset_(asset), data_(asset != nullptr ? asset->Data() : std::make_shared<const SkeletonData>()) {}

SkeletonState::Track& SkeletonState::TrackAt(std::size_t index) {
    tracks_.resize(std::max(tracks_.size(), index + 1));
    return tracks_[index];
}

std::shared_ptr<TrackEntry> SkeletonState::Current(std::size_t track) const {
    return track < tracks_.size() && !tracks_[track].playing.empty() ? tracks_[track].playing.back() : nullptr;
}

std::shared_ptr<TrackEntry> SkeletonState::NewEntry(std::string_view name, bool loop,
                                                    const TrackEntry* previous) const {
    auto entry = std::make_shared<TrackEntry>();
    entry->loop = loop;
    entry->animation = data_->FindAnimation(name);
    entry->segments.resize(entry->animation != nullptr ? entry->animation->curves.size() : 0);
    // Without a known animation to come from, the mix duration stays 0 and the entry takes over at
    // once.
    if (previous != nullptr && previous->animation != nullptr && asset_) {
        entry->mixDuration = asset_->MixDuration(previous->animation->name, name);
    }
    return entry;
}

void SkeletonState::Start(Track& track, std::shared_ptr<TrackEntry> entry) {
    // The second oldest then becomes the base, which `Apply` writes at full weight.
    if (track.playing.size() == kMostMixedEntries) {
        track.playing.erase(track.playing.begin());
    }
    track.playing.push_back(std::move(entry));
}

std::shared_ptr<TrackEntry> SkeletonState::SetAnimation(std::size_t track, std::string_view name, bool loop) {
    std::shared_ptr<TrackEntry> entry = NewEntry(name, loop, Current(track).get());
    TrackAt(track).queued.clear();
    Start(tracks_[track], entry);
    return entry;
}

std::shared_ptr<TrackEntry> SkeletonState::AddAnimation(std::size_t track, std::string_view name, bool loop,
                                                        float delay) {
    const std::shared_ptr<TrackEntry> current = Current(track);
    if (current == nullptr) {
        return SetAnimation(track, name, loop);
    }
    std::vector<std::shared_ptr<TrackEntry>>& queued = tracks_[track].queued;
    const TrackEntry& previous = queued.empty() ? *current : *queued.back();
    std::shared_ptr<TrackEntry> entry = NewEntry(name, loop, &previous);
    entry->delay = delay;
    // This is fixed when queued: later changes to the previous entry's time or loop flag do not
    // move it.
    entry->previousEnd = EndOfPass(previous);
    return queued.emplace_back(std::move(entry));
}

void SkeletonState::Update(float seconds) {
    for (Track& track : tracks_) {
        for (const std::shared_ptr<TrackEntry>& entry : track.playing) {
            entry->trackTime += double{seconds} * entry->timeScale;
            // The mix ignores the time scale, so an entry that stands still or runs backwards
            // still finishes fading in.
            entry->mixTime += std::abs(seconds);
        }
        if (!track.queued.empty()) {
            const TrackEntry& next = *track.queued.front();
            // With a previous end of 6, a delay of -0.5 and a mix of 0.2 s, the entry starts at
            // 5.3 and is fully mixed in at 5.5.
            const double start = next.delay > 0 ? next.delay : next.previousEnd + next.delay - next.mixDuration;
            if (track.playing.back()->trackTime >= start) {
                Start(track, std::move(track.queued.front()));
                track.queued.erase(track.queued.begin());
            }
        }
        // An entry whose mix has ended hides all before it.
        for (std::size_t i = track.playing.size(); i-- > 1;) {
            if (MixWeight(*track.playing[i]) >= 1) {
                track.playing.erase(track.playing.begin(), track.playing.begin() + static_cast<std::ptrdiff_t>(i));
                break;
            }
        }
    }
}

void SkeletonState::Apply(std::span<BonePose> pose) {
    for (const Track& track : tracks_) {
        if (track.playing.size() > 1) {
            below_.assign(pose.begin(), pose.end());
        }
        for (std::size_t i = 0; i < track.playing.size(); ++i) {
            TrackEntry& entry = *track.playing[i];
            if (i == 0) {
                WriteEntry(entry, pose);
                continue;
            }
            // Channels that the entry does not animate return to what they are without this track.
            mixed_ = below_;
            WriteEntry(entry, mixed_);
            // If the base set x to 10, the pose below this track has 0 and the entry leaves x
            // alone, a weight of 0.25 gives 7.5.
            for (std::size_t bone = 0; bone < pose.size(); ++bone) {
                BlendBone(pose[bone], mixed_[bone], MixWeight(entry));
            }
        }
    }
}

}  // namespace runtime
