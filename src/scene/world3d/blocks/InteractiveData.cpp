#include "scene/world3d/blocks/InteractiveData.h"

#include <utility>

#include "data/stream/ReadCount.h"
#include "runtime/core/Types.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

void InteractiveItem::Read(RuvoStream& stream, int32_t index) {
    m_index = index;
    m_animationID = stream.ReadInt();
    m_charPosition = stream.ReadVector3();
    m_charRotation = stream.ReadQuaternion();
    m_colliderPosition = stream.ReadVector3();
    m_colliderScale = stream.ReadVector3();
    m_colliderRotation = stream.ReadQuaternion();
    m_pickResult._PickWeight = stream.ReadInt();
    m_pickResult._oCustom = this;
}

void InteractiveItem::Write(RuvoStream& stream) const {
    stream.WriteInt(m_animationID);
    stream.WriteVector3(m_charPosition);
    stream.WriteQuaternion(m_charRotation);
    stream.WriteVector3(m_colliderPosition);
    stream.WriteVector3(m_colliderScale);
    stream.WriteQuaternion(m_colliderRotation);
    stream.WriteInt(m_pickResult._PickWeight);
}

bool InteractiveItem::IsHit(runtime::Vec3 origin, runtime::Vec3 direction) const {
    return m_collider && m_collider->IsRayCast(origin, direction);
}

InteractiveData::InteractiveData()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_InteractiveData, {.fallback = 1}, "场景互动物配置") {}

void InteractiveData::Read(RuvoStream& stream, int32_t /*version*/) {
    constexpr uint32_t kItemSize = 76;
    const int32_t count = ReadCountOrZero(stream, kItemSize);
    for (int32_t index = 0; index < count; ++index) {
        m_items.emplace_back(runtime::Make<InteractiveItem>())->Read(stream, index);
    }
}

bool InteractiveData::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(static_cast<int32_t>(m_items.size()));
    for (const auto& item : m_items) {
        item->Write(stream);
    }
    return true;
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
    for (const auto& item : std::exchange(m_items, {})) {
        runtime::Destroy(item.Get());
    }
}

void InteractiveData::Destroy() {
    DestroyItems();
    VersionedSceneBlock::Destroy();
}

}  // namespace LightQz
