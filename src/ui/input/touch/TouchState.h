#pragma once

#include <string>

#include "runtime/core/Delegate.h"
#include "ui/input/touch/TouchFingerSteps.h"

namespace LightQz {

/// The kinds of touch event. Handlers for `eTC_DoubleClick` can be registered, but it is never raised.
enum class eInputTouchState : int32_t {
    eTC_Began = 1,
    eTC_Ended,
    eTC_Click,
    eTC_Moved,
    eTC_Stationary,
    eTC_DoubleClick
};

class TouchState;
/// The positions are screen pixels with z = 0. The result is ignored.
using OnTouch =
    runtime::Delegate<bool(TouchState&, runtime::Vec3 lastPos, runtime::Vec3 curPos, double time, float deltaTime)>;

/// A handler for one kind of touch event. Its creator sets `m_touchEvent` and registers it with `TouchManager`.
class TouchState {
public:
    static constexpr int32_t kAnyFinger = -1;

    TouchState(eInputTouchState type, int32_t fingerId) : m_iFingerId(fingerId), m_tcType(type) {}
    virtual ~TouchState() = default;

    virtual void SetDebug(const std::string& label) { m_strDebug = label; }
    /// Returns whether the handler accepts the finger, and if so records its id.
    virtual bool IsTouch(const TouchFingerSteps& finger) {
        if (m_iFingerId != kAnyFinger && m_iFingerId != finger.m_fingerId) {
            return false;
        }
        m_iOutCollideFingerID = finger.m_fingerId;
        return true;
    }
    virtual void Touched(runtime::Vec3 lastPos, runtime::Vec3 curPos, double time, float deltaTime) {
        if (m_touchEvent) {
            m_touchEvent(*this, lastPos, curPos, time, deltaTime);
        }
    }

    /// Free for the creator's use.
    int32_t m_useID = 0;
    /// The registration sets both to the handle.
    uint32_t m_handle = 0, m_uData = 0;
    std::string m_strDebug;
    int32_t m_iFingerId;
    eInputTouchState m_tcType;
    OnTouch m_touchEvent;
    /// The finger that was accepted last.
    int32_t m_iOutCollideFingerID = 0;
};

}  // namespace LightQz
