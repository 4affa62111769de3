/*
 * Converts numbers to integers and to text, and text to numbers. Conversions to integers go
 * through Saturate, which clamps before it casts. Formatting splits a number into its shortest
 * decimal digits and an exponent, rounds those digits and lays them out with or without an
 * exponent; doubles with few decimals take a shorter path. Parsing accepts a text only if the
 * number fills it completely.
 */
#include "runtime/core/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "runtime/core/Text.h"

namespace runtime {
namespace {

// Clamps first, because casting a double that the integer type cannot hold is undefined. For int32
// the upper bound is 2^31 = 2147483648, and values from there on give 2147483647. Negative values
// give 0 for unsigned types.
template <class Integer>
Integer Saturate(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) {
        return 0;
    }
    // The largest int64 is not representable as a double, so compare with the next power of two.
    if (value >= std::ldexp(1.0, Limits::digits)) {
        return Limits::max();
    }
    return value <= static_cast<double>(Limits::min()) ? Limits::min() : static_cast<Integer>(value);
}

/// A finite number in decimal form: its shortest digits, with the point after the first, times ten to the `exponent`.
/// Rounding works on these digits, so 1.005 rounds up although its binary value is slightly smaller.
struct Decimal {
    bool negative = false;
    // The shortest form of a double has at most 17 digits.
    char digits[20];
    int count = 0;
    int exponent = 0;

    // Expects a finite value. 123.45 is printed as "1.2345e+02", which gives the digits 12345, a
    // count of 5 and an exponent of 2. The sign is kept apart, also for negative zero.
    template <class Real>
    explicit Decimal(Real value) : negative(std::signbit(value)) {
        char text[40];
        const auto end = std::to_chars(text, text + sizeof(text), std::abs(value), std::chars_format::scientific).ptr;
        const char* at = text;
        for (; *at != 'e'; ++at) {
            if (*at != '.') {
                digits[count++] = *at;
            }
        }
        // from_chars does not accept a plus sign, so it is skipped; a minus sign is left in.
        std::from_chars(at + (at[1] == '+' ? 2 : 1), end, exponent);
    }

    /// Keeps `most` digits, halves away from zero.
    void Round(int most) {
        if (most >= count) {
            return;
        }
        // `most` may be zero or less if all digits lie behind the last decimal place. At zero the
        // first digit still decides: 0.006 with two decimals becomes 0.01. Below zero the number
        // is too small to round up.
        const bool up = most >= 0 && digits[most] >= '5';
        count = std::max(most, 0);
        if (up) {
            int i = count - 1;
            // Carries through nines: 9.99 cut to two digits turns 99 into 00, and then into a
            // single 1 with the exponent raised to 1, which reads as 10.
            for (; i >= 0 && digits[i] == '9'; --i) {
                digits[i] = '0';
            }
            if (i >= 0) {
                ++digits[i];
            } else {
                digits[0] = '1';
                count = 1;
                ++exponent;
            }
        }
    }

    void DropZeros() {
        while (count > 0 && digits[count - 1] == '0') {
            --count;
        }
    }

    /// The digit that stands for ten to `power`.
    char At(int power) const {
        const int index = exponent - power;
        return index >= 0 && index < count ? digits[index] : '0';
    }

    /// Without an exponent, with `decimals` digits after the point.
    std::string Plain(int decimals) const {
        const int whole = std::max(exponent, 0) + 1;
        // Filled with minus signs, so the sign of a negative number is already in place and
        // writing starts behind it.
        std::string text(static_cast<std::size_t>(negative + whole + (decimals > 0) + decimals), '-');
        char* to = text.data() + negative;
        for (int power = whole - 1; power >= 0; --power) {
            *to++ = At(power);
        }
        if (decimals > 0) {
            *to++ = '.';
            for (int power = -1; power >= -decimals; --power) {
                *to++ = At(power);
            }
        }
        // A negative number that was rounded to zero loses its sign: -0.004 with two decimals is
        // "0.00".
        if (negative && text.find_first_not_of("-0.") == std::string::npos) {
            text.erase(0, 1);
        }
        return text;
    }
};

template <class Real>
std::string Unusual(Real value) {
    return std::isnan(value) ? "NaN" : value < 0 ? "-Infinity" : "Infinity";
}

template <class Real>
std::string General(Real value, int precision) {
    if (!std::isfinite(value)) {
        return Unusual(value);
    }
    Decimal number(value);
    number.Round(precision);
    number.DropZeros();
    // The exponent is tested after rounding, which may have raised it: 999999999999999.9 with 15
    // digits becomes "1E+15". At the other end 0.00001 stays plain, while 0.000001 becomes
    // "1E-06". Zero has no digits left here, but its exponent of 0 leads to the plain form.
    if (number.exponent >= -5 && number.exponent < precision) {
        return number.Plain(std::max(number.count - 1 - number.exponent, 0));
    }
    std::string text = number.negative ? "-" : "";
    text += number.digits[0];
    if (number.count > 1) {
        text += '.';
        text.append(number.digits + 1, static_cast<std::size_t>(number.count - 1));
    }
    const int power = std::abs(number.exponent);
    text += number.exponent < 0 ? "E-" : "E+";
    return text + (power < 10 ? "0" : "") + std::to_string(power);
}

/// Fast path for numbers with at most three decimals; returns an empty string for all others. The result is exact,
/// because no other number of 15 digits maps to the same double.
std::string WithFewDecimals(double value) {
    // From 1e12 on, and for NaN, the zero fails the comparison below, which sends the number to
    // the general path. Below that limit, thousandths have at most 15 digits.
    const int64_t thousandths = std::abs(value) < 1e12 ? std::llrint(value * 1000) : 0;
    if (static_cast<double>(thousandths) / 1000 != value) {
        return {};
    }
    char text[24];
    char* end = text;
    if (thousandths < 0) {
        *end++ = '-';
    }
    const int64_t size = std::abs(thousandths);
    end = std::to_chars(end, std::end(text), size / 1000).ptr;
    if (int64_t rest = size % 1000) {
        *end++ = '.';
        // Stops as soon as nothing is left, so there are no trailing zeros: a rest of 50 writes 0
        // and 5, as in "1.05".
        for (int64_t digit = 100; rest > 0; rest %= digit, digit /= 10) {
            *end++ = static_cast<char>('0' + rest / digit);
        }
    }
    return std::string(text, end);
}

template <class Real>
std::string Fixed(Real value, int decimals) {
    if (!std::isfinite(value)) {
        return Unusual(value);
    }
    decimals = std::max(decimals, 0);
    Decimal number(value);
    // Keeps the digits before the point plus `decimals`. For 1.005 with two decimals that is 3 of
    // the digits 1005; the last 5 rounds them up to 101, so the text is "1.01".
    number.Round(number.exponent + 1 + decimals);
    return number.Plain(decimals);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = text::Trim(text);
    // from_chars takes no plus sign, so one is removed. It stays in "+-5", which is then refused.
    if (text.starts_with('+') && !text.starts_with("+-")) {
        text.remove_prefix(1);
    }
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end != text.data() + text.size() || text.empty()) {
        return std::nullopt;
    }
    if constexpr (std::is_floating_point_v<Number>) {
        if (error == std::errc::result_out_of_range) {  // too large or too small to tell from infinity or zero
            const std::size_t e = text.find_first_of("eE");
            // A negative exponent means too small: "1e-400" gives 0 and "1e400" infinity. Without
            // an exponent, the number is too small if its first digit other than zero comes after
            // the point.
            const bool small = e != std::string_view::npos ? text.find('-', e) != std::string_view::npos
                                                           : text.find_first_of("123456789") > text.find('.');
            number = small ? 0 : std::numeric_limits<Number>::infinity();
            return text.starts_with('-') ? -number : number;
        }
    }
    // Integers out of range give nothing instead of saturating, such as "3000000000" for an int32.
    return error == std::errc() ? std::optional(number) : std::nullopt;
}

}  // namespace

int32_t ToInt(double value) {
    return Saturate<int32_t>(value);
}

uint32_t ToUInt(double value) {
    return Saturate<uint32_t>(value);
}

int64_t ToInt64(double value) {
    return Saturate<int64_t>(value);
}

int32_t RoundToInt(float value) {
    // The rounding mode is never changed from its default, in which halves go to the even neighbour.
    return ToInt(std::rint(value));
}

int32_t RoundHalfUp(float value) {
    // The sum is computed as a double. In float, 0.49999997 + 0.5 would round to 1 and give the
    // wrong integer.
    return ToInt(std::floor(value + 0.5));
}

std::string ToText(float value) {
    return General(value, 7);
}

std::string ToText(double value) {
    std::string text = WithFewDecimals(value);
    // Text of 15 digits may not read back as the same double: 0.1 + 0.2 gives "0.3".
    return text.empty() ? General(value, 15) : text;
}

std::string ToText(int32_t value) {
    return std::to_string(value);
}

std::string ToText(uint32_t value) {
    return std::to_string(value);
}

std::string ToText(int64_t value) {
    return std::to_string(value);
}

std::string ToText(uint64_t value) {
    return std::to_string(value);
}

std::string ToText(bool value) {
    return value ? "True" : "False";
}

std::string ToFixed(float value, int decimals) {
    return Fixed(value, decimals);
}

std::string ToFixed(double value, int decimals) {
    return Fixed(value, decimals);
}

std::optional<int32_t> ParseInt(std::string_view text) {
    return Parse<int32_t>(text);
}

std::optional<uint32_t> ParseUInt(std::string_view text) {
    return Parse<uint32_t>(text);
}

std::optional<int64_t> ParseInt64(std::string_view text) {
    return Parse<int64_t>(text);
}

std::optional<float> ParseFloat(std::string_view text) {
    return Parse<float>(text);
}

std::optional<double> ParseDouble(std::string_view text) {
    return Parse<double>(text);
}

}  // namespace runtime
