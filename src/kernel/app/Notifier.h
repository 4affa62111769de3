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

/// Receives the event's argument, which may be none.
using NotifyStandardDelegate = runtime::Delegate<void(const runtime::Value&)>;

/// A registry of listeners by event name. Main thread only.
class Notifier : public LightQz::Singleton {
public:
    /// `eType` serves as both the identity and the update order.
    Notifier(bool bAutoUpdate, int eType) : Singleton(bAutoUpdate, eType, eType) {}
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    /// Adding a listener that is already registered for the event does nothing.
    void AddEventHandler(std::string_view eventName, NotifyStandardDelegate pFun);
    void RemoveEventHandler(std::string_view eventName, const NotifyStandardDelegate& pFun);
    void RemoveAllEventHandler(std::string_view eventName);
    /// Whether a listener was ever registered for the event.
    bool HasEvent(std::string_view eventName) const { return m_eventMap.contains(eventName); }

    /// Calls the listeners in registration order, including those added during the call. An exception from a listener
    /// propagates to the caller.
    virtual void RaiseEvent(std::string_view eventName, const runtime::Value& e);

private:
    std::map<std::string, std::vector<NotifyStandardDelegate>, std::less<>> m_eventMap;
};

}  // namespace ZUroz
