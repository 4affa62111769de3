#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "runtime/core/Delegate.h"

namespace ZUroz {

class CSMessage;
class RuvoStreamQuick;

using CSNetMessageCallback = runtime::Delegate<void(CSMessage&)>;

/// The registry of the messages that have classes of their own, by signed 16-bit id, and the queue in which received
/// ones wait for the main thread. Registering and handling belong to the main thread; any thread may do the rest.
class CSMessagePool {
public:
    using MessageClass = std::shared_ptr<CSMessage> (*)();
    template <class T>
    static std::shared_ptr<CSMessage> ClassOf() {
        return std::make_shared<T>();
    }

    struct Received {
        std::shared_ptr<CSMessage> message;
        uint32_t source = 0;  // the id of the connection; 0 for a message from a blob
    };

    static CSMessagePool& Inst();

    /// An id keeps the first class and the first handler that are registered for it.
    void F_Register(int32_t id, MessageClass messageClass, CSNetMessageCallback handler);
    /// Registers a class that only occurs inside other messages.
    void F_RegisterBean(int32_t id, MessageClass messageClass);
    void F_Unregister(int32_t id);

    bool IsCSMessage(int32_t pId) const;
    /// Returns a new, empty message, or null if the id has no class.
    std::shared_ptr<CSMessage> F_GetMessage(int32_t pId) const;
    /// Does nothing if the id has no handler.
    void F_SendHandler(int32_t pId, CSMessage& message) const;

    /// Reads the body at the stream's position with the id's class, and queues and returns the message. A malformed
    /// body throws. An id without a class is logged and gives null.
    std::shared_ptr<CSMessage> Receive(int32_t pId, RuvoStreamQuick& buf, uint32_t source = 0);
    /// Removes the oldest message from the queue.
    std::optional<Received> TakeReceived();

private:
    mutable std::mutex mutex;
    std::unordered_map<int32_t, MessageClass> messages;
    std::deque<Received> cacheCsMessage;
    std::unordered_map<int32_t, CSNetMessageCallback> handlers;  // main thread only
};

}  // namespace ZUroz
