#include "kernel/app/EventMgr.h"

namespace ZUroz {

void EventMgr::RaiseEvent(std::string_view eventName, const runtime::Value& e) {
    Notifier::RaiseEvent(eventName, e);
    if (EventMgrRaiseEvent) {
        EventMgrRaiseEvent(eventName);
    }
}

void EventMgr::RaiseEventBool(std::string_view eventName, bool e) {
    Notifier::RaiseEvent(eventName, e);
    if (EventMgrRaiseEventBool) {
        EventMgrRaiseEventBool(eventName, e);
    }
}

void EventMgr::RaiseEventInt(std::string_view eventName, int32_t e) {
    Notifier::RaiseEvent(eventName, e);
    if (EventMgrRaiseEventInt) {
        EventMgrRaiseEventInt(eventName, e);
    }
}

}  // namespace ZUroz
