#include "script/arrays/Lua51ArrAccess.h"

namespace luaBridge {
namespace {

// Byte offsets in the table header.
constexpr std::size_t kLua51Array = 12;
constexpr std::size_t kLua51Size = 28;

// A slot holds a float, four more bytes of the value, and the type tag.
constexpr std::size_t kLua51SlotSize = 12;
constexpr std::size_t kLua51SlotTag = 8;

}  // namespace

std::string Lua51ArrAccess::ToString() const {
    return "Lua51ArrAccess " + AddressText();
}

uint32_t Lua51ArrAccess::GetArrayCapacity() const {
    return IsValid() ? Load<uint32_t>(TableRawPtr + kLua51Size) : 0;
}

std::byte* Lua51ArrAccess::Slot(int32_t index) const {
    if (index < 1 || index > Load<int32_t>(TableRawPtr + kLua51Size)) {
        ThrowIndexError(index);
    }
    return LoadNarrowAddress(TableRawPtr + kLua51Array) + kLua51SlotSize * static_cast<std::size_t>(index - 1);
}

double Lua51ArrAccess::GetDouble(int32_t index) const {
    return IsValid() ? Load<float>(Slot(index)) : 0;
}

void Lua51ArrAccess::SetDouble(int32_t index, double value) {
    if (IsValid()) {
        std::byte* slot = Slot(index);
        Store(slot, static_cast<float>(value));
        Store(slot + kLua51SlotTag, int32_t{LUA_TNUMBER});
    }
}

}  // namespace luaBridge
