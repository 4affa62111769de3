#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace runtime::text {

// Strings are UTF-8. Functions that count, cut or index characters work in UTF-16 code units, because stored positions
// and lengths use them; a character above U+FFFF counts as two. Invalid bytes decode as U+FFFD.

constexpr bool IsSurrogate(char16_t unit) {
    return (unit & 0xF800) == 0xD800;
}
/// Whether the units at `index` and `index + 1` form one character.
constexpr bool IsPairAt(std::u16string_view text, std::size_t index) {
    return index < text.size() && (text[index] & 0xFC00) == 0xD800 && index + 1 < text.size() &&
           (text[index + 1] & 0xFC00) == 0xDC00;
}

std::u16string ToUtf16(std::string_view text);
/// Replaces the content of `result` and reuses its memory.
void ToUtf16(std::string_view text, std::u16string& result);
/// An unpaired surrogate becomes U+FFFD.
std::string ToUtf8(std::u16string_view text);
std::string ToUtf8(char32_t character);
/// Decodes the character at the byte offset `position` and advances `position` past it.
char32_t Next(std::string_view text, std::size_t& position);

int32_t Length(std::string_view text);
/// Throws IndexError if the index is out of range.
char16_t At(std::string_view text, int32_t index);
std::string Cut(std::string_view text, int32_t begin, int32_t length);
/// The index of the first occurrence at or after `from`, or -1.
int32_t IndexOf(std::string_view text, std::string_view part, int32_t from = 0);
int32_t LastIndexOf(std::string_view text, std::string_view part);

std::vector<std::string> Split(std::string_view text, std::string_view separators);
std::string Replace(std::string_view text, std::string_view part, std::string_view by);
std::string_view Trim(std::string_view text);
/// Case conversion uses one fixed locale, whatever the language of the device.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualNoCase(std::string_view a, std::string_view b);
/// Compares alphabetically: case decides only between otherwise equal strings, and lower case comes first. The result
/// is negative, zero or positive.
int Compare(std::string_view a, std::string_view b);

}  // namespace runtime::text
