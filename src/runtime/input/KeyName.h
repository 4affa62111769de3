#pragma once

#include <cstdint>
#include <string>

namespace runtime {

/// Returns the name of a `Key` code for display, such as "A", "F5" or "LeftShift". An unknown code gives its number.
std::string KeyName(int32_t key);

}  // namespace runtime
