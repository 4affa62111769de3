#pragma once

#include <string_view>

#include "kernel/app/Notifier.h"

namespace ZUroz {

/// The application's event bus. An event goes to the C++ listeners first, then to the Lua scripts.
class EventMgr : public Notifier {
public:
    /// Set by the application, which creates the instance.
    static inline EventMgr* Inst = nullptr;

    EventMgr() : Notifier(false, 6) {}

    /// The scripts receive only the event name, not the argument.
    void RaiseEvent(std::string_view eventName, const runtime::Value& e) override;
    void RaiseEventBool(std::string_view eventName, bool e);
    void RaiseEventInt(std::string_view eventName, int32_t e);

    // Forward an event to the Lua scripts. While they are not installed, only the C++ listeners receive events.
    static inline runtime::Delegate<void(std::string_view)> EventMgrRaiseEvent;
    static inline runtime::Delegate<void(std::string_view, bool)> EventMgrRaiseEventBool;
    static inline runtime::Delegate<void(std::string_view, int32_t)> EventMgrRaiseEventInt;
};

/// The names of the standard events.
namespace eGlobalEvent {
constexpr std::string_view SocketConnect = "SocketConnect";
constexpr std::string_view SocketError = "SocketError";  // argument: the error code
constexpr std::string_view SocketLost = "SocketLost";
constexpr std::string_view ApplicationFocus = "ApplicationFocus";  // argument: whether the application has focus
constexpr std::string_view PreventStart = "PreventStart";
constexpr std::string_view CrossServerConnect = "CrossServerConnect";
constexpr std::string_view CrossServerConnectError = "CrossServerConnectError";  // argument: the error code
constexpr std::string_view UITweenStateChanged = "UITweenStateChanged";  // argument: whether the view is opening
/// Argument: whether the application is paused; scripts receive pause and focus under one name.
constexpr std::string_view ApplicationPause = "ApplicationFocus";
}  // namespace eGlobalEvent

}  // namespace ZUroz
