#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The type of a table column.
enum class eCsvValueType : int32_t {
    eTypeUnknown,
    eTypeNumber,  // a float
    eTypeInt,
    eTypeUint,
    eTypeBool,
    eTypeString,
    eTypeArray,   // the source text of an array
    eTypeObject,  // the source text of an object
    eTypeDouble,
};

/// The result of loading a table.
enum class eCsvErrorInfo : int32_t {
    eNullStream,
    eChineseNameRepeat,
    eCSVRuleError,
    eEnglishNameRepeat,
    eValueTypeError,
    eRowColNumError,
    eNone,  // success
};

struct CsvValueType {
    /// Converts a name from a table's type row, ignoring case.
    static eCsvValueType String2Type(std::string_view name);
    /// Returns the name used in a type row, or an empty string for an unknown type.
    static std::string_view Type2String(eCsvValueType type);
    static constexpr bool IsText(eCsvValueType type) {
        return type == eCsvValueType::eTypeString || type == eCsvValueType::eTypeArray ||
               type == eCsvValueType::eTypeObject;
    }
};

struct CsvErrorInfo {
    static std::string_view ErrorMessage(eCsvErrorInfo code);
};

}  // namespace LightQz
