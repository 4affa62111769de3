/*
 * In debug mode, files each value under its class name in one map shared by all subclasses, so a
 * repeated number is logged; the object is still built.
 */
#include "kernel/data/RuvoEnum.h"

#include <map>
#include <set>
#include <string>

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Log.h"

namespace LightQz {

RuvoEnum::RuvoEnum(std::string_view className, int32_t value) : Val(value) {
    if (!GlobalConfig::UseDebug()) {
        return;
    }
    static std::map<std::string, std::set<int32_t>, std::less<>> m_dic;
    std::string name(className);
    if (!m_dic[name].insert(value).second) {
        runtime::Log::Error("枚举有重复的数据定义" + name);
    }
}

}  // namespace LightQz
