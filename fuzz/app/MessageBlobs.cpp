// A schema, then a message blob. The parity of its length chooses the byte order.

#include "app/net/PoolMessageManage.h"
#include "app/net/SocketUtils.h"
#include "app/net/UnpackManager.h"
#include "fuzz/Driver.h"
#include "fuzz/app/FuzzedSchema.h"

static const FuzzTarget messageBlobs("MessageBlobs", [](std::span<const uint8_t> input) {
    using namespace ZUroz;
    PoolMessageManage::SetjsonData(TakeFuzzedSchema(input));
    const FuzzedClasses classes;
    RuvoStreamQuick blob(RuvoStreamQuick::Bytes(input.begin(), input.end()), input.size() % 2 != 0, true);
    try {
        UnpackManager::UnpackData(blob);
    } catch (const runtime::Error&) {
    }
    CheckPoolCounts(SocketUtils::unpackData);
    UnpackManager::clear();
    PoolMessageManage::SetjsonData(nullptr);
});
