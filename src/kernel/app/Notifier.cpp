#include "kernel/app/Notifier.h"

#include <algorithm>

namespace ZUroz {

void Notifier::AddEventHandler(std::string_view eventName, NotifyStandardDelegate pFun) {
    auto found = m_eventMap.find(eventName);
    if (found == m_eventMap.end()) {
        found = m_eventMap.try_emplace(std::string(eventName)).first;
    }
    if (std::ranges::find(found->second, pFun) == found->second.end()) {
        found->second.push_back(std::move(pFun));
    }
}

void Notifier::RemoveEventHandler(std::string_view eventName, const NotifyStandardDelegate& pFun) {
    const auto found = m_eventMap.find(eventName);
    if (found != m_eventMap.end()) {
        const auto listener = std::ranges::find(found->second, pFun);
        if (listener != found->second.end()) {
            found->second.erase(listener);
        }
    }
}

void Notifier::RemoveAllEventHandler(std::string_view eventName) {
    const auto found = m_eventMap.find(eventName);
    if (found != m_eventMap.end()) {
        found->second.clear();
    }
}

void Notifier::RaiseEvent(std::string_view eventName, const runtime::Value& e) {
    const auto found = m_eventMap.find(eventName);
    if (found == m_eventMap.end()) {
        return;
    }
    const std::vector<NotifyStandardDelegate>& listeners = found->second;  // stays valid: entries are never erased
    for (std::size_t i = 0; i < listeners.size(); ++i) {
        const NotifyStandardDelegate listener = listeners[i];  // copied, since it may remove itself
        listener(e);
    }
}

}  // namespace ZUroz
