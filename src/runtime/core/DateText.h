#pragma once

#include <string>
#include <string_view>

namespace runtime {

/// Formats the current local time. In the pattern, "yyyy" is the year, "MM" the month, "dd" the day, "HH" the hour,
/// "hh" the hour from 1 to 12, "mm" the minute, "ss" the second, and each "f" a digit of the second's fraction. A
/// single letter gives the number without a leading zero. Other characters are copied.
std::string FormatLocalTime(std::string_view pattern);

}  // namespace runtime
