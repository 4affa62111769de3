#pragma once

#include <string_view>

#include "script/arrays/LuaArrAccess.h"

namespace luaBridge {

/// How the running LuaJIT lays out tables and numbers. The settings hold for the whole process.
struct LuaJitType {
    static constexpr int32_t LJ_TNUMX = -14;

    // The format of a slot, which `LuaJitArrAccess::AutoDetectArch` finds out.
    static inline int32_t LJ_TISNUM = LJ_TNUMX;  // the type tag of an integer
    static inline bool LJ_DUALNUM = true;        // integers may be stored with a tag instead of as doubles
    static inline bool GC64 = false;             // type tags have 17 bits

    /// The table header holds 64-bit addresses. Probing cannot find this out, because it needs the header to do so.
    static inline bool WideHeader = false;
    /// Sets `WideHeader` as the linked LuaJIT has it. LuaSingleton calls this at every boot.
    static void UseLinkedHeaderLayout();

    /// Restores the initial settings, for tests.
    static void Reset();
};

/// Access to a table of LuaJIT. The valid indices start at 0.
class LuaJitArrAccess final : public LuaArrAccess {
public:
    std::string ToString() const override;
    uint32_t GetArrayCapacity() const override;
    double GetDouble(int32_t index) const override;
    void SetDouble(int32_t index, double value) override;

    /// Tries the known slot formats until the pinned table reads as {32167, 9527.5, -2000000}; throws
    /// LuaAdapterException if none does.
    void AutoDetectArch() override;
    bool IsArchCorrect() const;

    // These check nothing: a table must be pinned, the index valid and the slot of that format.
    int32_t GetIntFast(int32_t index) const { return Load<int32_t>(UncheckedSlot(index)); }
    double GetDoubleFast(int32_t index) const { return Load<double>(UncheckedSlot(index)); }

    static void LogDebug(std::string_view text);

private:
    uint32_t SlotCount() const;
    std::byte* UncheckedSlot(int32_t index) const;
    std::byte* Slot(int32_t index) const;
};

}  // namespace luaBridge
