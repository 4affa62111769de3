/*
 * Keeps two independent process-wide maps keyed by event id, one of debug texts and one of
 * handlers, so a handler can be registered and run for an id that `RegNewEvent` never saw.
 */
#include "objects/animevent/AEvent.h"

#include <unordered_map>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

// Built on the first call, so code that registers during static initialization finds the map
// ready.
std::unordered_map<int32_t, std::string>& AllEvents() {
    static std::unordered_map<int32_t, std::string> events;
    return events;
}

std::unordered_map<int32_t, OnAEventSpecialEvent>& AllEventHandlers() {
    static std::unordered_map<int32_t, OnAEventSpecialEvent> handlers;
    return handlers;
}

}  // namespace

bool AEvent::RegNewEvent(int32_t uEvent, int32_t /*uBreaklevel*/, const std::string& strDebug) {
    if (AllEvents().try_emplace(uEvent, strDebug).second) {
        return true;
    }
    LDebug::Error("Exist event id---" + std::to_string(uEvent) + "--Debuginfo--" + strDebug);
    return false;
}

bool AEvent::IsVaildEvent(int32_t uEvent) {
    return AllEvents().contains(uEvent);
}

bool AEvent::RegSpecialEvent(int32_t uEvent, OnAEventSpecialEvent handle) {
    return AllEventHandlers().try_emplace(uEvent, std::move(handle)).second;
}

int32_t AEvent::SpecialEvent(int32_t uEvent, const runtime::Value& obj1) {
    const auto found = AllEventHandlers().find(uEvent);
    // An empty delegate also gives 0, yet its entry still makes `RegSpecialEvent` refuse a later
    // handler until `Reset`.
    return found != AllEventHandlers().end() && found->second ? found->second(uEvent, obj1) : 0;
}

void AEvent::Reset() {
    AllEvents().clear();
    AllEventHandlers().clear();
}

}  // namespace LightQz
