#include "scene/world3d/blocks/LightBlocks.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/PackedColor.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

constexpr int kReservedLightValues = 3;

void LightData::ReadLight(RuvoStream& stream) {
    m_Color = stream.ReadColor();
    m_fIntensity = stream.ReadFloat();
    m_uCullMask = stream.ReadInt();
    stream.Skip(kReservedLightValues * RuvoStream::s_IntSize);
}

void LightData::WriteLight(RuvoStream& stream) const {
    stream.WriteColor(m_Color);
    stream.WriteFloat(m_fIntensity);
    stream.WriteInt(m_uCullMask);
    for (int i = 0; i < kReservedLightValues; ++i) {
        stream.WriteInt(1);
    }
}

DirectionLightData::DirectionLightData(DBType type) : VersionedSceneBlock(std::move(type), {}, "平衡光配置") {}

void DirectionLightData::Read(RuvoStream& stream, int32_t /*version*/) {
    ReadLight(stream);
    m_vRot = stream.ReadVector3();
    m_uCullMask = 0;
}

bool DirectionLightData::_ReadBlockOldVersion(RuvoStream& stream) {
    return ReadVersion(stream, 1) && TryRead(stream, [&] { m_vRot = stream.ReadVector3(); });
}

bool DirectionLightData::WriteBlockData(RuvoStream& stream) {
    WriteLight(stream);
    stream.WriteVector3(m_vRot);
    return true;
}

void PointLightData::Read(RuvoStream& stream) {
    ReadLight(stream);
    m_fRance = stream.ReadFloat();
    m_vPos = stream.ReadVector3();
}

void PointLightData::Write(RuvoStream& stream) const {
    WriteLight(stream);
    stream.WriteFloat(m_fRance);
    stream.WriteVector3(m_vPos);
}

bool PointLightData::InRange(runtime::Vec3 position) {
    t_dis = runtime::Length(position - m_vPos);
    return t_dis <= m_fRance;
}

PointLightDataSet::PointLightDataSet()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_PointLightSet, {.fallback = 1}, "点光源集合数据配置") {}

void PointLightDataSet::Read(RuvoStream& stream, int32_t /*version*/) {
    ReadRecords(stream, m_vLights);
}

bool PointLightDataSet::WriteBlockData(RuvoStream& stream) {
    WriteRecords(stream, m_vLights);
    return true;
}

LightMapDataBlock::LightMapDataBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_LightMap, {.written = 2, .fallback = 1}) {}

void LightMapDataBlock::Read(RuvoStream& stream, int32_t version) {
    for (int32_t left = ReadCountOrZero(stream, RuvoStream::s_ShortSize); left > 0; --left) {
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

void SceneShadow::Read(RuvoStream& stream, int32_t /*version*/) {
    m_shadowDirection = stream.ReadVector4();
    m_shadowDirection.w = m_height;
}

bool SceneShadow::WriteBlockData(RuvoStream& stream) {
    stream.WriteVector4(m_shadowDirection);
    return true;
}

SceneLight::SceneLight()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_SceneLight, {.written = 2}, "场景区域光照设置数据") {}

void SceneLight::Read(RuvoStream& stream, int32_t version) {
    m_enable = stream.ReadBool();
    m_color = ReadPackedColor(stream);
    m_range = stream.ReadFloat();
    m_intensity = stream.ReadFloat();
    m_position = stream.ReadVector3();
    if (version >= 2) {
        m_useTransformPosition = stream.ReadBool();
    }
}

bool SceneLight::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_enable);
    WritePackedColor(stream, m_color);
    stream.WriteFloat(m_range);
    stream.WriteFloat(m_intensity);
    stream.WriteVector3(m_position);
    stream.WriteBool(m_useTransformPosition);
    return true;
}

}  // namespace LightQz
