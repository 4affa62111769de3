#pragma once

#include <cstdint>
#include <vector>

namespace LightQz {

/// The schedule of a map's background sounds. It chooses a sound when one is due but does not play it; the scripts play
/// the music.
class MapSoundWrapper {
public:
    MapSoundWrapper(std::vector<int32_t> sounds, float interval, float beginDelay);

    void Destroy() { OnStop(); }
    /// Restarts the initial delay.
    void OnStop();
    void Update(float fDTime);

private:
    std::vector<int32_t> m_listAllSounds;
    float m_fMapSoundTimeIntelVal, m_fMapSoundBeginDelayTime;
    float m_fBeginTime;                      // The initial delay that is left.
    float m_fLastPlayerEndTimeIntelVal = 0;  // The interval that is left.
    bool m_bBegin = false;                   // The initial delay has passed.
    bool m_bLastSoundPlayerEnd = true;
};

}  // namespace LightQz
