#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// A pooled set of flags, read and written bit by bit or in fields of up to 32 bits, and tested against another set
/// used as a pattern. Taken through `BitFactory`, given back to the pool manager. What lies outside the set is refused
/// with a warning: it reads as 0 and changes nothing.
class Bit : public PoolObject {
public:
    /// The highest valid bit.
    int32_t m_uDigit = -1;

    void Clear();
    /// The field's bits, the one at `offset` lowest.
    uint32_t GetValue(int32_t offset, int32_t length) const;
    /// Sets the field's bits that `value` has; the others stay as they are.
    void SetValue(uint32_t value, int32_t offset, int32_t length);
    void SetBitByBool(int32_t digit, bool flag);
    bool IsActive(int32_t digit) const;

    /// Same kind, same size, same bits.
    bool Equal(const Bit* other) const;
    /// Whether this set has every bit that the pattern has. A larger pattern never matches.
    bool MatchPatten(const Bit* patten) const;
    /// Whether the field lies inside the set. A value too wide for its field is only warned about.
    bool Validate(uint32_t value, int32_t offset, int32_t length) const;

    // One word. `digit` counts modulo 32.
    static uint32_t WipeHead(uint32_t value, int32_t digit) { return value & (~0u >> (digit & 31)); }
    static uint32_t WipeTail(uint32_t value, int32_t digit) { return value & (~0u << (digit & 31)); }
    static uint32_t LogicMoveRight(uint32_t value, int32_t digit) { return value >> (digit & 31); }
    static uint32_t GetSingleBit(int32_t digit) { return 1u << (digit & 31); }

    /// The word that holds a bit, and the bit's place in it.
    static int32_t GetIndex(int32_t digit) { return digit / 32; }
    static int32_t GetOffset(int32_t digit) { return digit % 32; }
    /// The number of significant bits; 32 for a negative value.
    static int32_t GetLength(int32_t value);

protected:
    using PoolObject::PoolObject;
    virtual bool CanRead(int32_t offset, int32_t length) const { return Validate(0, offset, length); }

    std::vector<uint32_t> m_vData;  // bit 0 is the lowest of the first word
};

class Bit32 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit32;
    Bit32() : Bit(kPoolType) {}
    /// Keeps the bits that the set had when it was given back: its users clear it.
    void Initialize() override;
};

class Bit64 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit64;
    Bit64() : Bit(kPoolType) {}
    void Initialize() override;
};

class Bit128 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit128;
    Bit128() : Bit(kPoolType) {}
    void Initialize() override;
};

/// Any other size. Holds the bits from 0 up to and including the count it is given; none for a negative one.
class BitAny final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBitAny;
    BitAny() : Bit(kPoolType) {}
    void Initialize() override {}
    void Reset(int32_t count);
    std::span<const uint32_t> AllValue() const { return m_vData; }

protected:
    /// A field may run past the end, where it reads 0, but not start at the last bit.
    bool CanRead(int32_t offset, int32_t length) const override;
};

}  // namespace LightQz
