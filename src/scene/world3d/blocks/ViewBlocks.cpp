#include "scene/world3d/blocks/ViewBlocks.h"

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/core/LDebug.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/PackedColor.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

namespace {

struct FieldReader {
    RuvoStream& stream;
    void operator()(bool& value) const { value = stream.ReadBool(); }
    void operator()(int32_t& value) const { value = stream.ReadInt(); }
    void operator()(uint32_t& value) const { value = stream.ReadUInt(); }
    void operator()(float& value) const { value = stream.ReadFloat(); }
    void operator()(runtime::Vec3& value) const { value = stream.ReadVector3(); }
};

struct FieldWriter {
    RuvoStream& stream;
    void operator()(bool value) const { stream.WriteBool(value); }
    void operator()(int32_t value) const { stream.WriteInt(value); }
    void operator()(uint32_t value) const { stream.WriteUInt(value); }
    void operator()(float value) const { stream.WriteFloat(value); }
    void operator()(runtime::Vec3 value) const { stream.WriteVector3(value); }
};

}  // namespace

SkyboxDataBlock::SkyboxDataBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_Skybox, {.written = 2, .fallback = 1}, "天空盒配置") {}

void SkyboxDataBlock::Read(RuvoStream& stream, int32_t version) {
    if (version == 1) {
        LDebug::Error("场景数据包太旧 请重新导出场景");
    } else {
        m_matID = stream.ReadInt();
    }
    m_mat = stream.ReadString();
    m_clearFlag = stream.ReadInt();
}

RenderSettingData::RenderSettingData()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_RenderSetting, {.fallback = 1}, "渲染设置数据") {}

void RenderSettingData::Read(RuvoStream& stream, int32_t /*version*/) {
    m_nLightingmappingIndex = stream.ReadInt();
    m_SkyColor = ReadPackedColor(stream);
    m_fAmbIntensity = stream.ReadFloat();
    m_AmbientMode = GetAmbientMode(stream.ReadInt());
    m_fogMode = GetFogMode(stream.ReadInt());
    m_EqColor = ReadPackedColor(stream);
    m_GRoundColor = ReadPackedColor(stream);
    m_bFog = stream.ReadBool();
    m_FogColor = ReadPackedColor(stream);
    m_fFogDensity = stream.ReadFloat();
    m_fFogBegin = stream.ReadFloat();
    m_fFogEnd = stream.ReadFloat();
}

bool RenderSettingData::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_nLightingmappingIndex);
    WritePackedColor(stream, m_SkyColor);
    stream.WriteFloat(m_fAmbIntensity);
    stream.WriteInt(static_cast<int32_t>(m_AmbientMode));
    stream.WriteInt(static_cast<int32_t>(m_fogMode));
    WritePackedColor(stream, m_EqColor);
    WritePackedColor(stream, m_GRoundColor);
    stream.WriteBool(m_bFog);
    WritePackedColor(stream, m_FogColor);
    stream.WriteFloat(m_fFogDensity);
    stream.WriteFloat(m_fFogBegin);
    stream.WriteFloat(m_fFogEnd);
    return true;
}

void RenderSettingData::ApplyTo(runtime::RenderSettings& settings) const {
    settings.ambientMode = m_AmbientMode;
    settings.ambientLight = m_SkyColor;
    settings.ambientEquator = m_EqColor;
    settings.ambientGround = m_GRoundColor;
    settings.ambientIntensity = m_fAmbIntensity;
    settings.fog = m_bFog;
    settings.fogMode = m_fogMode;
    settings.fogColor = m_FogColor;
    settings.fogDensity = m_fFogDensity;
    settings.fogStart = m_fFogBegin;
    settings.fogEnd = m_fFogEnd;
}

CamBlendSkyBoxData::CamBlendSkyBoxData()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_CameraData, {.written = 2, .fallback = 2}, "摄像机配置") {}

template <class Visit>
void CamBlendSkyBoxData::ForEachField(int32_t version, Visit visit) {
    const auto each = [&](auto&... fields) { (visit(fields), ...); };
    each(m_fFov, m_fFar, m_fNear, m_nCullingMask);
    each(m_fBlurSepred, m_fUseAlphaMask, m_fBloomIntensity, m_fBloomThreshhold, m_nBlurInterations, m_bBlendMode);
    each(m_colBGColor, m_distanceFog, m_excludeFarPixels, m_height, m_heightDensity, m_heightFog);
    each(m_useRadialDistance, m_startDistance, m_bUseOrtho, m_fOrthoSize, m_angle, m_pos);
    if (version >= 2) {
        each(m_allowHDR, m_allowMSAA);
    }
}

void CamBlendSkyBoxData::Read(RuvoStream& stream, int32_t version) {
    ForEachField(version, FieldReader{stream});
}

bool CamBlendSkyBoxData::WriteBlockData(RuvoStream& stream) {
    ForEachField(m_version.WriteVersion(), FieldWriter{stream});
    return true;
}

void CamBlendSkyBoxData::ApplyTo(runtime::Camera& camera) const {
    camera.nearClip = m_fNear;
    camera.farClip = m_fFar;
    camera.orthographic = m_bUseOrtho;
    camera.orthographicSize = m_fOrthoSize;
    camera.fieldOfView = m_fFov;
    camera.background = UnpackColor(m_colBGColor);
    camera.hdr = m_allowHDR;
    camera.multisampling = m_allowMSAA;
    camera.Transform().SetEuler(m_angle);
    camera.Transform().SetPosition(m_pos);
}

void PostEffectValuePair::Read(RuvoStream& stream) {
    m_key = stream.ReadString();
    m_value = stream.ReadFloat();
}

void PostEffectValuePair::Write(RuvoStream& stream) const {
    stream.WriteString(m_key);
    stream.WriteFloat(m_value);
}

void PostEffectPackage::Read(RuvoStream& stream) {
    m_worldType = stream.ReadInt();
    m_effectType = stream.ReadInt();
    ReadRecords(stream, m_data);
}

void PostEffectPackage::Write(RuvoStream& stream) const {
    stream.WriteInt(m_worldType);
    stream.WriteInt(m_effectType);
    WriteRecords(stream, m_data);
}

void PostEffectPackage::ApplySetting() const {
    for (const PostEffectValuePair& pair : m_data) {
        PostEffectProxy::SetPostEffect(m_worldType, m_effectType, pair.m_key, pair.m_value);
    }
}

PostEffectBlock::PostEffectBlock() : VersionedSceneBlock(SceneDBType3D::Inst().s_PostEffect, {}, "后期效果数据配置") {}

void PostEffectBlock::Read(RuvoStream& stream, int32_t /*version*/) {
    ReadRecords(stream, m_list);
}

bool PostEffectBlock::WriteBlockData(RuvoStream& stream) {
    WriteRecords(stream, m_list);
    return true;
}

void PostEffectBlock::ApplyPostEffectSetting() const {
    for (const PostEffectPackage& package : m_list) {
        package.ApplySetting();
    }
}

}  // namespace LightQz
