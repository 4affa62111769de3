/*
 * Holds the stored blocks that decide how a 3D map is seen: sky, ambient light and fog, main
 * camera, and post effects. Except for the sky, a single Fields method lists a block's members in
 * stored order, and the archive uses it for both reading and writing. The ApplyTo and Apply
 * methods then copy the values to the runtime. They have to run after reading, or they pass on the
 * defaults.
 */
#include "scene/world3d/blocks/ViewBlocks.h"

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/core/LDebug.h"
#include "render/post/PostEffectType.h"
#include "runtime/graphics/Camera.h"
#include "scene/world3d/blocks/PackedColor.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

SkyboxDataBlock::SkyboxDataBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_Skybox, {.written = 2, .fallback = 1}, "天空盒配置") {}

void SkyboxDataBlock::Read(RuvoStream& stream, int32_t version) {
    // Version 1 has no material id, so m_matID keeps its value. The error does not end the read,
    // because the name and the clear flag follow in both layouts.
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

void RenderSettingData::Fields(RecordArchive& field) {
    // The order of these calls is the stored layout, which is why the sky colour is apart from the
    // other two ambient colours. Moving a line would make existing data load into the wrong
    // members.
    field(m_nLightingmappingIndex);
    PackedColors(field, {&m_SkyColor});
    field(m_fAmbIntensity);
    field.Enum(m_AmbientMode, &GetAmbientMode);
    field.Enum(m_fogMode, &GetFogMode);
    PackedColors(field, {&m_EqColor, &m_GRoundColor});
    field(m_bFog);
    PackedColors(field, {&m_FogColor});
    field(m_fFogDensity, m_fFogBegin, m_fFogEnd);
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

void CamBlendSkyBoxData::Fields(RecordArchive& field) {
    // The far plane is stored before the near one. As both are floats, swapping them here would go
    // unnoticed until a map is loaded.
    field(m_fFov, m_fFar, m_fNear, m_nCullingMask);
    field(m_fBlurSepred, m_fUseAlphaMask, m_fBloomIntensity, m_fBloomThreshhold, m_nBlurInterations, m_bBlendMode);
    field(m_colBGColor, m_distanceFog, m_excludeFarPixels, m_height, m_heightDensity, m_heightFog);
    field(m_useRadialDistance, m_startDistance, m_bUseOrtho, m_fOrthoSize, m_angle, m_pos);
    // Version 1 ends before these two flags, so they keep their default of false.
    if (field.Since(2)) {
        field(m_allowHDR, m_allowMSAA);
    }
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

void PostEffectPackage::ApplySetting() const {
    // The type is checked once for the whole package, so a rejected effect sets none of its
    // values.
    if (!PostEffectType::IsAccepted(m_effectType)) {
        LDebug::Error("The map sets a post effect that cannot be used: " + std::to_string(m_effectType));
        return;
    }
    for (const PostEffectValuePair& pair : m_data) {
        PostEffectProxy::SetPostEffect(m_worldType, m_effectType, pair.m_key, pair.m_value);
    }
}

PostEffectBlock::PostEffectBlock() : VersionedSceneBlock(SceneDBType3D::Inst().s_PostEffect, {}, "后期效果数据配置") {}

void PostEffectBlock::ApplyPostEffectSetting() const {
    // A rejected package ends only its own call, and the ones after it are still applied. If two
    // packages set the same key of the same effect and world, the later one is passed on last.
    for (const PostEffectPackage& package : m_list) {
        package.ApplySetting();
    }
}

}  // namespace LightQz
