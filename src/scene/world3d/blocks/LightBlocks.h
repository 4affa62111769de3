#pragma once

#include <string>
#include <vector>

#include "data/stream/RecordArchive.h"
#include "runtime/math/Vectors.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

/// The fields that all stored lights begin with.
struct LightData {
    void LightFields(RecordArchive& field);

    uint32_t m_Color = 0;  // ARGB
    float m_fIntensity = 0;
    int32_t m_uCullMask = 0;
};

/// The blocks "DLight" and "DLight_Scene". Reading clears the culling mask, because maps are lit by their light maps.
class DirectionLightData final : public VersionedSceneBlock, public LightData {
public:
    explicit DirectionLightData(DBType type);

    runtime::Vec3 m_vRot;  // Euler angles

private:
    void Fields(RecordArchive& field) override;
    bool _ReadBlockOldVersion(RuvoStream& stream) override;
};

struct PointLightData : LightData {
    static constexpr uint32_t kMinSize = 40;
    void Fields(RecordArchive& field);
    /// Stores the distance to the position in `t_dis`.
    bool InRange(runtime::Vec3 position);

    float m_fRance = 10;
    runtime::Vec3 m_vPos;
    float t_dis = 0;
};

/// The block "PointLightSet". Its lights are switched on only in development mode.
class PointLightDataSet final : public VersionedSceneBlock {
public:
    PointLightDataSet();

    std::vector<PointLightData> m_vLights;

private:
    void Fields(RecordArchive& field) override { field.List(m_vLights, PointLightData::kMinSize); }
};

/// The block "LightMap", which lists the map's light-map textures. Version 1 has only their names.
class LightMapDataBlock final : public VersionedSceneBlock {
public:
    LightMapDataBlock();

    std::vector<int32_t> m_vTexIndecies;  // resource ids
    std::vector<std::string> m_vTexs;
    int32_t m_mode = 0;  // Only stored, because the runtime has a single light-map mode.

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

/// The block "ShadowSetting": the direction of the planar shadows, and in w the height of the plane they fall on.
class SceneShadow final : public VersionedSceneBlock {
public:
    explicit SceneShadow(float height);

    runtime::Vec4 m_shadowDirection{0, -1, 0, 0};

private:
    void Fields(RecordArchive& field) override;

    float m_height;  // It replaces the stored w.
};

/// The block "SceneLight": the light that a character can carry on this map.
class SceneLight final : public VersionedSceneBlock {
public:
    SceneLight();

    bool m_enable = false;
    runtime::Color m_color = runtime::kWhite;
    float m_range = 0, m_intensity = 0;
    runtime::Vec3 m_position;  // relative to the character
    bool m_useTransformPosition = false;

private:
    void Fields(RecordArchive& field) override;
};

}  // namespace LightQz
