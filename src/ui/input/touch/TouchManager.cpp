/*
 * Drives the touch events of each frame. `SingletonUpdate` runs the camera update and then, unless
 * a flag blocks it, hands the touches to `ProcessTouch`. That advances the finger's
 * `TouchFingerSteps` and calls `Raise` for each event that is due. `Raise` calls the handlers
 * registered for that kind which accept the finger.
 */
#include "ui/input/touch/TouchManager.h"

#include <algorithm>

#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Scope.h"
#include "runtime/input/Input.h"
#include "ui/input/UICamera.h"

namespace LightQz {

TouchManager::TouchManager()
    : Singleton(true, eSingletonInitDeclare::eTouchManager, eSingletonDeclare::eTouchManager) {}

void TouchManager::InitSingleton() {
    for (int32_t id = 0; id < m_maxSupportFingerNum; ++id) {
        // The id equals the array index, which is also how `ProcessTouch` finds the record of a
        // touch.
        m_touchFingersState[id].m_fingerId = id;
        m_touchFingersState[id].m_IsActive = false;
    }
}

void TouchManager::Destroy() {
    for (TouchFingerSteps& finger : m_touchFingersState) {
        finger.m_IsActive = false;
    }
    // The handle counter is not reset here, so a handle from before cannot match a handler
    // registered later.
    for (Handlers& handlers : m_lstFunTouch) {
        handlers.clear();
    }
}

uint32_t TouchManager::AutoRegTouchState(const std::string& debugLabel, std::shared_ptr<TouchState> handler) {
    if (handler == nullptr) {
        return 0;
    }
    // An invalid kind throws here, before the handler is changed or a number is used up. The kind
    // is read only now, so changing it later does not move the handler to another list.
    Handlers& handlers = HandlersOf(handler->m_tcType);
    handler->SetDebug(debugLabel);
    handler->m_handle = handler->m_uData = ++ms_nAutoHandle;
    handlers.push_back(std::move(handler));
    return ms_nAutoHandle;
}

void TouchManager::UnRegTouchState(uint32_t handle) {
    // A handle does not tell its kind, so all lists are searched. An unknown handle changes
    // nothing.
    for (Handlers& handlers : m_lstFunTouch) {
        const auto found = std::ranges::find(handlers, handle, &TouchState::m_handle);
        if (found != handlers.end()) {
            handlers.erase(found);
            return;
        }
    }
}

bool TouchManager::IsAnyTouched() const {
    return std::ranges::any_of(m_touchFingersState, &TouchFingerSteps::m_IsActive);
}

const TouchFingerSteps* TouchManager::GetFingerIDSteps(int32_t fingerID) const {
    return fingerID >= 0 && fingerID < m_maxSupportFingerNum ? &m_touchFingersState[fingerID] : nullptr;
}

TouchManager::Handlers& TouchManager::HandlersOf(eInputTouchState kind) {
    // Kinds count from 1, so kind 1 uses list 0. Kind 0 wraps around to the largest unsigned value
    // and fails the range check below.
    const std::size_t index = static_cast<std::size_t>(kind) - 1;
    if (index >= m_touchEnumTypeCount) {
        throw runtime::IndexError("There is no touch kind " + std::to_string(static_cast<int32_t>(kind)) + ".");
    }
    return m_lstFunTouch[index];
}

void TouchManager::SingletonUpdate(double fTime, float fDTime) {
    // The camera goes first, so a change that its update makes to the flags below applies in the
    // same frame.
    UICamera::EngineCallCameraUpdate();
    // Finger records stand still while this returns early. If an inactive finger's `Began` phase
    // is skipped, its later `Move`, `HoldStill` and `End` steps report nothing.
    if (m_bPass || m_bLastHitUI) {
        return;
    }
    for (const runtime::Touch& touch : runtime::Input::Touches()) {
        // Higher finger numbers have no record in the array.
        if (touch.finger < m_maxSupportFingerNum) {
            ProcessTouch(touch, fTime, fDTime);
        }
    }
}

void TouchManager::ProcessTouch(const runtime::Touch& touch, double time, float deltaTime) {
    using enum eInputTouchState;
    TouchFingerSteps& finger = m_touchFingersState[touch.finger];
    // The steps read the new position from the record, so it is set before any of them runs.
    finger.m_curPos = touch.position;
    const auto raiseIf = [&](bool due, eInputTouchState kind) {
        if (due) {
            Raise(kind, finger, time, deltaTime);
        }
    };
    switch (touch.phase) {
        case runtime::TouchPhase::Began:
            finger.Begin();
            Raise(eTC_Began, finger, time, deltaTime);
            break;
        case runtime::TouchPhase::Moved: raiseIf(finger.Move(), eTC_Moved); break;
        case runtime::TouchPhase::Stationary: raiseIf(finger.HoldStill(), eTC_Stationary); break;
        // A cancelled touch is reported as ended but never as a click, and the last touch position
        // stays as it was.
        case runtime::TouchPhase::Canceled: raiseIf(finger.End(), eTC_Ended); break;
        case runtime::TouchPhase::Ended: {
            // Both steps run first, so that the handlers of the end already see the position of the click.
            const bool ended = finger.End();
            const bool clicked = finger.Click();
            if (clicked) {
                // Only a click sets this here. A drag or a long touch leaves the previous
                // position.
                s_vLastTouchPos = {finger.m_curPos.x, finger.m_curPos.y, 0};
            }
            // A short tap raises both events in the same frame, the end before the click.
            raiseIf(ended, eTC_Ended);
            raiseIf(clicked, eTC_Click);
            break;
        }
    }
}

void TouchManager::Raise(eInputTouchState kind, const TouchFingerSteps& finger, double time, float deltaTime) {
    // Handlers may register or remove others while they run, so the loop works on a copy. The copy
    // also keeps a removed handler alive, and that handler is still called in this round.
    m_tempTouchStates = HandlersOf(kind);
    // The copy is cleared even if a handler throws, so it does not hold on to the handlers.
    const runtime::ScopeExit release([this] { m_tempTouchStates.clear(); });
    for (const std::shared_ptr<TouchState>& handler : m_tempTouchStates) {
        if (handler->IsTouch(finger)) {
            handler->Touched({finger.m_lastPos.x, finger.m_lastPos.y, 0}, {finger.m_curPos.x, finger.m_curPos.y, 0},
                             time, deltaTime);
        }
    }
}

}  // namespace LightQz
