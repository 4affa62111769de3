#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// A pooled bit set that is accessed bit by bit or in fields of up to 32 bits, and can be matched against a pattern.
/// Get one from `BitFactory` and return it to the pool manager. An access out of range logs a warning, reads 0 and
/// changes nothing.
class Bit : public PoolObject {
public:
    /// The highest valid bit.
    int32_t m_uDigit = -1;

    void Clear();
    /// Returns a field; the bit at `offset` becomes the least significant bit.
    uint32_t GetValue(int32_t offset, int32_t length) const;
    /// ORs `value` into the field; bits that are already set stay set.
    void SetValue(uint32_t value, int32_t offset, int32_t length);
    void SetBitByBool(int32_t digit, bool flag);
    bool IsActive(int32_t digit) const;

    /// Whether both sets have the same type, size and bits.
    bool Equal(const Bit* other) const;
    /// Whether this set has every bit that the pattern has. A larger pattern never matches.
    bool MatchPatten(const Bit* patten) const;
    /// Whether the field lies inside the set. A value too wide for its field is only warned about.
    bool Validate(uint32_t value, int32_t offset, int32_t length) const;

    // Operations on a single word. `digit` is taken modulo 32.
    static uint32_t WipeHead(uint32_t value, int32_t digit) { return value & (~0u >> (digit & 31)); }
    static uint32_t WipeTail(uint32_t value, int32_t digit) { return value & (~0u << (digit & 31)); }
    static uint32_t LogicMoveRight(uint32_t value, int32_t digit) { return value >> (digit & 31); }
    static uint32_t GetSingleBit(int32_t digit) { return 1u << (digit & 31); }

    /// The index of the word that holds a bit, and the bit's offset within that word.
    static int32_t GetIndex(int32_t digit) { return digit / 32; }
    static int32_t GetOffset(int32_t digit) { return digit % 32; }
    /// The number of significant bits; 32 for a negative value.
    static int32_t GetLength(int32_t value);

protected:
    using PoolObject::PoolObject;
    virtual bool CanRead(int32_t offset, int32_t length) const { return Validate(0, offset, length); }

    std::vector<uint32_t> m_vData;  // bit 0 is the lowest of the first word
};

/// A set of 32 bits.
class Bit32 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit32;
    Bit32() : Bit(kPoolType) {}
    /// Does not clear the bits of the previous use; callers clear the set themselves.
    void Initialize() override;
};

/// A set of 64 bits.
class Bit64 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit64;
    Bit64() : Bit(kPoolType) {}
    void Initialize() override;
};

/// A set of 128 bits.
class Bit128 final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBit128;
    Bit128() : Bit(kPoolType) {}
    void Initialize() override;
};

/// A bit set of any other size. `Reset(count)` makes bits 0 to `count` inclusive valid; a negative count leaves none.
class BitAny final : public Bit {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBitAny;
    BitAny() : Bit(kPoolType) {}
    void Initialize() override {}
    void Reset(int32_t count);
    std::span<const uint32_t> AllValue() const { return m_vData; }

protected:
    /// A field may extend past the end, where it reads 0, but may not start at the last bit.
    bool CanRead(int32_t offset, int32_t length) const override;
};

}  // namespace LightQz
