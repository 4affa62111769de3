#include "runtime/core/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "runtime/core/Text.h"

namespace runtime {
namespace {

template <class Integer>
Integer Saturate(double value) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value)) {
        return 0;
    }
    // The largest int64 is no double: compare with the power of two above it.
    if (value >= std::ldexp(1.0, Limits::digits)) {
        return Limits::max();
    }
    return value <= static_cast<double>(Limits::min()) ? Limits::min() : static_cast<Integer>(value);
}

/// A finite number as people write it: its shortest digits, the point after the first one, times ten to `exponent`.
/// Rounding happens here, so that 1.005 goes up although its binary value lies just below.
struct Decimal {
    bool negative = false;
    std::string digits;
    int exponent = 0;

    template <class Real>
    explicit Decimal(Real value) : negative(std::signbit(value)) {
        char text[40];
        const auto end = std::to_chars(text, text + sizeof(text), std::abs(value), std::chars_format::scientific).ptr;
        const char* e = std::find(text, end, 'e');
        digits.assign(text, static_cast<std::size_t>(e - text));
        std::erase(digits, '.');
        const char* power = e + (e[1] == '+' ? 2 : 1);
        std::from_chars(power, end, exponent);
    }

    /// Keeps `count` digits, halves away from zero.
    void Round(int count) {
        if (count >= static_cast<int>(digits.size())) {
            return;
        }
        const bool up = count >= 0 && digits[count] >= '5';
        digits.resize(std::max(count, 0));
        if (up) {
            int i = count - 1;
            for (; i >= 0 && digits[i] == '9'; --i) {
                digits[i] = '0';
            }
            if (i >= 0) {
                ++digits[i];
            } else {
                digits.insert(digits.begin(), '1');
                ++exponent;
            }
        }
    }

    /// The digit that stands for ten to `power`.
    char At(int power) const {
        const int index = exponent - power;
        return index >= 0 && index < static_cast<int>(digits.size()) ? digits[index] : '0';
    }

    /// Without an exponent, with `decimals` digits after the point.
    std::string Plain(int decimals) const {
        std::string text;
        for (int power = std::max(exponent, 0); power >= 0; --power) {
            text += At(power);
        }
        if (decimals > 0) {
            text += '.';
            for (int power = -1; power >= -decimals; --power) {
                text += At(power);
            }
        }
        const bool zero = text.find_first_not_of("0.") == std::string::npos;
        return negative && !zero ? "-" + text : text;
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
    number.digits.erase(number.digits.find_last_not_of('0') + 1);
    const int count = static_cast<int>(number.digits.size());
    if (number.exponent >= -5 && number.exponent < precision) {
        return number.Plain(std::max(count - 1 - number.exponent, 0));
    }
    std::string text = number.negative ? "-" : "";
    text += number.digits[0];
    if (count > 1) {
        text += '.';
        text.append(number.digits, 1);
    }
    const int power = std::abs(number.exponent);
    text += number.exponent < 0 ? "E-" : "E+";
    return text + (power < 10 ? "0" : "") + std::to_string(power);
}

template <class Real>
std::string Fixed(Real value, int decimals) {
    if (!std::isfinite(value)) {
        return Unusual(value);
    }
    decimals = std::max(decimals, 0);
    Decimal number(value);
    number.Round(number.exponent + 1 + decimals);
    return number.Plain(decimals);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = text::Trim(text);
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
            const bool small = e != std::string_view::npos ? text.find('-', e) != std::string_view::npos
                                                           : text.find_first_of("123456789") > text.find('.');
            number = small ? 0 : std::numeric_limits<Number>::infinity();
            return text.starts_with('-') ? -number : number;
        }
    }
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
    const double whole = std::floor(static_cast<double>(value));
    const double rest = value - whole;
    const bool up = rest > 0.5 || (rest == 0.5 && std::fmod(whole, 2) != 0);
    return ToInt(up ? whole + 1 : whole);
}

int32_t RoundHalfUp(float value) {
    return ToInt(std::floor(value + 0.5));
}

std::string ToText(float value) {
    return General(value, 7);
}

std::string ToText(double value) {
    return General(value, 15);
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
