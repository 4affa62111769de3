#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "runtime/core/Delegate.h"

namespace LightQz {

/// The handlers of one UI event, each held once, in the order of registration. A call reaches the handlers that were
/// registered when it began, even if one of them changes or destroys the list. The list is copied on write, so a call
/// allocates nothing.
template <class Handler>
class ListenerList {
public:
    /// An empty handler, or one that is already registered, is not added.
    void Regist(const Handler& handler) {
        Handlers next = LiveHandlers();
        if (handler && std::ranges::find(next, handler) == next.end()) {
            next.push_back(handler);
        }
        mHandlers = std::make_shared<const Handlers>(std::move(next));
    }
    /// An empty handler removes all handlers.
    void Remove(const Handler& handler) {
        if (mHandlers != nullptr) {
            Handlers next = handler == Handler() ? Handlers() : LiveHandlers();
            std::erase(next, handler);
            mHandlers = std::make_shared<const Handlers>(std::move(next));
        }
    }
    void Clear() { mHandlers = nullptr; }

    /// True from the first Regist until Clear.
    bool Exists() const { return mHandlers != nullptr; }
    bool Empty() const { return mHandlers == nullptr || mHandlers->empty(); }

    template <class... Arguments>
    void Call(Arguments... arguments) const {
        if (const std::shared_ptr<const Handlers> snapshot = mHandlers) {
            for (const Handler& handler : *snapshot) {
                handler(arguments...);
            }
        }
    }

private:
    using Handlers = std::vector<Handler>;

    Handlers LiveHandlers() const {
        Handlers live = mHandlers != nullptr ? *mHandlers : Handlers();
        std::erase_if(live, [](const Handler& handler) { return handler.TargetGone(); });
        return live;
    }

    std::shared_ptr<const Handlers> mHandlers;
};

}  // namespace LightQz
