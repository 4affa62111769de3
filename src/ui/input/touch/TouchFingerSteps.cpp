/*
 * Advances the record of one finger from touch to release and decides which events are due. The
 * caller sets `m_curPos` before each step. `Begin` resets what the last touch left, and `Move` and
 * `End` add the new movement through `LogMove`. The moved and resting flags stay set until the
 * next `Begin`, and either one rules out a click.
 */
#include "ui/input/touch/TouchFingerSteps.h"

#include "kernel/config/GlobalConfig.h"
#include "ui/core/panel/RealTime.h"

namespace LightQz {

void TouchFingerSteps::Begin() {
    m_isMoved = m_isMessagedStationary = false;
    m_IsActive = true;
    m_precessTime = m_lastClickTime = RealTime::time();
    m_totalPrecessTime = 0;
    m_precessPos = m_lastPos = m_lastPathPos = m_curPos;
    m_delta = m_totalDelta = {};
    m_totalMoveSqrMagnitudeLen = 0;
    m_kPathPots.assign(1, m_curPos);
}

bool TouchFingerSteps::Move() {
    if (!m_IsActive) {
        return false;
    }
    LogMove(true);
    // The summed movement is the offset from the start, and its squared length is compared: 3
    // pixels across and 4 down count as 25. The flag stays set when the finger returns.
    m_isMoved = m_isMoved || Dot(m_totalDelta, m_totalDelta) >= GlobalConfig::s_touchMoveThreshold;
    return m_isMoved;
}

bool TouchFingerSteps::HoldStill() {
    if (!m_IsActive || m_isMoved || m_isMessagedStationary) {
        return false;
    }
    m_totalPrecessTime = static_cast<float>(RealTime::time() - m_precessTime);
    m_isMessagedStationary = m_totalPrecessTime >= GlobalConfig::s_touchStationaryThreshold;
    return m_isMessagedStationary;
}

bool TouchFingerSteps::End() {
    if (!m_IsActive) {
        return false;
    }
    LogMove(false);
    m_IsActive = false;
    return true;
}

bool TouchFingerSteps::Click() {
    if (m_isMessagedStationary || m_isMoved) {
        return false;
    }
    m_totalPrecessTime = static_cast<float>(RealTime::time() - m_precessTime);
    return m_totalPrecessTime < GlobalConfig::s_touchClickThreshold;
}

void TouchFingerSteps::LogMove(bool checkDistance) {
    const runtime::Vec2 fromPath = m_curPos - m_lastPathPos;
    // The distance runs from the last stored point, so slow steps add up until one is stored.
    // `End` passes false to store the final position in any case.
    if (!checkDistance || Dot(fromPath, fromPath) >= GlobalConfig::s_touchLogMoveDistance) {
        m_lastPathPos = m_curPos;
        m_kPathPots.push_back(m_curPos);
    }
    // This must come before `m_lastPos` is overwritten.
    m_delta = m_curPos - m_lastPos;
    m_totalDelta += m_delta;
    m_lastPos = m_curPos;
    m_totalMoveSqrMagnitudeLen += Dot(m_delta, m_delta);
}

}  // namespace LightQz
