/*
 * Looks up how long the cross-fade from one group to another lasts. `s_bUseTime` selects the table
 * for lookups and edits, whereas loading fills both. The order of the two tables in the stream is
 * fixed: seconds first, then fractions.
 */
#include "objects/animevent/AnimationEventGroup.h"

#include <array>
#include <unordered_map>

#include "data/stream/ReadCount.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

struct FadeTable {
    static constexpr int32_t kGroups = 8, kKeyFactor = 256;

    // Packs a pair into one number: source 2 and destination 3 give 2 * 256 + 3 = 515.
    // Destinations must stay within 0 to 255, or two pairs would share a key. `Read` splits the
    // key the same way.
    static int64_t Key(int32_t source, int32_t destination) { return int64_t{source} * kKeyFactor + destination; }
    static bool IsGroup(int32_t group) { return group >= 0 && group < kGroups; }

    void Read(RuvoStream& stream) {
        for (int32_t left = ReadCountOrZero(stream, 8); left > 0; --left) {
            const int32_t key = stream.ReadInt();
            const float value = stream.ReadFloat();
            map[key] = value;
            const int32_t source = key / kKeyFactor, destination = key % kKeyFactor;
            if (IsGroup(source) && IsGroup(destination)) {
                // The rows are destinations here, unlike in the key: the pair 2 to 3 lands at 3 *
                // 8 + 2 = 26. `Get` must use the same order.
                fast[destination * kGroups + source] = value;
            } else if (!GlobalConfig::UseDevelop()) {
                LDebug::Error("animation group out of rance, max is 64! please check it where your editor!");
            }
        }
    }

    float Get(int32_t source, int32_t destination) const {
        if (GlobalConfig::UseDevelop()) {
            const auto found = map.find(Key(source, destination));
            return found != map.end() ? found->second : 0;
        }
        return IsGroup(source) && IsGroup(destination) ? fast[destination * kGroups + source] : 0;
    }

    std::unordered_map<int64_t, float> map;
    std::array<float, kGroups * kGroups> fast{};
};

FadeTable& Fades(bool inSeconds) {
    static FadeTable seconds, fractions;
    return inSeconds ? seconds : fractions;
}

}  // namespace

void AnimationEventGroup::SetFadeTime(int32_t iSrc, int32_t iDst, float fTime) {
    Fades(s_bUseTime).map[FadeTable::Key(iSrc, iDst)] = fTime;
}

void AnimationEventGroup::RemoveFadeTime(int32_t iSrc, int32_t iDst) {
    Fades(s_bUseTime).map.erase(FadeTable::Key(iSrc, iDst));
}

float AnimationEventGroup::GetFadeTime(int32_t iSrc, int32_t iDst, float fLife) {
    const float value = Fades(s_bUseTime).Get(iSrc, iDst);
    // A fraction of 0.25 with a life of 2 gives a fade of 0.5 seconds.
    return s_bUseTime ? value : value * fLife;
}

bool AnimationEventGroup::LoadStream(RuvoStream& ls) {
    Fades(true).Read(ls);
    Fades(false).Read(ls);
    // The names of the groups follow, which only the editor needs.
    for (int32_t left = ReadCountOrZero(ls, 6); left > 0; --left) {
        ls.ReadInt();
        ls.ReadString();
    }
    return true;
}

void AnimationEventGroup::Reset() {
    Fades(true) = {};
    Fades(false) = {};
    s_bUseTime = true;
}

}  // namespace LightQz
