#include "app/net/MessageManager.h"

#include "app/net/CSMessagePool.h"
#include "app/net/Messages.h"
#include "app/net/PoolTxtData.h"
#include "host/util/ZipUtils.h"
#include "runtime/core/Log.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

MessageManager& MessageManager::Inst() {
    static MessageManager instance;
    CSMessagePool::Inst().F_Register(SM_MessageVersion::ID, CSMessagePool::ClassOf<SM_MessageVersion>,
                                     SM_MessageVersionHandler);
    return instance;
}

void MessageManager::SM_MessageVersionHandler(CSMessage& message) {
    constexpr std::size_t kMaxSchemaSize = std::size_t{16} << 20;
    const auto& schema = dynamic_cast<const SM_MessageVersion&>(message);
    PoolTxtData::Inst().UpdateMessage(schema.version, ZipUtils::UnCompressByGZip(schema.content, kMaxSchemaSize));
    // The flag is set after the call, so that Lua can set a whitelist for the frames that are already waiting.
    try {
        CsCallLuaMgr::SendLogin();
    } catch (...) {
        runtime::Log::Caught("SendLogin");  // An exception that leaves this function means a damaged schema.
    }
    isInited = true;
}

}  // namespace ZUroz
