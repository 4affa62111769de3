#pragma once

#include <cstdlib>

#include "app/net/CSMessagePool.h"
#include "app/net/Messages.h"
#include "app/net/PoolFirstTypeCC.h"
#include "app/net/ValuePools.h"
#include "script/calls/CsCallLuaMgr.h"

/// Builds a schema from the start of a fuzz input and removes those bytes. The first byte is the number of fields, and
/// each field is its message id and three type codes. With the first byte 255, the schema is JSON text up to a zero.
inline std::shared_ptr<const ZUroz::PoolFirstTypeCC> TakeFuzzedSchema(std::span<const uint8_t>& input) {
    const auto take = [&input]() -> int32_t {
        const int32_t byte = input.empty() ? 0 : input.front();
        input = input.subspan(input.empty() ? 0 : 1);
        return byte;
    };
    const int32_t count = take();
    if (count == 255) {
        std::string text;
        while (const int32_t character = take()) {
            text.push_back(static_cast<char>(character));
        }
        return ZUroz::PoolFirstTypeCC::Parse(text);
    }
    std::vector<ZUroz::PoolFirstTypeCCAttr> messages = {{0, {}}, {1, {}}, {2, {}}, {-1, {}}};
    for (int32_t i = count % 16; i > 0; --i) {
        ZUroz::PoolFirstTypeCCAttrEx& field = messages[take() % 4].attr.emplace_back();
        for (int32_t* type : {&field.type, &field.kt, &field.vt}) {
            *type = -(take() % 19);
        }
    }
    return std::make_shared<ZUroz::PoolFirstTypeCC>(messages);
}

/// Aborts unless the counts of the messages add up to the values in the pools.
inline void CheckPoolCounts(const ZUroz::ValuePools& pools) {
    const ZUroz::MessageColumns columns = pools.Columns();
    std::size_t left[] = {columns.ints.size(), columns.floats.size(), columns.strings.size(), columns.uints.size()};
    for (std::size_t i = 0; i < columns.poolTypeDataLength.size(); ++i) {
        left[i % 4] -= columns.poolTypeDataLength[i];
    }
    if ((left[0] | left[1] | left[2] | left[3]) != 0) {
        std::abort();
    }
}

/// While it exists, the ids 3 to 5 are read by message classes.
struct FuzzedClasses {
    FuzzedClasses() {
        pool.F_RegisterBean(3, ZUroz::CSMessagePool::ClassOf<ZUroz::SM_MessageVersion>);
        pool.F_RegisterBean(4, ZUroz::CSMessagePool::ClassOf<ZUroz::CM_ChatVoice>);
        pool.F_RegisterBean(5, ZUroz::CSMessagePool::ClassOf<Collections>);
    }
    ~FuzzedClasses() {
        for (const int32_t id : {3, 4, 5}) {
            pool.F_Unregister(id);
        }
        while (pool.TakeReceived()) {
        }
    }

    struct Collections : ZUroz::CSMessage {
        void reading() override {
            Map<std::string, int16_t> shorts;
            Map<int32_t, std::shared_ptr<CSMessage>> beans;
            Messages<CSMessage> list;
            switch (readByte() % 7) {
                case 0: readStringToShortDic(shorts); break;
                case 1: readIntToMessageDic(beans); break;
                case 2: readMsgTemplateList(list); break;
                case 3: readMessageList2List(list); break;
                case 4: readMessageArray(); break;
                case 5: readShortList(); break;
                default: readBean(); break;
            }
        }
    };

    ZUroz::CSMessagePool& pool = ZUroz::CSMessagePool::Inst();
};
