#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>

#include "runtime/core/Errors.h"
#include "runtime/lua/Userdata.h"

namespace luaBridge {

/// An index outside a pinned table, or a Lua runtime whose memory layout is not known.
class LuaAdapterException : public runtime::Error {
public:
    using Error::Error;
};

/// Reads and writes the numbers in the array part of a Lua table directly in memory, without the Lua stack. There is
/// one subclass per memory layout; scripts get an object from LuaArrAccessAPI.
///
/// While no table is pinned, reads give 0 and writes do nothing. An index outside the array part throws
/// LuaAdapterException. The table's header is read on every access, so the array may grow between two of them.
class LuaArrAccess : public runtime::lua::Shared {
public:
    static void Describe(runtime::TypeInfo<LuaArrAccess>& type) { type.Name("stable.LuaArrAccess"); }
    const runtime::Type& ExactType() const override { return runtime::TypeOf<LuaArrAccess>(); }

    virtual std::string ToString() const = 0;
    /// The caller must keep the table alive until `OnGC`.
    void OnPin(const void* table) { TableRawPtr = static_cast<const std::byte*>(table); }
    void OnGC() { TableRawPtr = nullptr; }
    bool IsValid() const { return TableRawPtr != nullptr; }
    /// Finds out how the runtime stores numbers, if it has more than one way.
    virtual void AutoDetectArch() {}

    /// The highest valid index.
    virtual uint32_t GetArrayCapacity() const = 0;
    /// Truncates toward zero. Not a number, which includes a slot that holds no number, gives 0.
    int32_t GetInt(int32_t index) const;
    void SetInt(int32_t index, int32_t value) { SetDouble(index, value); }
    virtual double GetDouble(int32_t index) const = 0;
    virtual void SetDouble(int32_t index, double value) = 0;

protected:
    template <class T>
    static T Load(const std::byte* address) {
        T value;
        std::memcpy(&value, address, sizeof(value));
        return value;
    }
    template <class T>
    static void Store(std::byte* address, T value) {
        std::memcpy(address, &value, sizeof(value));
    }
    /// Reads an address that is stored in 32 bits.
    static std::byte* LoadNarrowAddress(const std::byte* address) {
        return reinterpret_cast<std::byte*>(uintptr_t{Load<uint32_t>(address)});
    }
    [[noreturn]] void ThrowIndexError(int32_t index) const;
    std::string AddressText() const;

    const std::byte* TableRawPtr = nullptr;
};

}  // namespace luaBridge
