#pragma once

#include <atomic>

namespace ZUroz {

class CSMessage;

/// Handles the server's schema message: it installs the schema and then lets Lua log in. The start-up steps call `Inst`
/// before the first connect.
class MessageManager {
public:
    /// Registers the schema message with `CSMessagePool`, unless it is registered already.
    static MessageManager& Inst();

    /// Set once the first schema message has been handled. The receive threads wait for it.
    static inline std::atomic<bool> isInited = false;

private:
    static void SM_MessageVersionHandler(CSMessage& message);
};

}  // namespace ZUroz
