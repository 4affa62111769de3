#pragma once

#include <cstdint>
#include <string>

namespace LightQz {

/// An unsigned 64-bit integer stored as two 32-bit halves, as the network and the scripts handle it.
class RuvoBinary64 {
public:
    constexpr RuvoBinary64(uint32_t low, uint32_t high) : _low(low), _internalHigh(high) {}

    // In-place arithmetic that wraps on overflow.
    void Add(uint32_t n) { SetBits(Bits() + n); }
    void Mul(uint32_t n) { SetBits(Bits() * n); }
    /// Returns the remainder; throws ArgumentError for 0.
    uint32_t Div(uint32_t n);
    void BitwiseNot() { SetBits(~Bits()); }

    uint32_t _low;

protected:
    constexpr uint64_t Bits() const { return uint64_t{_internalHigh} << 32 | _low; }
    void SetBits(uint64_t bits) {
        _low = static_cast<uint32_t>(bits);
        _internalHigh = static_cast<uint32_t>(bits >> 32);
    }

    uint32_t _internalHigh;
};

/// A 64-bit id assigned by the game server, for example to voice messages, chat partners and senders.
class RuvoLong : public RuvoBinary64 {
public:
    static const RuvoLong ZERO, ONE;
    static const RuvoLong SIGN;  // all bits set
    static const RuvoLong MARK;  // -128

    using RuvoBinary64::RuvoBinary64;

    constexpr uint32_t high() const { return _internalHigh; }
    void Sethigh(uint32_t value) { _internalHigh = value; }

    /// Exact for integers up to 2^53. A negative value gives 0.
    static RuvoLong FromNumber(double n);
    constexpr int64_t ToLong() const { return static_cast<int64_t>(Bits()); }
    constexpr double ToNum() const { return static_cast<double>(ToLong()); }
    /// Formats the value as unsigned, with digits 0 to 9 and A to Z. A radix outside 2 to 36 is logged and gives an
    /// empty string.
    std::string ToStringByRadix(int32_t radix) const;
    constexpr uint8_t ByteValue() const { return static_cast<uint8_t>(_low); }

    bool Equal(const RuvoLong* other) const { return other != nullptr && Bits() == other->Bits(); }
    constexpr bool operator==(const RuvoLong& other) const { return Bits() == other.Bits(); }

    using RuvoBinary64::Add;
    /// Bitwise AND, despite the name.
    constexpr RuvoLong Add(const RuvoLong& other) const { return {_low & other._low, high() & other.high()}; }
    constexpr RuvoLong Or(const RuvoLong& other) const { return {_low | other._low, high() | other.high()}; }
    constexpr RuvoLong Xor(const RuvoLong& other) const { return {_low ^ other._low, high() ^ other.high()}; }
};

inline constexpr RuvoLong RuvoLong::ZERO{0, 0};
inline constexpr RuvoLong RuvoLong::ONE{1, 0};
inline constexpr RuvoLong RuvoLong::SIGN{0xFFFFFFFF, 0xFFFFFFFF};
inline constexpr RuvoLong RuvoLong::MARK{0xFFFFFF80, 0xFFFFFFFF};

}  // namespace LightQz
