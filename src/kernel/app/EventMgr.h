#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace ZUroz {

/// Takes the event's argument, which may be none.
using NotifyStandardDelegate = runtime::Delegate<void(const runtime::Value&)>;

/// A registry of listeners by event name. Main thread only.
class Notifier : public LightQz::Singleton {
public:
    /// One number for identity and update order.
    Notifier(bool bAutoUpdate, int eType) : Singleton(bAutoUpdate, eType, eType) {}
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    /// A listener that the name already has keeps its place.
    void AddEventHandler(std::string_view eventName, NotifyStandardDelegate pFun);
    void RemoveEventHandler(std::string_view eventName, const NotifyStandardDelegate& pFun);
    void RemoveAllEventHandler(std::string_view eventName);
    /// Whether the name ever had a listener.
    bool HasEvent(std::string_view eventName) const { return m_eventMap.contains(eventName); }

    /// Calls the listeners in the order of their registration, also those that one of them adds meanwhile. What a
    /// listener throws goes to the raiser.
    virtual void RaiseEvent(std::string_view eventName, const runtime::Value& e);

private:
    std::map<std::string, std::vector<NotifyStandardDelegate>, std::less<>> m_eventMap;
};

/// The application's event bus: its own listeners hear an event first, then the scripts.
class EventMgr : public Notifier {
public:
    /// Set by the application's start.
    static inline EventMgr* Inst = nullptr;

    EventMgr() : Notifier(false, 6) {}

    /// The scripts get the name only.
    void RaiseEvent(std::string_view eventName, const runtime::Value& e) override;
    void RaiseEventBool(std::string_view eventName, bool e);
    void RaiseEventInt(std::string_view eventName, int32_t e);

    // The way to the scripts. Installed by who calls them; without, an event ends at its listeners.
    static inline runtime::Delegate<void(std::string_view)> EventMgrRaiseEvent;
    static inline runtime::Delegate<void(std::string_view, bool)> EventMgrRaiseEventBool;
    static inline runtime::Delegate<void(std::string_view, int32_t)> EventMgrRaiseEventInt;
};

/// The names of the standard events.
namespace eGlobalEvent {
constexpr std::string_view SocketConnect = "SocketConnect";
constexpr std::string_view SocketError = "SocketError";  // the error code
constexpr std::string_view SocketLost = "SocketLost";
constexpr std::string_view ApplicationFocus = "ApplicationFocus";  // whether it has the focus
constexpr std::string_view PreventStart = "PreventStart";
constexpr std::string_view CrossServerConnect = "CrossServerConnect";
constexpr std::string_view CrossServerConnectError = "CrossServerConnectError";  // the error code
constexpr std::string_view UITweenStateChanged = "UITweenStateChanged";          // whether it opens
constexpr std::string_view ApplicationPause = "ApplicationFocus";  // whether it is paused; scripts know both as one
}  // namespace eGlobalEvent

}  // namespace ZUroz
