#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <string>
#include <thread>

#include "app/net/RuvoStreamQuick.h"
#include "runtime/core/Delegate.h"
#include "script/callbacks/CallbackId.h"

namespace ZUroz {

/// Decodes message blobs on a worker thread, one at a time and in order. A blob is a file of protocol frames, which
/// `HttpBridge` queues together with the Lua callback id that receives its values. Main thread only.
class UnpackManager {
public:
    /// The largest element count of an array, list or map.
    static constexpr int32_t MAX_LIST_LEN = 99999999;

    /// The callback id of a blob that cannot be decoded is never called. `onFailed` is called in its place.
    static void read(RuvoStreamQuick val, luaBridge::CallbackId callbackId, runtime::Delegate<void()> onFailed = {});
    /// Starts the next blob once the previous one has been delivered or has failed.
    static void SingletonUpdate();
    /// Passes a finished blob to Lua. An error in Lua is logged.
    static void Deliver();
    /// Ends the worker, and drops the queue and the undelivered result. Nobody is called for them.
    static void clear();

    /// True while blobs are queued or being decoded.
    static bool isStart() { return !WaitList.empty() || ReceiveThread.joinable(); }
    /// "error data format" once a blob has failed.
    static std::string errorMsg() { return s_failed ? "error data format" : ""; }

    /// Decodes all frames into `SocketUtils::unpackData`, by the schema that is installed when it starts. Malformed
    /// data throws. This is the work of the worker thread.
    static void UnpackData(RuvoStreamQuick& buf, std::stop_token stop = {});

private:
    struct Blob {
        RuvoStreamQuick stream;
        luaBridge::CallbackId callbackId;
        runtime::Delegate<void()> onFailed;
    };

    static void ReadPackage(std::stop_token stop, Blob blob);

    static inline std::deque<Blob> WaitList;
    static inline runtime::Delegate<void()> s_onFailed;  // of the blob that is neither delivered nor has failed yet
    static inline std::atomic<bool> s_decoding = false, s_failed = false;
    static inline std::jthread ReceiveThread;
};

}  // namespace ZUroz
