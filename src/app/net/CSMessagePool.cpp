/*
 * Builds messages from registered factory functions, queues the ones that have been read, and
 * gives them back oldest first. `Receive` creates, fills and queues a message; `TakeReceived`
 * removes it again, and `F_SendHandler` runs the handler of an id. The mutex covers the class map
 * and the queue, but the handler map is used without it.
 */
#include "app/net/CSMessagePool.h"

#include "app/net/CSMessage.h"
#include "runtime/core/Log.h"

namespace ZUroz {

CSMessagePool& CSMessagePool::Inst() {
    static CSMessagePool instance;
    return instance;
}

void CSMessagePool::F_Register(int32_t id, MessageClass messageClass, CSNetMessageCallback handler) {
    F_RegisterBean(id, messageClass);
    handlers.try_emplace(id, std::move(handler));
}

void CSMessagePool::F_RegisterBean(int32_t id, MessageClass messageClass) {
    const std::lock_guard lock(mutex);
    messages.try_emplace(id, messageClass);
}

// A message that is already queued stays there after this, and `F_SendHandler` then finds no
// handler for it.
void CSMessagePool::F_Unregister(int32_t id) {
    handlers.erase(id);
    const std::lock_guard lock(mutex);
    messages.erase(id);
}

bool CSMessagePool::IsCSMessage(int32_t pId) const {
    const std::lock_guard lock(mutex);
    return messages.contains(pId);
}

std::shared_ptr<CSMessage> CSMessagePool::F_GetMessage(int32_t pId) const {
    std::unique_lock lock(mutex);
    const auto found = messages.find(pId);
    const MessageClass create = found != messages.end() ? found->second : nullptr;
    // Only the lookup needs the lock. The factory runs without it, so building a message does not
    // hold up other threads.
    lock.unlock();
    return create != nullptr ? create() : nullptr;
}

void CSMessagePool::F_SendHandler(int32_t pId, CSMessage& message) const {
    if (const auto found = handlers.find(pId); found != handlers.end() && found->second) {
        const CSNetMessageCallback handler = found->second;  // a copy, because the handler may unregister itself
        handler(message);
    }
}

std::shared_ptr<CSMessage> CSMessagePool::Receive(int32_t pId, RuvoStreamQuick& buf, uint32_t source) {
    std::shared_ptr<CSMessage> message = F_GetMessage(pId);
    if (message == nullptr) {
        runtime::Log::Error("收到消息但是无法处理，id:" + std::to_string(pId));
        return nullptr;
    }
    // The body is read before the lock is taken, and an exception from here leaves the queue as it
    // was.
    message->read(buf);
    const std::lock_guard lock(mutex);
    cacheCsMessage.push_back({message, source});
    return message;
}

std::optional<CSMessagePool::Received> CSMessagePool::TakeReceived() {
    const std::lock_guard lock(mutex);
    if (cacheCsMessage.empty()) {
        return std::nullopt;
    }
    Received oldest = std::move(cacheCsMessage.front());
    cacheCsMessage.pop_front();
    return oldest;
}

}  // namespace ZUroz
