/*
 * Carries string messages from any thread to nodes looked up by name. Both `Post` overloads copy
 * their arguments into one queue guarded by a mutex. `Deliver` empties that queue and sends the
 * messages in the order of posting, while `Reset` discards whatever is waiting.
 */
#include "runtime/scene/Platform.h"

#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"

namespace runtime {
namespace {

struct Message {
    std::string node;
    std::string method;
    // Not set if posted without text, which keeps an empty string distinct from no argument.
    std::optional<std::string> text;
};

struct Queue {
    std::mutex lock;
    std::vector<Message> messages;

    static Queue& Get() {
        static Queue& queue = *new Queue;
        return queue;
    }
    void Add(Message message) {
        const std::lock_guard guard(lock);
        messages.push_back(std::move(message));
    }
    std::vector<Message> Take() {
        const std::lock_guard guard(lock);
        return std::exchange(messages, {});
    }
};

}  // namespace

void Platform::Post(std::string_view nodeName, std::string_view method, std::string_view text) {
    Queue::Get().Add({std::string(nodeName), std::string(method), std::string(text)});
}

void Platform::Post(std::string_view nodeName, std::string_view method) {
    Queue::Get().Add({std::string(nodeName), std::string(method), std::nullopt});
}

void Platform::Deliver() {
    // The lock is held only while the batch is taken, so a receiver may call `Post` without a
    // deadlock. What it posts waits for the next `Deliver`.
    for (const Message& message : Queue::Get().Take()) {
        Node* node = Node::Find(message.node);
        if (node == nullptr) {
            Log::Warning("No node " + message.node + " for the platform's message " + message.method);
            continue;
        }
        try {
            node->Send(message.method, message.text ? Value(*message.text) : Value());
        } catch (...) {
            Log::Caught(message.method + " on " + message.node);
        }
    }
}

void Platform::Reset() {
    Queue::Get().Take();
}

}  // namespace runtime
