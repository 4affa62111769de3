#include "app/net/UnpackManager.h"

#include "app/net/CSMessagePool.h"
#include "app/net/MessageDecoder.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/SocketUtils.h"
#include "kernel/parallel/WorkerThread.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

void UnpackManager::read(RuvoStreamQuick val, luaBridge::CallbackId callbackId, runtime::Delegate<void()> onFailed) {
    WaitList.push_back({std::move(val), callbackId, std::move(onFailed)});
}

void UnpackManager::SingletonUpdate() {
    // The worker publishes its result before it clears `s_decoding`, so the two are read in the opposite order.
    if (s_decoding || SocketUtils::unpackData.unpackFinish) {
        return;
    }
    if (ReceiveThread.joinable()) {
        ReceiveThread.join();
    }
    if (const auto onFailed = std::exchange(s_onFailed, nullptr)) {
        onFailed();
    }
    if (WaitList.empty()) {
        return;
    }
    Blob blob = std::move(WaitList.front());
    WaitList.pop_front();
    s_onFailed = std::move(blob.onFailed);
    s_decoding = true;
    try {
        ReceiveThread = std::jthread(ReadPackage, std::move(blob));
    } catch (...) {
        s_decoding = false;
        throw;
    }
}

void UnpackManager::ReadPackage(std::stop_token stop, Blob blob) {
    LightQz::SetCurrentThreadPriority(LightQz::ThreadPriority::BelowNormal);
    UnPackByteData& result = SocketUtils::unpackData;
    try {
        UnpackData(blob.stream, std::move(stop));
        result.callbackId = blob.callbackId;
        result.unpackFinish = true;
    } catch (const std::exception& error) {
        s_failed = true;
        runtime::Log::Error(errorMsg() + ": " + error.what());
        result.Reset();
    }
    s_decoding = false;
}

void UnpackManager::UnpackData(RuvoStreamQuick& buf, std::stop_token stop) {
    const std::shared_ptr<const PoolFirstTypeCC> schema = PoolMessageManage::jsonData();
    do {
        if (buf.Remaining() < 4) {
            throw runtime::ParseError("The blob ends inside a frame!");
        }
        // The length and the reserved field are not used: each frame begins where the body before it ended.
        buf.ReadInt();
        buf.ReadInt();
        const int16_t id = buf.ReadShort();
        if (id == 0) {
            throw runtime::ParseError("The blob holds a frame with the id 0!");
        }
        if (CSMessagePool::Inst().IsCSMessage(id)) {
            CSMessagePool::Inst().Receive(id, buf);
            continue;
        }
        if (!MessageDecoder(schema.get(), buf, SocketUtils::unpackData, MAX_LIST_LEN).Decode(id)) {
            throw runtime::ParseError("The blob holds too many elements!");
        }
    } while (buf.Remaining() > 0 && !stop.stop_requested());
}

void UnpackManager::Deliver() {
    UnPackByteData& result = SocketUtils::unpackData;
    // The flag is cleared first, because Lua may ask for a delivery from inside this one.
    if (!result.unpackFinish.exchange(false)) {
        return;
    }
    s_onFailed = nullptr;
    try {
        if (result.callbackId.IsCurrent()) {
            CsCallLuaMgr::ReceiveByteMessage(result.Columns(), result.callbackId);
        }
    } catch (...) {
        runtime::Log::Caught("ReceiveByteMessage");
    }
    result.Reset();
}

void UnpackManager::clear() {
    ReceiveThread = {};  // asks the worker to stop and waits for it
    WaitList.clear();
    s_onFailed = nullptr;
    s_failed = false;
    SocketUtils::unpackData.unpackFinish = false;
    SocketUtils::unpackData.Reset();
}

}  // namespace ZUroz
