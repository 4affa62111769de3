/*
 * Translates between table names and ids by position in a single array, where the id is the index
 * plus one. The array must therefore keep the order of the enumeration: "map" stands at index 3
 * and gives 4, the value of eMap. Both directions report an unknown input through a return value,
 * and IntToType turns that into an exception.
 */
#include "data/csv/AllCSV.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "runtime/core/Errors.h"

namespace LightQz {

namespace {
// The first name has id 1.
constexpr std::string_view kNames[] = {"resinfo",
                                       "animation",
                                       "displayconfig",
                                       "map",
                                       "photostage",
                                       "objectanimationresid",
                                       "resourcereleaseship",
                                       "virtualpoint",
                                       "shaderindex",
                                       "posteffect",
                                       "uiinfo",
                                       "floatstring",
                                       "featureinfo",
                                       "elementinfo",
                                       "cutsceneinfo",
                                       "scene2dinfo"};
}  // namespace

int32_t AllCSV::String2Type(std::string_view name) {
    const auto found = std::find(std::begin(kNames), std::end(kNames), name);
    return found != std::end(kNames) ? static_cast<int32_t>(found - std::begin(kNames)) + 1 : eAllCSV::eCoreEnd;
}

std::string_view AllCSV::Type2String(int32_t id) {
    // The signed size keeps a negative id from being converted to a large unsigned number. With 16
    // names, 0 and 17 both give the empty string.
    return id >= 1 && id <= std::ssize(kNames) ? kNames[id - 1] : "";
}

int32_t AllCSV::IntToType(int32_t value) {
    // An empty result can serve as the test because no table has an empty name. The end marker 100
    // is rejected too.
    if (Type2String(value).empty()) {
        throw runtime::ApplicationError("未知的csv文件---" + std::to_string(value));
    }
    return value;
}

int32_t AllXlsx::String2Type(std::string_view name) {
    if (name != "xlsx") {
        throw runtime::ApplicationError(std::string(name) + "未知的csv类型");
    }
    return eAllXlsx::eCommXlsx;
}

}  // namespace LightQz
