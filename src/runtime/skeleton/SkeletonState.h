#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "runtime/skeleton/SkeletonDataAsset.h"

namespace runtime {

/// One animation on a track. The caller that set or queued it may keep it and change the first four fields.
struct TrackEntry {
    double trackTime = 0;  // It keeps growing beyond the duration.
    float timeScale = 1;
    float mixDuration = 0;  // the seconds over which it takes over from the previous entry
    bool loop = false;

    const SkeletonData::Animation* animation = nullptr;  // Null for an unknown name, which moves nothing.
    double mixTime = 0;                                  // the seconds since it started
    float delay = 0;                                     // as passed to `AddAnimation`
    double previousEnd = 0;                              // the track time at which the previous entry ends its pass
    std::vector<int32_t> segments;                       // the last evaluated segment of each curve

    /// An unknown animation lasts one second.
    float Duration() const { return animation != nullptr ? animation->duration : 1; }
};

/// The animations that play on one skeleton. Each track plays one at a time, and higher tracks override lower ones.
class SkeletonState {
public:
    /// Without an asset, every animation is unknown.
    explicit SkeletonState(SkeletonDataAsset* asset);

    /// Starts the animation now and empties the track's queue.
    std::shared_ptr<TrackEntry> SetAnimation(std::size_t track, std::string_view name, bool loop);
    /// Queues the animation behind the last one of the track, or starts it if there is none. A positive delay is the
    /// track time of that one at which it starts. Otherwise its mix ends that long before the other ends its pass.
    std::shared_ptr<TrackEntry> AddAnimation(std::size_t track, std::string_view name, bool loop, float delay);
    /// The entry that started last, or null.
    std::shared_ptr<TrackEntry> Current(std::size_t track) const;
    void ClearTracks() { tracks_.clear(); }

    /// Advances the entries and starts those that are due.
    void Update(float seconds);
    /// Writes the animated channels into a pose, which has an element for each bone.
    void Apply(std::span<BonePose> pose);

private:
    struct Track {
        std::vector<std::shared_ptr<TrackEntry>> playing;  // The last is the current one, and the others fade out.
        std::vector<std::shared_ptr<TrackEntry>> queued;
    };

    Track& TrackAt(std::size_t index);
    std::shared_ptr<TrackEntry> NewEntry(std::string_view name, bool loop, const TrackEntry* previous) const;
    static void Start(Track& track, std::shared_ptr<TrackEntry> entry);

    Ref<SkeletonDataAsset> asset_;
    std::shared_ptr<const SkeletonData> data_;
    std::vector<Track> tracks_;
    std::vector<BonePose> below_, mixed_;  // scratch poses of `Apply`
};

}  // namespace runtime
