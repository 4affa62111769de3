#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace runtime {

// Conversions between number types, and between numbers and strings. None of them depends on the locale.

/// Truncates towards zero. Values out of range saturate, and NaN gives 0.
int32_t ToInt(double value);
uint32_t ToUInt(double value);
int64_t ToInt64(double value);

/// Rounds to the nearest integer; halves round to the even one.
int32_t RoundToInt(float value);
/// Computes floor(value + 0.5), so halves round up.
int32_t RoundHalfUp(float value);

/// Formats in general notation with at most 7 significant digits: "0.1", "1E+20", "NaN".
std::string ToText(float value);
/// Formats in general notation with at most 15 significant digits.
std::string ToText(double value);
std::string ToText(int32_t value);
std::string ToText(uint32_t value);
std::string ToText(int64_t value);
std::string ToText(uint64_t value);
std::string ToText(bool value);  // "True", "False"

/// Formats with exactly `decimals` decimal places. Halves round away from zero: 1.005 with two places is "1.01".
std::string ToFixed(float value, int decimals);
std::string ToFixed(double value, int decimals);

/// Returns nothing unless the whole string is a number. Surrounding white space is allowed.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<uint32_t> ParseUInt(std::string_view text);
std::optional<int64_t> ParseInt64(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

}  // namespace runtime
