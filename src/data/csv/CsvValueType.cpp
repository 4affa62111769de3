/*
 * Translates column types and load results to and from their text through constant tables. Parsing
 * searches by lower-case name, while the opposite direction uses the enum value as an array index.
 */
#include "data/csv/CsvValueType.h"

#include <utility>

#include "kernel/data/EnumTools.h"
#include "runtime/core/Text.h"

namespace LightQz {

eCsvValueType CsvValueType::String2Type(std::string_view name) {
    using enum eCsvValueType;
    // Aliases share a type, so a round trip can change the name: "number" becomes eTypeNumber,
    // which is written as "float".
    static constexpr std::pair<std::string_view, eCsvValueType> kNames[] = {
        {"int", eTypeInt},       {"string", eTypeString}, {"float", eTypeNumber}, {"number", eTypeNumber},
        {"uint", eTypeUint},     {"bool", eTypeBool},     {"boolean", eTypeBool}, {"array", eTypeArray},
        {"object", eTypeObject}, {"double", eTypeDouble}};
    const eCsvValueType* type = FindByName(kNames, runtime::text::ToLower(name));
    return type != nullptr ? *type : eTypeUnknown;
}

std::string_view CsvValueType::Type2String(eCsvValueType type) {
    // The order must follow eCsvValueType, since the value is the index.
    static constexpr std::string_view kNames[] = {"",       "float", "int",    "uint",  "boolean",
                                                  "string", "array", "object", "double"};
    // The unsigned cast turns a negative value into a huge one, so a single comparison rejects
    // both ends.
    const auto index = static_cast<uint32_t>(type);
    return index < std::size(kNames) ? kNames[index] : "";
}

std::string_view CsvErrorInfo::ErrorMessage(eCsvErrorInfo code) {
    // Indexed by eCsvErrorInfo, so a new code needs its message at the same position.
    static constexpr std::string_view kMessages[] = {"无效的文件",   "中文名字重复",       "CSV语法规则错误",
                                                     "英文名字重复", "无法识别的变量类型", "行列数据不对称",
                                                     "None"};
    const auto index = static_cast<uint32_t>(code);
    return index < std::size(kMessages) ? kMessages[index] : "未知错误";
}

}  // namespace LightQz
