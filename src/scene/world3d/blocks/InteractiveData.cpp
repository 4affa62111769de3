/*
 * Streams a map's pickable boxes in both directions and finds the one that a ray hits. Reading
 * creates a runtime object for each stored item, and `Pick` can hit an item only after its
 * collider has been built elsewhere.
 */
#include "scene/world3d/blocks/InteractiveData.h"

#include <utility>

#include "data/stream/RecordArchive.h"
#include "runtime/core/Types.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

void InteractiveItem::Fields(RecordArchive& field) {
    field(m_animationID, m_charPosition, m_charRotation, m_colliderPosition, m_colliderScale, m_colliderRotation);
    field(m_pickResult._PickWeight);
    m_pickResult._oCustom = this;
}

bool InteractiveItem::IsHit(runtime::Vec3 origin, runtime::Vec3 direction) const {
    return m_collider && m_collider->IsRayCast(origin, direction);
}

InteractiveData::InteractiveData()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_InteractiveData, {.fallback = 1}, "场景互动物配置") {}

void InteractiveData::Fields(RecordArchive& field) {
    // An animation id, three vectors, two quaternions and a pick weight take 4 + 36 + 32 + 4 = 76
    // bytes.
    constexpr uint32_t kItemSize = 76;
    const std::size_t count = field.Count(m_items.size(), kItemSize);
    for (std::size_t index = 0; index < count; ++index) {
        if (field.Reading()) {
            // Reading expects an empty list: only then is `m_items[index]` the item just added.
            m_items.emplace_back(runtime::Make<InteractiveItem>())->m_index = static_cast<int32_t>(index);
        }
        m_items[index]->Fields(field);
    }
}

InteractiveItem* InteractiveData::Pick(const runtime::Ray& ray) const {
    for (const auto& item : m_items) {
        if (item->IsHit(ray.origin, ray.direction)) {
            return item.Get();
        }
    }
    return nullptr;
}

void InteractiveData::DestroyItems() {
    // The member is emptied first, so the destructor finds nothing left to destroy after
    // `Destroy`.
    for (const auto& item : std::exchange(m_items, {})) {
        runtime::Destroy(item.Get());
    }
}

void InteractiveData::Destroy() {
    DestroyItems();
    VersionedSceneBlock::Destroy();
}

}  // namespace LightQz
