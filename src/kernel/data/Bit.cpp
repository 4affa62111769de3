#include "kernel/data/Bit.h"

#include <algorithm>
#include <bit>

#include "runtime/core/Log.h"

namespace LightQz {

void Bit::Clear() {
    std::ranges::fill(m_vData, 0);
}

bool Bit::Validate(uint32_t value, int32_t offset, int32_t length) const {
    if (length >= 0 && length < 32 && value >> length != 0) {
        runtime::Log::Warning("value越界");
    }
    const bool inside = offset >= 0 && length >= 1 && length <= 32 && int64_t{offset} + length - 1 <= m_uDigit;
    if (!inside) {
        runtime::Log::Warning("越界");
    }
    return inside;
}

uint32_t Bit::GetValue(int32_t offset, int32_t length) const {
    if (!CanRead(offset, length)) {
        return 0;
    }
    const std::size_t index = GetIndex(offset);
    uint64_t words = m_vData[index];
    if (index + 1 < m_vData.size()) {
        words |= uint64_t{m_vData[index + 1]} << 32;
    }
    return WipeHead(static_cast<uint32_t>(words >> GetOffset(offset)), 32 - length);
}

void Bit::SetValue(uint32_t value, int32_t offset, int32_t length) {
    if (!Validate(value, offset, length)) {
        return;
    }
    const std::size_t index = GetIndex(offset);
    const uint64_t words = uint64_t{WipeHead(value, 32 - length)} << GetOffset(offset);
    m_vData[index] |= static_cast<uint32_t>(words);
    if (index + 1 < m_vData.size()) {
        m_vData[index + 1] |= static_cast<uint32_t>(words >> 32);
    }
}

void Bit::SetBitByBool(int32_t digit, bool flag) {
    if (Validate(0, digit, 1)) {
        uint32_t& word = m_vData[GetIndex(digit)];
        word = flag ? word | GetSingleBit(digit) : word & ~GetSingleBit(digit);
    }
}

bool Bit::IsActive(int32_t digit) const {
    return digit >= 0 && digit <= m_uDigit && (m_vData[GetIndex(digit)] & GetSingleBit(digit)) != 0;
}

bool Bit::Equal(const Bit* other) const {
    return other != nullptr && m_type == other->m_type && m_uDigit == other->m_uDigit && m_vData == other->m_vData;
}

bool Bit::MatchPatten(const Bit* patten) const {
    if (patten == nullptr || patten->m_uDigit > m_uDigit) {
        return false;
    }
    for (std::size_t i = 0; i < patten->m_vData.size(); ++i) {
        if ((m_vData[i] & patten->m_vData[i]) != patten->m_vData[i]) {
            return false;
        }
    }
    return true;
}

int32_t Bit::GetLength(int32_t value) {
    return std::bit_width(static_cast<uint32_t>(value));
}

void Bit32::Initialize() {
    m_uDigit = 31;
    m_vData.resize(1);
}

void Bit64::Initialize() {
    m_uDigit = 63;
    m_vData.assign(2, 0);
}

void Bit128::Initialize() {
    m_uDigit = 127;
    m_vData.assign(4, 0);
}

void BitAny::Reset(int32_t count) {
    m_uDigit = std::max(count, -1);
    m_vData.assign(GetIndex(m_uDigit) + 1, 0);
}

bool BitAny::CanRead(int32_t offset, int32_t length) const {
    const bool inside = length >= 1 && length <= 32 && offset >= 0 && offset < m_uDigit;
    if (!inside) {
        runtime::Log::Warning("越界");
    }
    return inside;
}

}  // namespace LightQz
