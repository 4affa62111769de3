#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace runtime {

// The one place where numbers change their kind. Nothing here depends on the device's language.

/// Towards zero; out of range gives the nearest integer there is, not a number gives 0.
int32_t ToInt(double value);
uint32_t ToUInt(double value);
int64_t ToInt64(double value);

/// To the nearest whole number, halves to the even one.
int32_t RoundToInt(float value);
/// floor(value + 0.5): halves go up.
int32_t RoundHalfUp(float value);

/// The general form with at most 7 significant digits: "0.1", "1E+20", "NaN".
std::string ToText(float value);
/// The same with at most 15 digits.
std::string ToText(double value);
std::string ToText(int32_t value);
std::string ToText(uint32_t value);
std::string ToText(int64_t value);
std::string ToText(uint64_t value);
std::string ToText(bool value);  // "True", "False"

/// Exactly `decimals` digits after the point, halves away from zero: 1.005 with two is "1.01".
std::string ToFixed(float value, int decimals);
std::string ToFixed(double value, int decimals);

/// The whole text must be the number; white space around it is allowed.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<uint32_t> ParseUInt(std::string_view text);
std::optional<int64_t> ParseInt64(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

}  // namespace runtime
