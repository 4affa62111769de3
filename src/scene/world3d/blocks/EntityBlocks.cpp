/*
 * Reads the blocks that describe a 3D map's placed objects, and writes those parts that are stored
 * from here. The fields follow each other in the stream without names, so each reader must keep
 * the stored order, and the version tells which fields are present. Light-map data is found by
 * entity index, while static info pairs with the entities by position.
 */
#include "scene/world3d/blocks/EntityBlocks.h"

#include <utility>

#include "objects/registry/ObjectBaseInfo.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/SceneDBType3D.h"
#include "scene/world3d/merge/MergeDataManager.h"

namespace LightQz {

EntityInfoList::EntityInfoList(DBType type)
    : VersionedSceneBlock(std::move(type), {.written = 3, .oldest = 3, .rejected = 2}, "场景对象数据配置") {}

EntityInfoList::~EntityInfoList() = default;

void EntityInfoList::Read(RuvoStream& stream, int32_t /*version*/) {
    const int32_t count = ReadCountOrZero(stream, ObjectBaseInfo::kMinStoredSize);
    m_ListAllEntityBaseInfo.reserve(count);
    for (int32_t i = 0; i < count; ++i) {
        // Records are appended in stored order, which gives each entity its index.
        m_ListAllEntityBaseInfo.emplace_back(Take<ObjectBaseInfo>())->Load(stream);
    }
    const int32_t lit = ReadCountOrZero(stream, LightMapInfoCollection::kMinSize);
    m_lightmapData.reserve(lit);
    RecordArchive archive(stream, RecordArchive::Read);
    for (int32_t i = 0; i < lit; ++i) {
        LightMapInfoCollection collection;
        collection.Fields(archive);
        // The index is copied out first, so that the key does not refer into the collection that
        // is being moved.
        const int32_t index = collection.m_entityIndex;
        // If two collections name the same entity, the later one replaces the earlier.
        m_lightmapData.insert_or_assign(index, std::move(collection));
    }
}

// The pointer refers into the map and is valid until Destroy clears it.
LightMapInfoCollection* EntityInfoList::GetLightMapData(int32_t entityIndex) {
    const auto found = m_lightmapData.find(entityIndex);
    return found != m_lightmapData.end() ? &found->second : nullptr;
}

void EntityInfoList::RebuildLightmapTree() {
    for (auto& [index, collection] : m_lightmapData) {
        collection.RebuildTree();
    }
}

void EntityInfoList::Destroy() {
    m_ListAllEntityBaseInfo.clear();
    m_lightmapData.clear();
    VersionedSceneBlock::Destroy();
}

FarSceneEntityList::FarSceneEntityList() : EntityInfoList(SceneDBType3D::Inst().s_FarEntity) {}

// Fields that a version lacks keep their defaults. An unmerged record of version 4 takes 1 + 1 + 4
// = 6 bytes, which is kMinSize.
void SceneEntityStaticInfo::Read(RuvoStream& stream, int32_t version) {
    m_visible = stream.ReadBool();
    // Version 1 has no merge flag, and the short circuit keeps the stream from moving on.
    m_merged = version >= 2 && stream.ReadBool();
    if (m_merged) {
        m_mergedIndex = stream.ReadInt();
        // Version 2 stored the group as a bool, so it can only be 0 or 1. Later versions use 16
        // bits.
        m_mergedGroup = version == 2 ? int32_t{stream.ReadBool()} : stream.ReadUShort();
    }
    if (version >= 4) {
        m_qualityLevel = stream.ReadInt();
    }
    if (version >= 5) {
        m_useVisibleBounds = stream.ReadBool();
        m_visibleBoundsCenter = stream.ReadVector3();
        m_visibleBoundsExtends = stream.ReadVector3();
    }
}

void SceneEntityStaticInfo::Write(RuvoStream& stream) const {
    stream.WriteBool(m_visible);
    stream.WriteBool(m_merged);
    if (m_merged) {
        stream.WriteInt(m_mergedIndex);
        // A group must lie between 0 and 65535 to come back unchanged, as only 16 bits are stored.
        stream.WriteUShort(static_cast<uint16_t>(m_mergedGroup));
    }
    stream.WriteInt(m_qualityLevel);
    // This stands in the place of m_useVisibleBounds, so a record that is written and read again
    // has its bounds tested by the culler.
    stream.WriteBool(true);
    stream.WriteVector3(m_visibleBoundsCenter);
    stream.WriteVector3(m_visibleBoundsExtends);
}

StaticInfoList::StaticInfoList()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_StaticInfo, {.written = 5, .oldest = 4}, "静态属性配置") {}

void StaticInfoList::Read(RuvoStream& stream, int32_t version) {
    // The near list comes before the far list, and WriteBlockData must keep the same order.
    ReadRecords(stream, m_entityInfo, version);
    ReadRecords(stream, m_farEntityInfo, version);
}

bool StaticInfoList::WriteBlockData(RuvoStream& stream) {
    WriteRecords(stream, m_entityInfo);
    WriteRecords(stream, m_farEntityInfo);
    return true;
}

SceneMergeBlock::SceneMergeBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_SceneMergeData, {.written = 3, .oldest = 3, .rejected = 2},
                          "场景动态合并数据集") {}

void SceneMergeBlock::Read(RuvoStream& stream, int32_t /*version*/) {
    if (stream.ReadBool()) {
        const auto data = std::make_shared<MergeDataManager>();
        data->Load_2(stream);
        // The manager is published as const only after loading has finished, so nobody who shares
        // it sees it half filled.
        m_manager = data;
    }
}

bool SceneMergeBlock::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_manager != nullptr);
    return true;
}

// These are defined here because destroying the records through unique_ptr needs the complete
// ObjectBaseInfo, which the header only declares.
SceneGroup::SceneGroup() = default;
SceneGroup::SceneGroup(SceneGroup&&) noexcept = default;
SceneGroup::~SceneGroup() = default;

void SceneGroup::Read(RuvoStream& stream) {
    m_identity = stream.ReadInt();
    m_name = stream.ReadString();
    for (int32_t left = ReadCountOrZero(stream, ObjectBaseInfo::kMinStoredSize); left > 0; --left) {
        m_infos.emplace_back(std::make_unique<ObjectBaseInfo>())->Load(stream);
    }
}

SceneGroupCollection::SceneGroupCollection() : VersionedSceneBlock(SceneDBType3D::Inst().s_SceneGroupData, {}) {}

void SceneGroupCollection::Read(RuvoStream& stream, int32_t /*version*/) {
    ReadRecords(stream, m_groups);
}

bool SceneGroupCollection::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(static_cast<int32_t>(m_groups.size()));
    return true;
}

}  // namespace LightQz
