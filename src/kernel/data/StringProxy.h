#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// The engine's string helpers. Indexes and lengths count UTF-16 code units. Numbers are parsed and formatted with "."
/// as the decimal point, regardless of the locale.
class StringProxy {
public:
    /// Returns the range [nBegin, nEnd). Throws IndexError if it is out of range.
    static std::string Substring(std::string_view strData, int32_t nBegin, int32_t nEnd);
    static std::string Replace(std::string_view strData, std::string_view strOld, std::string_view strNew);
    /// Replaces only the first occurrence.
    static std::string ReplaceOne(std::string_view strData, std::string_view strOld, std::string_view strNew);
    static bool IsNullOrEmpty(std::string_view text) { return text.empty(); }
    /// Returns false for a null string (a default `string_view`). An empty string does start with an empty string.
    static bool StartsWith(std::string_view srcStr, std::string_view searchStr) {
        return srcStr.data() != nullptr && srcStr.starts_with(searchStr);
    }
    /// Throws OutOfRanceError at or past the end, IndexError below 0.
    static char16_t GetAt(std::string_view strkey, int32_t nIndex);
    static std::u16string ToCharArray(std::string_view text);
    static int32_t Char2Int(char16_t character) { return character; }
    static char16_t Int2Char(int32_t code) { return static_cast<char16_t>(code); }

    /// Splits at every character of `separators` and keeps empty pieces.
    static std::vector<std::string> Split(std::string_view text, std::string_view separators);
    static std::vector<std::string> Split(std::string_view text, char separator);
    /// Returns at most `count` pieces; the last one holds the rest of the string.
    static std::vector<std::string> SplitExt(std::string_view text, std::string_view separators, bool removeEmpty,
                                             int32_t count);

    // The upper-case words "FALSE" and "TRUE" parse as 0 and 1. For any other non-number, `String2Int` returns 0 and
    // the others throw ParseError.
    static int32_t String2Int(std::string_view text);
    static uint32_t String2UInt(std::string_view text);
    static float String2Float(std::string_view text);
    static double String2Double(std::string_view text);

    /// Formats with `n` decimals if `n` is 1 to 9, and in the general format otherwise.
    static std::string ToFixed(float fValue, uint32_t n);
    /// Formats as upper-case hexadecimal with at least `n` digits.
    static std::string ToXString(int32_t iValue, uint32_t n);

    /// Inserts `ext` before the last "." of the path, or appends it if there is none.
    static std::string AppendExt(std::string_view path, std::string_view ext);
    /// Reverses `AppendExt`. Throws IndexError if the last "." comes before `ext`.
    static std::string RemoveExt(std::string_view path, std::string_view ext);
    static std::string AppendCloneSign(std::string_view path) { return AppendExt(path, s_strCloneSign); }
    static std::string RemoveCloneSign(std::string_view path) { return RemoveExt(path, s_strCloneSign); }

    static constexpr std::string_view s_strCloneSign = "_cloned_asset_";
    static constexpr std::string_view s_FRAGMENT_SIGN = "f&", s_VERTEX_SIGN = "v&";

    // Named punctuation, as characters and as strings.
    static constexpr char s_CharChar_DOT = '\'', s_DCharChar_DOT = '"', s_STRING_CHAR_DOT = '"';
    static constexpr char s_NR_CHAR_DOT = '\r', s_NN_CHAR_DOT = '\n', s_SPACE_CHAR_DOT = ' ', s_TAB_CHAR_DOT = '\t';
    static constexpr char s_CCD_CHAR_DOT = ';', s_EQUAL_CHAR_DOT = '=', s_DOT_CHAR_DOT = '.', s_SPAN_CHAR_DOT = ',';
    static constexpr char s_LEFT_S_K_CHAR_DOT = '(', s_RIGHT_S_K_CHAR_DOT = ')';
    static constexpr char s_LEFT_M_K_CHAR_DOT = '[', s_RIGHT_M_K_CHAR_DOT = ']';
    static constexpr char s_LEFT_B_K_CHAR_DOT = '{', s_RIGHT_B_K_CHAR_DOT = '}';
    static constexpr char s_LEFT_H_K_CHAR_DOT = '<', s_RIGHT_H_K_CHAR_DOT = '>';
    static constexpr char s_F_SLASH_DOT = '/', s_B_SLASH_DOT = '\\';

    static constexpr std::string_view s_CharChar = "'", s_DCharChar = "''", s_StringChar = "\"", s_DStringChar = "\"\"";
    static constexpr std::string_view s_NR_CHAR = "\r", s_NN_CHAR = "\n", s_SPACE_CHAR = " ", s_TAB_CHAR = "\t";
    static constexpr std::string_view s_CCD_CHAR = ";", s_EQUAL_CHAR = "=", s_DOT_CHAR = ".", s_SPAN_CHAR = ",";
    static constexpr std::string_view s_LEFT_S_K_CHAR = "(", s_RIGHT_S_K_CHAR = ")";
    static constexpr std::string_view s_LEFT_M_K_CHAR = "[", s_RIGHT_M_K_CHAR = "]";
    static constexpr std::string_view s_LEFT_M_K_CHAR_REPLACE = "[", s_RIGHT_M_K_CHAR_REPLACE = "]";
    static constexpr std::string_view s_LEFT_B_K_CHAR = "{", s_RIGHT_B_K_CHAR = "}";
    static constexpr std::string_view s_LEFT_H_K_CHAR = "<", s_RIGHT_H_K_CHAR = ">";
    static constexpr std::string_view s_F_SLASH = "//", s_B_SLASH = "\\";
};

}  // namespace LightQz
