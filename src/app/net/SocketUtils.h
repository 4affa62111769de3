#pragma once

#include <mutex>

#include "app/net/RuvoStreamQuick.h"
#include "app/net/ValuePools.h"

namespace ZUroz {

/// The buffers that the connections, the blob unpacker, the message classes and Lua share.
class SocketUtils {
public:
    /// The body of the next outgoing message. Sending does not empty it. Main thread only.
    static inline RuvoStreamQuick WriteProtoStreamBuffer{1024, false, true};

    /// The pool lock guards `poolData`, the installed schema and the connections' whitelists. Lua never runs under it.
    static inline std::mutex poolLock;
    static inline CCSocketPoolData poolData;

    static inline UnPackByteData unpackData;
};

}  // namespace ZUroz
