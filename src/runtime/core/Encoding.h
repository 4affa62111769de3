#pragma once

#include <string>
#include <string_view>

namespace runtime::text {

// Conversion between UTF-8 and the encoding with the given name, such as "gbk" or "iso-8859-1". Both functions throw
// ArgumentError for an unknown name, and return the input unchanged for "utf-8". Any thread.

/// A character that the encoding lacks becomes "?".
std::string Encode(std::string_view text, const std::string& encoding);
/// A byte that is not valid in the encoding becomes U+FFFD.
std::string Decode(std::string_view bytes, const std::string& encoding);

}  // namespace runtime::text
