#pragma once

#include <array>
#include <memory>

#include "kernel/core/Singleton.h"
#include "ui/input/touch/TouchState.h"

namespace runtime {
struct Touch;
}

namespace LightQz {

/// The touch service. It follows up to ten fingers, classifies what they do and calls the registered handlers, whatever
/// is under the finger. It serves the game world and menus that close on a tap outside; `UICamera` serves the widgets.
class TouchManager : public Singleton {
public:
    static constexpr int32_t m_maxSupportFingerNum = 10;
    using Fingers = std::array<TouchFingerSteps, m_maxSupportFingerNum>;

    static inline TouchManager* Inst = nullptr;

    TouchManager();
    void InitSingleton() override;
    void UnInitSingleton() override { Destroy(); }
    void SingletonUpdate(double fTime, float fDTime) override;
    /// Marks all fingers as up and removes all handlers.
    void Destroy();

    /// Returns the handler's new handle, or 0 for null. Throws IndexError for an unknown kind. A change that a handler
    /// makes to the registrations applies from the next event.
    uint32_t AutoRegTouchState(const std::string& debugLabel, std::shared_ptr<TouchState> handler);
    void UnRegTouchState(uint32_t handle);

    bool IsAnyTouched() const;
    bool IsTouched(int32_t fingerID) const { return Read(fingerID, &TouchFingerSteps::m_IsActive); }
    const Fingers& GetAllFingerSteps() const { return m_touchFingersState; }
    // These return null or zero for an id outside 0 to 9.
    const TouchFingerSteps* GetFingerIDSteps(int32_t fingerID) const;
    runtime::Vec2 GetFingerPos(int32_t fingerID) const { return Read(fingerID, &TouchFingerSteps::m_curPos); }
    runtime::Vec2 GetFingerCurrentPos(int32_t fingerID) const { return GetFingerPos(fingerID); }
    runtime::Vec2 GetFingerPrecessPos(int32_t fingerID) const {
        return Read(fingerID, &TouchFingerSteps::m_precessPos);
    }
    runtime::Vec2 GetFingerFrameDelta(int32_t fingerID) const { return Read(fingerID, &TouchFingerSteps::m_delta); }
    runtime::Vec2 GetFingerTotalDelta(int32_t fingerID) const {
        return Read(fingerID, &TouchFingerSteps::m_totalDelta);
    }
    float GetFingerTotalDPrecessTime(int32_t fingerID) const {
        return Read(fingerID, &TouchFingerSteps::m_totalPrecessTime);
    }
    runtime::Vec3 GetLastClickPos() const { return s_vLastTouchPos; }

    // While either flag is set, no finger is updated and no handler is called.
    void PassTouchMessage(bool pass) { m_bPass = pass; }
    void SetLastHitUI(bool lastHitUI) { m_bLastHitUI = lastHitUI; }
    bool IsLastHitUI() const { return m_bLastHitUI; }

private:
    static constexpr std::size_t m_touchEnumTypeCount = 6;
    using Handlers = std::vector<std::shared_ptr<TouchState>>;

    template <class T>
    T Read(int32_t fingerID, T TouchFingerSteps::*field) const {
        const TouchFingerSteps* finger = GetFingerIDSteps(fingerID);
        return finger != nullptr ? finger->*field : T{};
    }
    Handlers& HandlersOf(eInputTouchState kind);
    void ProcessTouch(const runtime::Touch& touch, double time, float deltaTime);
    void Raise(eInputTouchState kind, const TouchFingerSteps& finger, double time, float deltaTime);

    /// The last handle that was given out.
    static inline uint32_t ms_nAutoHandle = 0;

    Fingers m_touchFingersState;
    std::array<Handlers, m_touchEnumTypeCount> m_lstFunTouch;
    /// The copy of the list whose handlers are being called.
    Handlers m_tempTouchStates;
    runtime::Vec3 s_vLastTouchPos;
    bool m_bPass = false;
    bool m_bLastHitUI = false;
};

}  // namespace LightQz
