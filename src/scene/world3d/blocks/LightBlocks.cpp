/*
 * Defines how the light blocks of a map are stored. Direction and point lights put the shared
 * `LightFields` before their own values, and each `Fields` serves both reading and writing, so the
 * order of its calls is the file layout. Two stored values are consumed and then replaced on
 * reading: the culling mask of a direction light and the w of the shadow direction.
 */
#include "scene/world3d/blocks/LightBlocks.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/PackedColor.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

void LightData::LightFields(RecordArchive& field) {
    // These slots are written as 1. On reading they only move the stream on, since the array is
    // local.
    int32_t reserved[] = {1, 1, 1};
    field(m_Color, m_fIntensity, m_uCullMask, reserved[0], reserved[1], reserved[2]);
}

DirectionLightData::DirectionLightData(DBType type) : VersionedSceneBlock(std::move(type), {}, "平衡光配置") {}

void DirectionLightData::Fields(RecordArchive& field) {
    LightFields(field);
    field(m_vRot);
    // The mask is cleared after it has been read, so the rotation still starts at the right byte.
    m_uCullMask = field.Reading() ? 0 : m_uCullMask;
}

bool DirectionLightData::_ReadBlockOldVersion(RuvoStream& stream) {
    return ReadVersion(stream, 1) && TryRead(stream, [&] { m_vRot = stream.ReadVector3(); });
}

// The shared fields take 24 bytes with the reserved slots, and range and position add 16, which
// gives `kMinSize` = 40.
void PointLightData::Fields(RecordArchive& field) {
    LightFields(field);
    field(m_fRance, m_vPos);
}

bool PointLightData::InRange(runtime::Vec3 position) {
    t_dis = runtime::Length(position - m_vPos);
    return t_dis <= m_fRance;
}

PointLightDataSet::PointLightDataSet()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_PointLightSet, {.fallback = 1}, "点光源集合数据配置") {}

LightMapDataBlock::LightMapDataBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_LightMap, {.written = 2, .fallback = 1}) {}

void LightMapDataBlock::Read(RuvoStream& stream, int32_t version) {
    for (int32_t left = ReadCountOrZero(stream, RuvoStream::s_ShortSize); left > 0; --left) {
        // A version 1 entry has no id, so `m_vTexIndecies` stays empty and an error is logged for
        // each texture.
        if (version == 1) {
            LDebug::Error("场景数据包太旧 请重新导出场景");
        } else {
            m_vTexIndecies.push_back(stream.ReadInt());
        }
        m_vTexs.push_back(stream.ReadString());
    }
    m_mode = stream.ReadInt();
}

SceneShadow::SceneShadow(float height)
    : VersionedSceneBlock(SceneDBType3D::Inst().s_ShadowSetting, {}, "阴影配置"), m_height(height) {}

void SceneShadow::Fields(RecordArchive& field) {
    field(m_shadowDirection);
    m_shadowDirection.w = field.Reading() ? m_height : m_shadowDirection.w;
}

SceneLight::SceneLight()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_SceneLight, {.written = 2}, "场景区域光照设置数据") {}

void SceneLight::Fields(RecordArchive& field) {
    field(m_enable);
    PackedColors(field, {&m_color});
    field(m_range, m_intensity, m_position);
    // In older data the flag is absent and keeps its default, false.
    if (field.Since(2)) {
        field(m_useTransformPosition);
    }
}

}  // namespace LightQz
