/*
 * Shifts the UTC time by the zone offset and splits it with `gmtime_r`, so a date and zone set on
 * `Time` take effect here. The pattern is then consumed in runs of one repeated character, whose
 * length is the minimum width of the number.
 */
#include "runtime/core/DateText.h"

#include <algorithm>
#include <ctime>

#include "runtime/core/Clock.h"

namespace runtime {

std::string FormatLocalTime(std::string_view pattern) {
    const int64_t milliseconds = Time::UtcMilliseconds() + int64_t{Time::ZoneMinutes()} * 60000;
    // The second modulo keeps the fraction positive before 1970: -1 ms gives 999, and the seconds
    // become -1.
    const int fraction = static_cast<int>((milliseconds % 1000 + 1000) % 1000);
    const std::time_t seconds = (milliseconds - fraction) / 1000;
    std::tm time{};
    gmtime_r(&seconds, &time);

    std::string text;
    while (!pattern.empty()) {
        const std::size_t width = std::min(pattern.find_first_not_of(pattern[0]), pattern.size());
        const auto padded = [](int number, std::size_t size) {
            const std::string digits = std::to_string(number);
            return std::string(size - std::min(size, digits.size()), '0') + digits;
        };
        switch (pattern[0]) {
            case 'y': text += padded(time.tm_year + 1900, width); break;
            case 'M': text += padded(time.tm_mon + 1, width); break;
            case 'd': text += padded(time.tm_mday, width); break;
            case 'H': text += padded(time.tm_hour, width); break;
            // Hour 0 gives 12 and hour 13 gives 1.
            case 'h': text += padded((time.tm_hour + 11) % 12 + 1, width); break;
            case 'm': text += padded(time.tm_min, width); break;
            case 's': text += padded(time.tm_sec, width); break;
            // Digits are cut, not rounded: 45 ms is "045", so "ff" gives "04" and "fffff" gives
            // "04500".
            case 'f': text += padded(fraction, 3).append(width, '0').substr(0, width); break;
            default: text += pattern.substr(0, width);
        }
        pattern.remove_prefix(width);
    }
    return text;
}

}  // namespace runtime
