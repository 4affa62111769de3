#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/stream/RecordArchive.h"
#include "runtime/graphics/Light.h"
#include "scene/core/VersionedSceneBlock.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// The block "SkyBox".
class SkyboxDataBlock final : public VersionedSceneBlock {
public:
    // These two material names mean "leave the sky as it is" and "no sky".
    static constexpr std::string_view s_DefaultSkyMat = "Default-Skybox", s_None = "none";

    SkyboxDataBlock();

    int32_t m_matID = 0;
    std::string m_mat{s_DefaultSkyMat};
    int32_t m_clearFlag = 1;  // of the main camera

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

/// The block "RenderSetting": ambient light and fog.
class RenderSettingData final : public VersionedSceneBlock {
public:
    RenderSettingData();

    static runtime::FogMode GetFogMode(int32_t value) { return static_cast<runtime::FogMode>(value); }
    static runtime::AmbientMode GetAmbientMode(int32_t value) { return static_cast<runtime::AmbientMode>(value); }
    void ApplyTo(runtime::RenderSettings& settings) const;

    int32_t m_nLightingmappingIndex = 0;  // Only stored, because the runtime has no terrain of its own.
    runtime::AmbientMode m_AmbientMode = runtime::AmbientMode::Flat;
    runtime::Color m_SkyColor, m_EqColor, m_GRoundColor;
    float m_fAmbIntensity = 0.6f;
    bool m_bFog = false;
    runtime::FogMode m_fogMode = runtime::FogMode::Linear;
    runtime::Color m_FogColor;
    float m_fFogDensity = 0.02f, m_fFogBegin = 0.1f, m_fFogEnd = 300;

private:
    void Fields(RecordArchive& field) override;
};

/// The block "CameraData": the main camera's lens and its placement relative to the point that it looks at.
class CamBlendSkyBoxData final : public VersionedSceneBlock {
public:
    CamBlendSkyBoxData();

    /// Sets the lens and the transform.
    void ApplyTo(runtime::Camera& camera) const;

    float m_fFov = 45, m_fFar = 60, m_fNear = 60;
    uint32_t m_colBGColor = 0xFF000000;  // ARGB
    bool m_bUseOrtho = false;
    float m_fOrthoSize = 6;
    runtime::Vec3 m_angle, m_pos;
    bool m_allowHDR = false, m_allowMSAA = false;

    // These are only read and written back.
    int32_t m_nCullingMask = 0;
    float m_fBlurSepred = 1.5f, m_fUseAlphaMask = 0.5f, m_fBloomIntensity = 1, m_fBloomThreshhold = 0.5f;
    int32_t m_nBlurInterations = 2;
    bool m_bBlendMode = false;
    bool m_distanceFog = true, m_excludeFarPixels = true, m_heightFog = true, m_useRadialDistance = false;
    float m_height = 1, m_heightDensity = 2, m_startDistance = 0;

private:
    void Fields(RecordArchive& field) override;
};

struct PostEffectValuePair {
    static constexpr uint32_t kMinSize = 6;
    void Fields(RecordArchive& field) { field(m_key, m_value); }

    std::string m_key;
    float m_value = 0;
};

/// The parameters of one post effect in one world.
struct PostEffectPackage {
    static constexpr uint32_t kMinSize = 12;
    void Fields(RecordArchive& field) {
        field(m_worldType, m_effectType);
        field.List(m_data, PostEffectValuePair::kMinSize);
    }
    /// A post effect that cannot be used is logged and changes nothing.
    void ApplySetting() const;

    int32_t m_worldType = 0;
    int32_t m_effectType = 1;
    std::vector<PostEffectValuePair> m_data;
};

/// The block "PostEffect".
class PostEffectBlock final : public VersionedSceneBlock {
public:
    PostEffectBlock();
    void ApplyPostEffectSetting() const;

    std::vector<PostEffectPackage> m_list;

private:
    void Fields(RecordArchive& field) override { field.List(m_list, PostEffectPackage::kMinSize); }
};

}  // namespace LightQz
