#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// Component types by id, with their execution order. The resource catalogue stores the order of the types that are
/// listed in `m_dicName2Type`; the engine itself lists none.
class ComponentConfig {
public:
    using ChildTypes = std::unordered_map<int32_t, bool>;

    static void Init() {}
    static int32_t GetTypeInt(const runtime::Type* /*type*/) { return 0; }
    static runtime::Component* CreateOutter(int32_t /*nType*/) { return nullptr; }

    /// Null for a type without an entry.
    static ChildTypes* GetThisChildren(int32_t nType);
    /// 0 for a type without an entry.
    static int32_t GetOrderByType(int32_t nType);
    /// -1, 0 or 1, for sorting by ascending `_nOrder`.
    static int32_t ComponentSort(const RuvoBehaviour& o1, const RuvoBehaviour& o2);

    static inline std::unordered_map<std::string, int32_t> m_dicName2Type;
    static inline std::unordered_map<int32_t, int32_t> m_dicTypeOrder;
    static inline std::unordered_map<int32_t, const runtime::Type*> m_dicIntToClass;
    static inline std::unordered_map<int32_t, ChildTypes> m_dOutterCPChildTree;
};

}  // namespace LightQz
