#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// The state of one finger, which `TouchManager` advances with each phase of its touch. The values of a touch remain
/// until the finger's next one. Positions are screen pixels, and times are real seconds.
struct TouchFingerSteps {
    // The steps work on `m_curPos`. Those with a result return whether their event is due.
    void Begin();
    /// Succeeds from the frame in which the finger has left its start by the move threshold.
    bool Move();
    /// Succeeds once for each touch, when the finger has rested long enough.
    bool HoldStill();
    bool End();
    /// Succeeds for a short touch that has neither moved nor been reported as resting.
    bool Click();

    int32_t m_fingerId = 0;
    /// The finger is down.
    bool m_IsActive = false;
    bool m_isMessagedStationary = false;
    bool m_isMoved = false;
    /// Both hold the time at which the touch began.
    double m_precessTime = 0, m_lastClickTime = 0;
    /// The duration of the touch, as last measured by `HoldStill` or `Click`.
    float m_totalPrecessTime = 0;
    /// The position at which the touch began.
    runtime::Vec2 m_precessPos;
    runtime::Vec2 m_lastPos;
    /// The latest movement, and the sum of all movements.
    runtime::Vec2 m_delta, m_totalDelta;
    runtime::Vec2 m_curPos;
    /// The sum of the squared lengths of all movements.
    float m_totalMoveSqrMagnitudeLen = 0;
    runtime::Vec2 m_lastPathPos;
    /// The path of the touch, without the points that are very close to the previous one.
    std::vector<runtime::Vec2> m_kPathPots;

private:
    void LogMove(bool checkDistance);
};

}  // namespace LightQz
