#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "script/callbacks/CallbackId.h"

namespace ZUroz {

struct MessageColumns;

/// The flat lists into which messages are decoded, one for each kind of value, in wire order. Lua receives them as one
/// batch and rebuilds the messages from them. The lists keep their storage, so decoding rarely allocates.
class ValuePools {
public:
    /// A number of values for each list.
    struct Counts {
        std::size_t ints = 0, floats = 0, strings = 0, uints = 0;
    };

    explicit ValuePools(Counts capacity);

    void IntListAdd(int32_t value) { intArr.push_back(value); }
    void UIntListAdd(uint32_t value) { uintArr.push_back(value); }
    void FloatListAdd(float value) { floatArr.push_back(value); }
    void StringListAdd(std::string_view bytes) {
        if (stringListLength == stringByteArr.size()) {
            stringByteArr.emplace_back();
        }
        stringByteArr[stringListLength++] = bytes;
    }
    /// Ends a message: records how many values it has added to each list.
    void UpdatePoolDataLengthList();
    /// Removes the values that were added since the last message ended.
    void DiscardUnfinishedMessage();

    /// Removes the messages for whose source `isWanted` returns false.
    void KeepMessages(const std::function<bool(uint32_t source)>& isWanted);

    /// What identifies the connection whose messages are being added.
    uint32_t source = 0;

    Counts Lengths() const { return {intArr.size(), floatArr.size(), stringListLength, uintArr.size()}; }
    bool Empty() const { return poolTypeDataLength.empty(); }
    /// The views last until the pools change.
    MessageColumns Columns() const;
    void Reset();

private:
    std::vector<int32_t> intArr;
    std::vector<uint32_t> uintArr;  // 64-bit ids, the high word first
    std::vector<float> floatArr;
    std::vector<std::string> stringByteArr;  // entries from `stringListLength` on are kept for their storage
    std::size_t stringListLength = 0;
    std::vector<int32_t> poolTypeDataLength;  // four counts for each message
    std::vector<uint32_t> sources;            // by message
    Counts messageStart;                      // the lengths when the last message ended
};

/// The pools that the receive threads of both connections fill.
struct CCSocketPoolData : ValuePools {
    CCSocketPoolData() : ValuePools({.ints = 1024, .floats = 1024, .strings = 1024, .uints = 1024}) {}

    /// Whether the batch is so large that further frames must wait for the next delivery.
    bool IsFull() const {
        const Counts lengths = Lengths();
        return lengths.ints > 3000 || lengths.strings > 1000 || lengths.floats > 1000;
    }
};

/// The result of one message blob. It belongs to the unpack worker until that sets `unpackFinish`, and then to the main
/// thread.
struct UnPackByteData : ValuePools {
    UnPackByteData() : ValuePools({.ints = 12000, .floats = 2000, .strings = 2000, .uints = 6000}) {}

    std::atomic<bool> unpackFinish = false;
    luaBridge::CallbackId callbackId;
};

}  // namespace ZUroz
