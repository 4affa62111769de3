/*
 * Implements the string helpers mostly as thin calls into runtime::text and the runtime's number
 * functions, adding range checks, fallbacks and exceptions. Number parsing runs through two
 * private templates: Flag recognises the boolean words, and Parsed turns a missing result into an
 * exception. ReplaceOne, SplitExt, AppendExt and RemoveExt work on byte positions, but these stay
 * inside each function, so callers only meet UTF-16 indexes. The functions keep no state and
 * return new strings.
 */
#include "kernel/data/StringProxy.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {
namespace text = runtime::text;
namespace {

// Unwraps a parse result; the source text is passed along only for the error message.
template <class Number>
Number Parsed(std::optional<Number> number, std::string_view from) {
    if (!number) {
        throw runtime::ParseError("\"" + std::string(from) + "\" is not a valid number");
    }
    return *number;
}

/// Parses the words that tables use for boolean cells.
template <class Number>
std::optional<Number> Flag(std::string_view text) {
    return text == "TRUE" ? std::optional<Number>(1) : text == "FALSE" ? std::optional<Number>(0) : std::nullopt;
}

}  // namespace

// Checks the start and the order of the bounds here and leaves the end to Cut, which takes a
// length: 1 and 3 on "hello" ask for 2 units and give "el".
std::string StringProxy::Substring(std::string_view strData, int32_t nBegin, int32_t nEnd) {
    if (nBegin < 0 || nEnd < nBegin) {
        throw runtime::IndexError();
    }
    return text::Cut(strData, nBegin, nEnd - nBegin);
}

std::string StringProxy::Replace(std::string_view strData, std::string_view strOld, std::string_view strNew) {
    return text::Replace(strData, strOld, strNew);
}

// An empty strOld is found at position 0, so strNew is then put in front of the text.
std::string StringProxy::ReplaceOne(std::string_view strData, std::string_view strOld, std::string_view strNew) {
    std::string result(strData);
    const std::size_t found = result.find(strOld);
    return found == std::string::npos ? result : result.replace(found, strOld.size(), strNew);
}

char16_t StringProxy::GetAt(std::string_view strkey, int32_t nIndex) {
    if (nIndex >= text::Length(strkey)) {
        throw OutOfRanceError();
    }
    return text::At(strkey, nIndex);
}

std::u16string StringProxy::ToCharArray(std::string_view text) {
    return text::ToUtf16(text);
}

std::vector<std::string> StringProxy::Split(std::string_view text, std::string_view separators) {
    return text::Split(text, separators);
}

std::vector<std::string> StringProxy::Split(std::string_view text, char separator) {
    return text::Split(text, std::string_view(&separator, 1));
}

// With count 2 and "," the text "a,b,c" gives "a" and "b,c". If removeEmpty is set, "a,,b,c" gives
// "a" and "b,c" too, because separators in front of the last piece are skipped. Dropped pieces do
// not count towards the limit.
std::vector<std::string> StringProxy::SplitExt(std::string_view text, std::string_view separators, bool removeEmpty,
                                               int32_t count) {
    std::vector<std::string> pieces;
    const auto add = [&](std::string_view piece) {
        if (!piece.empty() || !removeEmpty) {
            pieces.emplace_back(piece);
        }
    };
    // Without this, a count of 0 would never match the limit test below and the text would be
    // split without a limit.
    if (count <= 0) {
        return pieces;
    }
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size();) {
        // Stepping by whole characters keeps a multi-byte separator intact; it is compared as the
        // slice from at to i.
        const std::size_t at = i;
        text::Next(text, i);
        const bool separates = separators.find(text.substr(at, i - at)) != std::string_view::npos;
        // Only the last piece is still to be filled. A separator is let through when empty pieces
        // are dropped, so that the rest does not begin with separators.
        if (static_cast<int32_t>(pieces.size()) == count - 1 && !(separates && removeEmpty)) {
            break;  // the rest of the string is the last piece
        }
        if (separates) {
            add(text.substr(begin, at - begin));
            begin = i;
        }
    }
    // Adds what follows the last cut, which is empty if the text ends in a separator and is then
    // kept or dropped like any other piece.
    add(text.substr(begin));
    return pieces;
}

int32_t StringProxy::String2Int(std::string_view text) {
    return Flag<int32_t>(text).value_or(runtime::ParseInt(text).value_or(0));
}

uint32_t StringProxy::String2UInt(std::string_view text) {
    const std::optional<uint32_t> flag = Flag<uint32_t>(text);
    // The flag is tested first because the argument of value_or would be evaluated in any case,
    // and Parsed would throw for "TRUE".
    return flag ? *flag : Parsed(runtime::ParseUInt(text), text);
}

float StringProxy::String2Float(std::string_view text) {
    return Parsed(runtime::ParseFloat(text), text);
}

double StringProxy::String2Double(std::string_view text) {
    return Parsed(runtime::ParseDouble(text), text);
}

std::string StringProxy::ToFixed(float fValue, uint32_t n) {
    return n >= 1 && n <= 9 ? runtime::ToFixed(fValue, static_cast<int>(n)) : runtime::ToText(fValue);
}

// The cast to unsigned shows negative numbers in two's complement, so -1 gives "FFFFFFFF"; eight
// digits hold any 32-bit value. With n as 4, 255 gives "00FF", and longer results are not cut.
std::string StringProxy::ToXString(int32_t iValue, uint32_t n) {
    char digits[8];
    const char* end = std::to_chars(digits, digits + sizeof(digits), static_cast<uint32_t>(iValue), 16).ptr;
    const std::string text = text::ToUpper(std::string_view(digits, static_cast<std::size_t>(end - digits)));
    return text.size() < n ? std::string(n - text.size(), '0') + text : text;
}

std::string StringProxy::AppendExt(std::string_view path, std::string_view ext) {
    std::string result(path);
    // Without a dot rfind returns npos, the largest size, and the minimum turns that into the end
    // of the path.
    return result.insert(std::min(path.rfind('.'), path.size()), ext);
}

std::string StringProxy::RemoveExt(std::string_view path, std::string_view ext) {
    std::string result(path);
    const std::size_t begin = path.rfind(ext);
    if (begin == std::string_view::npos) {
        return result;
    }
    // The removal runs from the last occurrence of ext up to the last dot, so
    // "a_cloned_asset_.png" becomes "a.png". Anything between the two goes as well; without a dot
    // only ext itself is erased.
    const std::size_t dot = path.rfind('.');
    if (dot != std::string_view::npos && dot < begin) {
        throw runtime::IndexError();
    }
    return result.erase(begin, dot != std::string_view::npos ? dot - begin : ext.size());
}

}  // namespace LightQz
