#pragma once

#include "script/arrays/LuaArrAccess.h"

namespace luaBridge {

/// Access to a table of a Lua 5.1 runtime with 32-bit addresses and single-precision numbers. The valid indices start
/// at 1.
class Lua51ArrAccess final : public LuaArrAccess {
public:
    std::string ToString() const override;
    uint32_t GetArrayCapacity() const override;
    double GetDouble(int32_t index) const override;
    void SetDouble(int32_t index, double value) override;

private:
    std::byte* Slot(int32_t index) const;
};

}  // namespace luaBridge
