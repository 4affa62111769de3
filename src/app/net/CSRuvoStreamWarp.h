#pragma once

#include <utility>

#include "app/net/RuvoStreamQuick.h"
#include "app/net/SocketUtils.h"

namespace ZUroz {

/// Gives the message classes and Lua's `ProtoBridge` the two streams that their fields go to and come from.
class CSRuvoStreamWarp {
public:
    /// The shared outgoing buffer. Main thread only.
    static RuvoStreamQuick& Out() { return SocketUtils::WriteProtoStreamBuffer; }
    /// The message that the calling thread is reading, or an empty stream while it reads none.
    static RuvoStreamQuick& In() {
        static thread_local RuvoStreamQuick none(RuvoStreamQuick::Bytes(), false, true);
        return ReadProtoStreamBuffer != nullptr ? *ReadProtoStreamBuffer : none;
    }

    /// Makes `In` return the stream on this thread for as long as it exists.
    class Reading {
    public:
        explicit Reading(RuvoStreamQuick& stream) : outer(std::exchange(ReadProtoStreamBuffer, &stream)) { ++depth; }
        ~Reading() {
            ReadProtoStreamBuffer = outer;
            --depth;
        }
        Reading(const Reading&) = delete;
        Reading& operator=(const Reading&) = delete;

        /// The number of messages that this thread is reading inside each other.
        static int Depth() { return depth; }

    private:
        static inline thread_local int depth = 0;
        RuvoStreamQuick* const outer;
    };

private:
    static inline thread_local RuvoStreamQuick* ReadProtoStreamBuffer = nullptr;
};

}  // namespace ZUroz
