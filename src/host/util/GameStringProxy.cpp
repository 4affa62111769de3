/*
 * Formats numbers through fixed-point text and splits strings for display. NumToString trims what
 * NumToString2 produces, so the two round alike, whereas NumDigit cuts digits off and returns a
 * number.
 */
#include "host/util/GameStringProxy.h"

#include <cmath>

#include "kernel/data/StringProxy.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace ZUroz {

std::string GameStringProxy::NumToString(double number, int32_t digits) {
    std::string text = NumToString2(number, digits);
    // Without a point the zeros belong to the number, so "100" must stay as it is. "1.50" becomes
    // "1.5", and "2.00" becomes "2." and then "2".
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) {
            text.pop_back();
        }
    }
    return text;
}

std::string GameStringProxy::NumToString2(double number, int32_t digits) {
    return runtime::ToFixed(number, digits == 0 || digits == 1 ? digits : 2);
}

double GameStringProxy::NumDigit(double number, int32_t digits) {
    const double scale = std::pow(10.0, digits);
    // The text has 15 significant digits, so 0.29 times 100 counts as 29 and not as 28.999999999999996.
    const std::string text = runtime::ToText(number * scale);
    const double scaled = runtime::ParseDouble(text).value_or(number * scale);
    // Truncation works on the scaled value: -1.239 with two digits becomes -123.9, then -123 and
    // finally -1.23.
    return (text.find('.') != std::string::npos ? std::trunc(scaled) : scaled) / scale;
}

std::vector<std::string> GameStringProxy::Split(std::string_view text, std::string_view separators) {
    std::vector<std::string> pieces = runtime::text::Split(text, separators);
    // Neighbouring separators leave empty pieces, so "a,,b" split at "," gives just "a" and "b".
    std::erase(pieces, "");
    return pieces;
}

char16_t GameStringProxy::GetChar(std::string_view text, int32_t index) {
    return LightQz::StringProxy::GetAt(text, index);
}

}  // namespace ZUroz
