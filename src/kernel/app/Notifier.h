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

}  // namespace ZUroz
