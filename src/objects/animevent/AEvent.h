#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// Receives the event id and the event's extra object. A result other than 0 is the animation to play in place of the
/// node's list.
using OnAEventSpecialEvent = runtime::Delegate<int32_t(int32_t, const runtime::Value&)>;

/// The registry of game event ids and of the handlers that choose an animation for an event at run time. The
/// element-combine service registers handlers for the three skill events.
class AEvent {
public:
    /// The launch, loop and recovery phases of a skill.
    static constexpr int32_t s_SkillEvent1 = 10, s_SkillEvent2 = 11, s_SkillEvent3 = 12;

    /// Logs an error and returns false if the id is registered already. The break level is not stored.
    static bool RegNewEvent(int32_t uEvent, int32_t uBreaklevel, const std::string& strDebug);
    static bool IsVaildEvent(int32_t uEvent);

    /// Returns false and keeps the first handler if the id has one already.
    static bool RegSpecialEvent(int32_t uEvent, OnAEventSpecialEvent handle);
    /// Returns the handler's result, or 0 without a handler.
    static int32_t SpecialEvent(int32_t uEvent, const runtime::Value& obj1);

    static constexpr bool IsSkillEvent(int32_t id) { return id >= s_SkillEvent1 && id <= s_SkillEvent3; }
    static constexpr bool IsReleasetionEvent(int32_t a, int32_t b) { return IsSkillEvent(a) || IsSkillEvent(b); }

    /// Forgets all ids and handlers. For tests.
    static void Reset();
};

}  // namespace LightQz
