#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// What a table's column holds.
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

/// What became of loading a table.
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
    /// The type that a table's type row names, in any case.
    static eCsvValueType String2Type(std::string_view name);
    /// The name as tables are written; empty for unknown.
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
