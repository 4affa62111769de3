#pragma once

#include <cstdint>

namespace LightQz {

class RuvoStream;

/// The lengths of the cross-fades between two groups of animation-event nodes. There are two tables, one in seconds and
/// one in fractions of the new event's life. Each is a map, which development mode reads, and a fixed array of the
/// groups 0 to 7, which the released client reads.
class AnimationEventGroup {
public:
    /// True while the table in seconds is in use.
    static bool UseFadeTime() { return s_bUseTime; }
    static void SetUseFadeTime(bool value) { s_bUseTime = value; }

    // These two change only the map of the table in use.
    static void SetFadeTime(int32_t iSrc, int32_t iDst, float fTime);
    static void RemoveFadeTime(int32_t iSrc, int32_t iDst);
    /// Returns seconds, or 0 for a pair without an entry.
    static float GetFadeTime(int32_t iSrc, int32_t iDst, float fLife);

    /// Adds the entries of a file's group section to both tables.
    static bool LoadStream(RuvoStream& ls);
    /// Empties both tables and selects the one in seconds.
    static void Reset();

private:
    static inline bool s_bUseTime = true;
};

}  // namespace LightQz
