#include "objects/equipment/EquipData.h"

#include <algorithm>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void EquipData::EquipResourceData::Destroy() {
    if (res != nullptr) {
        res->DestroySceneNode(obj.Get());
        if (ResourceSingleton::Inst != nullptr) {
            ResourceSingleton::Inst->UnLoadResource(res);
        }
    }
    *this = {};
}

runtime::Node* EquipData::TryGetObj(int32_t id) {
    const auto found = m_resCache.find(id);
    if (found == m_resCache.end()) {
        return nullptr;
    }
    ++found->second.callTimes;
    return found->second.obj.Get();
}

std::shared_ptr<Resource> EquipData::TryGetRes(int32_t id) {
    return TryGetObj(id) != nullptr ? m_resCache[id].res : nullptr;
}

void EquipData::StoreRes(int32_t id, std::shared_ptr<Resource> resource, runtime::Node* instance) {
    if (std::cmp_greater(m_resCache.size(), GlobalConfig::s_SuitModelNum)) {
        _RemoveUselestRes();
    }
    const auto [found, isNew] = m_resCache.try_emplace(id);
    EquipResourceData& entry = found->second;
    if (!isNew && entry.obj == instance) {
        ++entry.callTimes;
        return;
    }
    if (resource != nullptr) {
        resource->AddRef();
    }
    entry.Destroy();
    entry = {.res = std::move(resource), .obj = instance, .order = m_totalNum, .callTimes = 0};
    m_totalNum += isNew ? 1 : 0;
}

void EquipData::ReleaseAllResource() {
    while (!m_resCache.empty()) {
        Evict(m_resCache.begin());
    }
}

void EquipData::_RemoveUselestRes() {
    Evict(std::ranges::max_element(m_resCache, {}, [](const auto& entry) { return entry.second.callTimes; }));
}

void EquipData::_RemoveFarthestRes() {
    Evict(std::ranges::min_element(m_resCache, {}, [](const auto& entry) { return entry.second.order; }));
}

void EquipData::Evict(Entries::iterator entry) {
    if (entry != m_resCache.end()) {
        m_resCache.extract(entry).mapped().Destroy();
    }
}

}  // namespace LightQz
