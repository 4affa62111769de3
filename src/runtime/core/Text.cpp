/*
 * Converts between UTF-8 and UTF-16 and offers the usual string operations on UTF-8 text. Decoding
 * goes through Next and encoding to UTF-8 through Append, so broken input is handled alike in
 * counting, cutting and case conversion. Searches run on bytes, and their results are then
 * translated to UTF-16 positions by counting from the start, so indexing costs time proportional
 * to the text before it.
 */
#include "runtime/core/Text.h"

#include <algorithm>
#include <clocale>
#include <cwctype>

#include "runtime/core/Errors.h"

namespace runtime::text {
namespace {

constexpr char32_t kBroken = 0xFFFD;

int Units(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

// Expects a valid code point and does not check it. U+20AC takes the three-byte branch: 0xE0 | 2,
// then 0x80 | 0x02 and 0x80 | 0x2C, which gives E2 82 AC.
void Append(std::string& text, char32_t character) {
    const auto tail = [&](int shift) { text += static_cast<char>(0x80 | ((character >> shift) & 0x3F)); };
    if (character < 0x80) {
        text += static_cast<char>(character);
    } else if (character < 0x800) {
        text += static_cast<char>(0xC0 | (character >> 6));
        tail(0);
    } else if (character < 0x10000) {
        text += static_cast<char>(0xE0 | (character >> 12));
        tail(6);
        tail(0);
    } else {
        text += static_cast<char>(0xF0 | (character >> 18));
        tail(12);
        tail(6);
        tail(0);
    }
}

/// The byte offset of the character at `index`; the second half of a pair counts to the next character.
std::size_t Offset(std::string_view text, int32_t index) {
    std::size_t offset = 0;
    int32_t left = index;
    while (left > 0 && offset < text.size()) {
        left -= Units(Next(text, offset));
    }
    // An index equal to the length is allowed and gives the end of the text. Inside a pair `left`
    // drops to -1, which is accepted as well.
    if (index < 0 || left > 0) {
        throw IndexError();
    }
    return offset;
}

/// Case by the Unicode tables alone, not by the device's language.
locale_t FixedCulture() {
    // Created once and kept. It is null if the system lacks this locale, and then only ASCII
    // letters change case.
    static const locale_t culture = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return culture;
}

char32_t Lower(char32_t character) {
    if (character < 0x80) {
        return character >= 'A' && character <= 'Z' ? character + 32 : character;
    }
    return FixedCulture() != nullptr ? towlower_l(character, FixedCulture()) : character;
}

char32_t Upper(char32_t character) {
    if (character < 0x80) {
        return character >= 'a' && character <= 'z' ? character - 32 : character;
    }
    return FixedCulture() != nullptr ? towupper_l(character, FixedCulture()) : character;
}

// Decodes, changes and encodes each character in turn. The result may differ in byte length from
// the input, so the reserved size is only an estimate.
template <class Change>
std::string Each(std::string_view text, Change change) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        Append(result, change(Next(text, i)));
    }
    return result;
}

}  // namespace

char32_t Next(std::string_view text, std::size_t& position) {
    if (position >= text.size()) {
        throw IndexError();
    }
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    // The position moves past the first byte before any check, so a broken sequence consumes
    // exactly one byte and callers' loops still make progress.
    const unsigned char first = byte(position++);
    if (first < 0x80) {
        return first;
    }
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    // Rejects stray continuation bytes, the leads C0 and C1, which could only start overlong
    // forms, and leads beyond U+10FFFF.
    if (first < 0xC2 || first > 0xF4) {
        return kBroken;
    }
    // Keeps the payload bits of the lead byte: the mask is 0x1F, 0x0F or 0x07 for one, two or
    // three following bytes.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        if (position + i >= text.size() || (byte(position + i) & 0xC0) != 0x80) {
            return kBroken;
        }
        character = (character << 6) | (byte(position + i) & 0x3F);
    }
    // The smallest value that needs each length. E0 80 80 decodes to 0, which is below 0x800, and
    // is therefore refused as overlong.
    constexpr char32_t kLeast[] = {0, 0x80, 0x800, 0x10000};
    if (character < kLeast[more] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
        return kBroken;
    }
    position += more;
    return character;
}

void ToUtf16(std::string_view text, std::u16string& result) {
    result.resize(text.size());  // No character has more units than bytes.
    char16_t* out = result.data();
    for (std::size_t i = 0; i < text.size();) {
        // ASCII is copied without calling Next. Above U+FFFF, 0xD7C0 is 0xD800 minus 0x40, which
        // removes the 0x10000 offset in one addition: U+1F600 becomes D83D DE00.
        const auto first = static_cast<unsigned char>(text[i]);
        if (first < 0x80) {
            *out++ = first;
            ++i;
        } else if (const char32_t character = Next(text, i); character > 0xFFFF) {
            *out++ = static_cast<char16_t>(0xD7C0 + (character >> 10));
            *out++ = static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        } else {
            *out++ = static_cast<char16_t>(character);
        }
    }
    result.resize(static_cast<std::size_t>(out - result.data()));
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    ToUtf16(text, result);
    return result;
}

std::string ToUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        // A valid pair is joined and `++i` skips its second half: D83D DE00 gives 0x10000 + 0xF400
        // + 0x200 = U+1F600.
        if (IsSurrogate(text[i])) {
            character = IsPairAt(text, i) ? 0x10000 + ((character & 0x3FF) << 10) + (text[++i] & 0x3FF) : kBroken;
        }
        Append(result, character);
    }
    return result;
}

std::string ToUtf8(char32_t character) {
    // Append would encode surrogates and values above U+10FFFF as they are, so they are replaced
    // here.
    const bool real = character <= 0x10FFFF && (character < 0xD800 || character >= 0xE000);
    std::string result;
    Append(result, real ? character : kBroken);
    return result;
}

int32_t Length(std::string_view text) {
    int32_t length = 0;
    for (std::size_t i = 0; i < text.size();) {
        length += Units(Next(text, i));
    }
    return length;
}

char16_t At(std::string_view text, int32_t index) {
    // Must be checked first, because a negative index would pass the `index < units` test below.
    if (index < 0) {
        throw IndexError();
    }
    for (std::size_t i = 0; i < text.size();) {
        const char32_t character = Next(text, i);
        const int units = Units(character);
        if (index < units) {
            if (units == 1) {
                return static_cast<char16_t>(character);
            }
            return static_cast<char16_t>(index == 0 ? 0xD7C0 + (character >> 10) : 0xDC00 + (character & 0x3FF));
        }
        index -= units;
    }
    throw IndexError();
}

std::string Cut(std::string_view text, int32_t begin, int32_t length) {
    const std::u16string units = ToUtf16(text);
    const int64_t size = static_cast<int64_t>(units.size());
    // The sum is formed in 64 bits so that large arguments cannot overflow. A cut through a pair
    // is allowed, and the separated half becomes U+FFFD.
    if (begin < 0 || length < 0 || int64_t{begin} + length > size) {
        throw IndexError();
    }
    return ToUtf8(std::u16string_view(units).substr(begin, length));
}

int32_t IndexOf(std::string_view text, std::string_view part, int32_t from) {
    // An empty `part` matches at once, so the result is then `from` itself, unless that lies
    // inside a pair.
    const std::size_t found = text.find(part, Offset(text, from));
    return found == std::string_view::npos ? -1 : Length(text.substr(0, found));
}

int32_t LastIndexOf(std::string_view text, std::string_view part) {
    const std::size_t found = text.rfind(part);
    return found == std::string_view::npos ? -1 : Length(text.substr(0, found));
}

// Each character of `separators` splits on its own. Empty parts are kept: "a,,b" split at ","
// gives "a", "" and "b", and an empty text gives one empty part.
std::vector<std::string> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string> parts;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t at = i;
        Next(text, i);
        if (separators.find(text.substr(at, i - at)) != std::string_view::npos) {
            parts.emplace_back(text.substr(begin, at - begin));
            begin = i;
        }
    }
    parts.emplace_back(text.substr(begin));
    return parts;
}

std::string Replace(std::string_view text, std::string_view part, std::string_view by) {
    // An empty part would match at `begin` forever without advancing.
    if (part.empty()) {
        throw ArgumentError("An empty text cannot be replaced");
    }
    std::string result;
    std::size_t begin = 0;
    // Matches are taken from left to right without overlap, and inserted text is not searched
    // again: replacing "aa" by "b" in "aaa" gives "ba".
    for (std::size_t found; (found = text.find(part, begin)) != std::string_view::npos; begin = found + part.size()) {
        result.append(text, begin, found - begin).append(by);
    }
    return result.append(text, begin);
}

// Removes ASCII white space only. The result is a view into the caller's text and must not outlive
// it.
std::string_view Trim(std::string_view text) {
    constexpr std::string_view kSpace = " \t\r\n\v\f";
    const std::size_t begin = text.find_first_not_of(kSpace);
    if (begin == std::string_view::npos) {
        return {};
    }
    return text.substr(begin, text.find_last_not_of(kSpace) + 1 - begin);
}

std::string ToLower(std::string_view text) {
    return Each(text, Lower);
}

std::string ToUpper(std::string_view text) {
    return Each(text, Upper);
}

// Compares character by character without building lowered copies. Two different invalid bytes
// count as equal, since both decode to U+FFFD.
bool EqualNoCase(std::string_view a, std::string_view b) {
    std::size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        if (Lower(Next(a, i)) != Lower(Next(b, j))) {
            return false;
        }
    }
    return i == a.size() && j == b.size();
}

int Compare(std::string_view a, std::string_view b) {
    const int order = ToLower(a).compare(ToLower(b));
    // The operands are swapped to put lower case first: for "a" and "A", comparing "A" with "a" is
    // negative. Zero is returned only for identical bytes.
    return order != 0 ? order : b.compare(a);
}

}  // namespace runtime::text
