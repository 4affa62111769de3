/*
 * Counts down an initial delay, then an interval, and picks a random entry of the sound list when
 * the interval runs out.
 */
#include "scene/core/MapSoundWrapper.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"

namespace LightQz {

MapSoundWrapper::MapSoundWrapper(std::vector<int32_t> sounds, float interval, float beginDelay)
    : m_listAllSounds(std::move(sounds)),
      m_fMapSoundTimeIntelVal(interval),
      m_fMapSoundBeginDelayTime(beginDelay),
      m_fBeginTime(beginDelay) {}

void MapSoundWrapper::OnStop() {
    m_bBegin = false;
    m_fBeginTime = m_fMapSoundBeginDelayTime;
    m_bLastSoundPlayerEnd = true;
}

void MapSoundWrapper::Update(float fDTime) {
    if (!m_bBegin) {
        m_fBeginTime -= fDTime;
        m_bBegin = m_fBeginTime <= 0;
        // The call that ends the delay does nothing more, and its overshoot is dropped. With a
        // delay of 1 and steps of 0.4, the third call ends it and the fourth reaches the interval.
        return;
    }
    if (!m_bLastSoundPlayerEnd) {
        return;
    }
    m_fLastPlayerEndTimeIntelVal -= fDTime;
    if (m_fLastPlayerEndTimeIntelVal > 0) {
        return;
    }
    m_fLastPlayerEndTimeIntelVal = m_fMapSoundTimeIntelVal;
    // For an empty list, the unsigned size() - 1 below would wrap to a huge number.
    if (!m_listAllSounds.empty()) {
        const int32_t index = MathEx::FloorToInt(MathEx::RandomMax(static_cast<float>(m_listAllSounds.size() - 1)));
        m_bLastSoundPlayerEnd = false;
        if (m_listAllSounds[index] != 0) {
            LDebug::Log("这里先注释掉，之后要补充");
        }
    }
}

}  // namespace LightQz
