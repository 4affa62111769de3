/*
 * Names the fields that ReadTimeline fills from JSON, and finds the time at which the last clip
 * ends.
 */
#include "runtime/animation/Timeline.h"

#include <algorithm>

namespace runtime {

static const Described<Timeline> describedTimeline;

// Entries may be in any order. Without entries the length is 0.
float Timeline::Length() const {
    float length = 0;
    for (const Entry& entry : clips) {
        length = std::max(length, entry.End());
    }
    return length;
}

void Timeline::Entry::Describe(TypeInfo<Entry>& type) {
    type.Field("start", &Entry::start).Field("length", &Entry::length).Field("clip", &Entry::clip);
}

void Timeline::Describe(TypeInfo<Timeline>& type) {
    type.Name("NativeEngine.Timeline").Field("clips", &Timeline::clips);
}

}  // namespace runtime
