#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "scene/core/VersionedSceneBlock.h"
#include "scene/world2d/SceneEntity2D.h"

namespace LightQz {

/// The block "EntityStaticInfo". Its lists pair with the entity lists by position, but may be shorter.
class StaticInfoList2D final : public VersionedSceneBlock {
public:
    StaticInfoList2D();

    std::vector<StaticInfo2D> m_entityInfo, m_farEntityInfo;

private:
    void Fields(RecordArchive& field) override;
};

/// The block "EntityList": the records of the placed objects that are streamed.
class EntityList2D : public VersionedSceneBlock {
public:
    EntityList2D();
    ~EntityList2D() override;
    void Destroy() override;
    bool WriteBlockData(RuvoStream& stream) override;

    /// Logs an error for each record without a resource id.
    void UpdateResourceID() const;
    /// Returns one entity for each record, with the info at the same position or else the default one.
    std::vector<SceneEntity2D> GetSceneEntity(std::span<const StaticInfo2D> infos) const;

    std::vector<Pooled<ObjectBaseInfo>> m_list;

protected:
    explicit EntityList2D(DBType type);

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

/// The block "FarEntityList". The client creates no objects for its records.
class FarEntityList2D final : public EntityList2D {
public:
    FarEntityList2D();
};

/// The block "BackgoundImage": the record of the image that is drawn behind the map.
class BackgroundData2D final : public VersionedSceneBlock {
public:
    BackgroundData2D();
    ~BackgroundData2D() override;
    void Destroy() override;
    bool WriteBlockData(RuvoStream& stream) override;
    void GetExtendResources(std::vector<std::string>& resources) const override;

    /// Logs an error if the record has no resource id.
    void UpdateResourceID() const;
    /// Returns an entity with the index -1, or null if the map has no background.
    std::unique_ptr<SceneEntity2D> CreateEntity() const;

    /// Null if the map has no background.
    Pooled<ObjectBaseInfo> m_background;
    StaticInfo2D m_staticInfo;

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

}  // namespace LightQz
