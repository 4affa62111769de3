/*
 * Builds integer reads on the GetDouble of the subclass, and the error text on its
 * GetArrayCapacity, such as "index error 9 4" for index 9 where 4 is the highest.
 */
#include "script/arrays/LuaArrAccess.h"

#include "runtime/core/Numbers.h"

namespace luaBridge {

int32_t LuaArrAccess::GetInt(int32_t index) const {
    return runtime::ToInt(GetDouble(index));
}

void LuaArrAccess::ThrowIndexError(int32_t index) const {
    throw LuaAdapterException("index error " + std::to_string(index) + " " + std::to_string(GetArrayCapacity()));
}

std::string LuaArrAccess::AddressText() const {
    return std::to_string(reinterpret_cast<uintptr_t>(TableRawPtr));
}

}  // namespace luaBridge
