/*
 * Division and formatting join the two 32-bit halves into one integer, while conversion from a
 * double works out each half separately.
 */
#include "kernel/data/RuvoLong.h"

#include <charconv>
#include <cmath>

#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {

uint32_t RuvoBinary64::Div(uint32_t n) {
    if (n == 0) {
        throw runtime::ArgumentError("A number cannot be divided by 0");
    }
    // The quotient replaces the value, so repeated calls with 10 peel off decimal digits from the
    // lowest: 123 returns 3 and leaves 12.
    const uint64_t bits = Bits();
    SetBits(bits / n);
    return static_cast<uint32_t>(bits % n);
}

RuvoLong RuvoLong::FromNumber(double n) {
    return {runtime::ToUInt(std::fmod(n, 4294967296.0)), GF::FloorDoubleUint(n)};
}

std::string RuvoLong::ToStringByRadix(int32_t radix) const {
    if (radix < 2 || radix > 36) {
        LDebug::Error("指定要用于数字到字符串的转换的基数不在从 2 到 36 的范围内。");
        return "";
    }
    // Sized for the longest result, radix 2 with the top bit set.
    char digits[64];
    const char* end = std::to_chars(digits, digits + sizeof(digits), Bits(), radix).ptr;
    return runtime::text::ToUpper(std::string_view(digits, static_cast<std::size_t>(end - digits)));
}

}  // namespace LightQz
