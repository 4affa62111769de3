#include "app/net/ValuePools.h"

#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

ValuePools::ValuePools(Counts capacity) {
    intArr.reserve(capacity.ints);
    floatArr.reserve(capacity.floats);
    stringByteArr.reserve(capacity.strings);
    uintArr.reserve(capacity.uints);
}

void ValuePools::UpdatePoolDataLengthList() {
    const Counts end = Lengths();
    poolTypeDataLength.push_back(static_cast<int32_t>(end.ints - messageStart.ints));
    poolTypeDataLength.push_back(static_cast<int32_t>(end.floats - messageStart.floats));
    poolTypeDataLength.push_back(static_cast<int32_t>(end.strings - messageStart.strings));
    poolTypeDataLength.push_back(static_cast<int32_t>(end.uints - messageStart.uints));
    messageStart = end;
}

void ValuePools::DiscardUnfinishedMessage() {
    intArr.resize(messageStart.ints);
    floatArr.resize(messageStart.floats);
    stringListLength = messageStart.strings;
    uintArr.resize(messageStart.uints);
}

MessageColumns ValuePools::Columns() const {
    return {.ints = intArr,
            .strings = std::span(stringByteArr).first(stringListLength),
            .floats = floatArr,
            .uints = uintArr,
            .poolTypeDataLength = poolTypeDataLength};
}

void ValuePools::Reset() {
    messageStart = {};
    DiscardUnfinishedMessage();
    poolTypeDataLength.clear();
}

}  // namespace ZUroz
