/*
 * Keeps the installed schema behind the pool lock and runs a new decoder over it for each message
 * body.
 */
#include "app/net/PoolMessageManage.h"

#include "app/net/MessageDecoder.h"
#include "app/net/PoolTxtData.h"
#include "app/net/SocketUtils.h"

namespace ZUroz {

void PoolMessageManage::InitData() {
    PoolTxtData::Inst().InitData();
}

std::shared_ptr<const PoolFirstTypeCC> PoolMessageManage::jsonData() {
    const std::lock_guard lock(SocketUtils::poolLock);
    return s_jsonData;
}

void PoolMessageManage::SetjsonData(std::shared_ptr<const PoolFirstTypeCC> schema) {
    const std::lock_guard lock(SocketUtils::poolLock);
    // The old schema moves into the parameter, which outlives the lock guard, so it is released
    // only after unlocking.
    s_jsonData.swap(schema);
}

void PoolMessageManage::read(RuvoStreamQuick& buf, int16_t id) {
    // Reads the field directly, because `jsonData` would lock the mutex that the caller already
    // holds.
    MessageDecoder(s_jsonData.get(), buf, SocketUtils::poolData, MAX_LIST_LEN).Decode(id);
}

}  // namespace ZUroz
