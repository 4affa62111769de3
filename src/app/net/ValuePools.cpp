#include "app/net/ValuePools.h"

#include <cstddef>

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
    sources.push_back(source);
    messageStart = end;
}

void ValuePools::KeepMessages(const std::function<bool(uint32_t source)>& isWanted) {
    const auto erase = [](auto& list, std::size_t begin, std::size_t end) {
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(begin), list.begin() + static_cast<std::ptrdiff_t>(end));
    };
    Counts end = Lengths();
    for (std::size_t i = sources.size(); i-- > 0;) {
        const int32_t* lengths = &poolTypeDataLength[4 * i];
        const Counts begin{end.ints - lengths[0], end.floats - lengths[1], end.strings - lengths[2],
                           end.uints - lengths[3]};
        if (!isWanted(sources[i])) {
            erase(intArr, begin.ints, end.ints);
            erase(floatArr, begin.floats, end.floats);
            erase(stringByteArr, begin.strings, end.strings);
            stringListLength -= end.strings - begin.strings;
            erase(uintArr, begin.uints, end.uints);
            erase(poolTypeDataLength, 4 * i, 4 * i + 4);
            erase(sources, i, i + 1);
        }
        end = begin;
    }
    messageStart = Lengths();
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
    sources.clear();
}

}  // namespace ZUroz
