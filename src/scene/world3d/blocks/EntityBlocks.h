#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "kernel/pool/PoolManager.h"
#include "runtime/math/Vectors.h"
#include "scene/core/VersionedSceneBlock.h"
#include "scene/world3d/lighting/LightMapInfoCollection.h"

namespace LightQz {

class MergeDataManager;
class ObjectBaseInfo;

/// The block "EntityList": the records of the placed objects that are streamed, and their light-map data. An entity's
/// index is the position of its record.
class EntityInfoList : public VersionedSceneBlock {
public:
    explicit EntityInfoList(DBType type);
    ~EntityInfoList() override;
    void Destroy() override;

    const std::vector<Pooled<ObjectBaseInfo>>& GetListEntity() const { return m_ListAllEntityBaseInfo; }
    const std::unordered_map<int32_t, LightMapInfoCollection>& LightMapHashMap() const { return m_lightmapData; }
    /// Null if the entity has none.
    LightMapInfoCollection* GetLightMapData(int32_t entityIndex);
    void RebuildLightmapTree();

private:
    void Read(RuvoStream& stream, int32_t version) override;

    std::vector<Pooled<ObjectBaseInfo>> m_ListAllEntityBaseInfo;
    std::unordered_map<int32_t, LightMapInfoCollection> m_lightmapData;
};

/// The block "FarEntityList": the placed objects that exist for as long as the map does.
class FarSceneEntityList final : public EntityInfoList {
public:
    FarSceneEntityList();
};

/// What the exporter has computed about one entity.
struct SceneEntityStaticInfo {
    static constexpr uint32_t kMinSize = 6;  // in version 4
    /// Reads one of the versions 1 to 5.
    void Read(RuvoStream& stream, int32_t version);
    /// Writes version 5, with `m_useVisibleBounds` always true.
    void Write(RuvoStream& stream) const;

    bool m_visible = true;  // Only stored.
    bool m_merged = false;
    bool m_useVisibleBounds = false;
    int32_t m_mergedIndex = -1;
    int32_t m_mergedGroup = 0;
    int32_t m_qualityLevel = 0;  // The lowest device level that shows the entity.
    runtime::Vec3 m_visibleBoundsCenter, m_visibleBoundsExtends;
};

/// The block "EntityStaticInfo". Its lists pair with the entity lists by position, but may be shorter.
class StaticInfoList final : public VersionedSceneBlock {
public:
    StaticInfoList();
    bool WriteBlockData(RuvoStream& stream) override;

    std::vector<SceneEntityStaticInfo> m_entityInfo, m_farEntityInfo;

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

/// The block "SceneMergeData".
class SceneMergeBlock final : public VersionedSceneBlock {
public:
    SceneMergeBlock();
    /// Writes only whether there is merge data; the exporter writes the data itself.
    bool WriteBlockData(RuvoStream& stream) override;

    /// Null if the file has no merge data. Workers that are still merging share it, so it is never changed.
    std::shared_ptr<const MergeDataManager> m_manager;

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

/// A set of further objects that `SceneGroupProcess` can switch in.
struct SceneGroup {
    static constexpr uint32_t kMinSize = 10;
    SceneGroup();
    SceneGroup(SceneGroup&&) noexcept;
    ~SceneGroup();
    void Read(RuvoStream& stream);

    int32_t m_identity = -1;
    std::string m_name;
    std::vector<std::unique_ptr<ObjectBaseInfo>> m_infos;
};

/// The block "SceneGroupData".
class SceneGroupCollection final : public VersionedSceneBlock {
public:
    SceneGroupCollection();
    /// Writes only the number of groups; the exporter writes the groups themselves.
    bool WriteBlockData(RuvoStream& stream) override;

    std::vector<SceneGroup> m_groups;

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

}  // namespace LightQz
