#include "scene/world2d/blocks/EntityBlocks2D.h"

#include <utility>

#include "data/stream/ReadCount.h"
#include "data/stream/RecordArchive.h"
#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "scene/world2d/blocks/SceneDBType2D.h"

namespace LightQz {

static void ReportMissingResource(const ObjectBaseInfo* record) {
    if (record != nullptr && record->m_uResID == 0) {
        LDebug::Error("Can not find resource by name: ", record->m_strName);
    }
}

StaticInfoList2D::StaticInfoList2D() : VersionedSceneBlock(SceneDBType2D::Inst().s_StaticInfo, {}) {}

void StaticInfoList2D::Fields(RecordArchive& field) {
    field.List(m_entityInfo, StaticInfo2D::kMinSize);
    field.List(m_farEntityInfo, StaticInfo2D::kMinSize);
}

EntityList2D::EntityList2D() : EntityList2D(SceneDBType2D::Inst().s_EntityList) {}

EntityList2D::EntityList2D(DBType type) : VersionedSceneBlock(std::move(type), {}) {}

EntityList2D::~EntityList2D() = default;

FarEntityList2D::FarEntityList2D() : EntityList2D(SceneDBType2D::Inst().s_FarEntity) {}

void EntityList2D::Read(RuvoStream& stream, int32_t /*version*/) {
    const int32_t count = ReadCountOrZero(stream, ObjectBaseInfo::kMinStoredSize);
    m_list.reserve(count);
    for (int32_t i = 0; i < count; ++i) {
        m_list.emplace_back(Take<ObjectBaseInfo>())->Load(stream);
    }
}

bool EntityList2D::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(static_cast<int32_t>(m_list.size()));
    for (const Pooled<ObjectBaseInfo>& record : m_list) {
        record->Save(stream);
    }
    return true;
}

void EntityList2D::UpdateResourceID() const {
    for (const Pooled<ObjectBaseInfo>& record : m_list) {
        ReportMissingResource(record.get());
    }
}

std::vector<SceneEntity2D> EntityList2D::GetSceneEntity(std::span<const StaticInfo2D> infos) const {
    std::vector<SceneEntity2D> entities;
    entities.reserve(m_list.size());
    for (std::size_t i = 0; i < m_list.size(); ++i) {
        entities.emplace_back(static_cast<int32_t>(i), *m_list[i], i < infos.size() ? infos[i] : StaticInfo2D());
    }
    return entities;
}

void EntityList2D::Destroy() {
    m_list.clear();
    VersionedSceneBlock::Destroy();
}

BackgroundData2D::BackgroundData2D() : VersionedSceneBlock(SceneDBType2D::Inst().s_Background, {}) {}

BackgroundData2D::~BackgroundData2D() = default;

void BackgroundData2D::Destroy() {
    m_background = nullptr;
    VersionedSceneBlock::Destroy();
}

void BackgroundData2D::Read(RuvoStream& stream, int32_t /*version*/) {
    m_background = nullptr;
    if (stream.ReadBool()) {
        m_background = Take<ObjectBaseInfo>();
        m_background->Load(stream);
        RecordArchive archive(stream, RecordArchive::Read);
        m_staticInfo.Fields(archive);
    }
}

bool BackgroundData2D::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_background != nullptr);
    if (m_background != nullptr) {
        m_background->Save(stream);
        RecordArchive archive(stream, RecordArchive::Write);
        m_staticInfo.Fields(archive);
    }
    return true;
}

void BackgroundData2D::GetExtendResources(std::vector<std::string>& resources) const {
    if (m_background != nullptr) {
        resources.push_back(m_background->m_strName);
    }
}

void BackgroundData2D::UpdateResourceID() const {
    ReportMissingResource(m_background.get());
}

std::unique_ptr<SceneEntity2D> BackgroundData2D::CreateEntity() const {
    return m_background != nullptr ? std::make_unique<SceneEntity2D>(-1, *m_background, m_staticInfo) : nullptr;
}

}  // namespace LightQz
