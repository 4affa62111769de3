/*
 * Reads and writes LuaJIT array slots at fixed offsets, steered by the settings in LuaJitType. The
 * header layout has to be set before the first access, since it leads to the slots; the slot
 * format can then be probed with a table of known values. On a read, the tag in a slot's upper
 * half decides between integer and double.
 */
#include "script/arrays/LuaJitArrAccess.h"

#include <cmath>

#include "runtime/core/Log.h"
#include "runtime/lua/State.h"

namespace luaBridge {
namespace {

// Byte offsets in a table header with 32-bit and with 64-bit addresses.
constexpr std::size_t kJitNarrowArray = 8;
constexpr std::size_t kJitNarrowSize = 24;
constexpr std::size_t kJitWideArray = 16;
constexpr std::size_t kJitWideSize = 48;

// A slot is a double, or an integer in its lower half with a type tag in its upper half.
constexpr std::size_t kJitSlotSize = 8;
constexpr std::size_t kJitSlotTag = 4;
constexpr int32_t kIntegerTagOf64BitBuilds = -65537;  // those without 64-bit references

bool IsIntegerTag(int32_t upperHalf) {
    if (LuaJitType::GC64) {
        // With 17-bit tags the lower 15 bits of this half belong to the value, so the shift drops
        // them: -458752 to -425985 all give -14.
        return upperHalf >> 15 == LuaJitType::LJ_TISNUM;
    }
    return LuaJitType::LJ_DUALNUM && upperHalf == LuaJitType::LJ_TISNUM;
}

}  // namespace

void LuaJitType::UseLinkedHeaderLayout() {
    WideHeader = runtime::lua::State::Has64BitReferences();
}

void LuaJitType::Reset() {
    // WideHeader goes back to false too, so UseLinkedHeaderLayout has to run again before a table
    // with 64-bit addresses is read.
    LJ_TISNUM = LJ_TNUMX;
    LJ_DUALNUM = true;
    GC64 = false;
    WideHeader = false;
}

std::string LuaJitArrAccess::ToString() const {
    return "LuaJitTablePin " + AddressText();
}

uint32_t LuaJitArrAccess::SlotCount() const {
    return Load<uint32_t>(TableRawPtr + (LuaJitType::WideHeader ? kJitWideSize : kJitNarrowSize));
}

std::byte* LuaJitArrAccess::UncheckedSlot(int32_t index) const {
    std::byte* array = LuaJitType::WideHeader ? Load<std::byte*>(TableRawPtr + kJitWideArray)
                                              : LoadNarrowAddress(TableRawPtr + kJitNarrowArray);
    return array + kJitSlotSize * static_cast<std::size_t>(index);
}

std::byte* LuaJitArrAccess::Slot(int32_t index) const {
    if (index < 0 || static_cast<uint32_t>(index) >= SlotCount()) {
        ThrowIndexError(index);
    }
    return UncheckedSlot(index);
}

uint32_t LuaJitArrAccess::GetArrayCapacity() const {
    // Index 0 takes a slot, so 4 slots give 3. The test for 0 keeps the subtraction from wrapping
    // around.
    return IsValid() && SlotCount() != 0 ? SlotCount() - 1 : 0;
}

double LuaJitArrAccess::GetDouble(int32_t index) const {
    if (!IsValid()) {
        return 0;
    }
    const std::byte* slot = Slot(index);
    return IsIntegerTag(Load<int32_t>(slot + kJitSlotTag)) ? Load<int32_t>(slot) : Load<double>(slot);
}

void LuaJitArrAccess::SetDouble(int32_t index, double value) {
    if (IsValid()) {
        // LuaJIT takes some bit patterns of NaN for references to objects.
        Store(Slot(index), std::isnan(value) ? std::nan("") : value);
    }
}

bool LuaJitArrAccess::IsArchCorrect() const {
    // GetInt(2) is 9527 because it truncates 9527.5. An index past the array part throws instead
    // of giving false.
    return GetInt(1) == 32167 && GetInt(2) == 9527 && std::abs(GetDouble(2) - 9527.5) < 0.00001 &&
           GetInt(3) == -2000000;
}

void LuaJitArrAccess::AutoDetectArch() {
    // The tries change the process-wide settings and read the same pinned table; the first that
    // fits stays in force.
    const auto found = [this](std::string_view name) {
        const bool correct = IsArchCorrect();
        if (correct) {
            LogDebug(name);
        }
        return correct;
    };
    if (found("luajit with default arch")) {
        return;
    }
    if (!LuaJitType::GC64) {
        LuaJitType::LJ_TISNUM = kIntegerTagOf64BitBuilds;
        if (found("luajit with LJ64 + !GC64")) {
            return;
        }
    }
    LuaJitType::GC64 = true;
    LuaJitType::LJ_TISNUM = LuaJitType::LJ_TNUMX;
    if (found("luajit with LJ64 + GC64")) {
        return;
    }
    LuaJitType::GC64 = false;
    if (found("luajit with LJ32 + !GC64")) {
        return;
    }
    // With this off and GC64 false, every slot is read as a double.
    LuaJitType::LJ_DUALNUM = false;
    if (!found("luajit with DUALNUM == false")) {
        throw LuaAdapterException("unknown arch for lua jit, try to modify this function to support it");
    }
}

void LuaJitArrAccess::LogDebug(std::string_view text) {
    runtime::Log::Information(text);
}

}  // namespace luaBridge
