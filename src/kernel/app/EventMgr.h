#pragma once

#include <string_view>

#include "kernel/app/Notifier.h"

namespace ZUroz {

/// The application's event bus: its own listeners hear an event first, then the scripts.
class EventMgr : public Notifier {
public:
    /// Set by the application, which makes the one instance.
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
