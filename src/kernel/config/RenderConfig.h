#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Screen and view sizes, camera and shadow-map defaults, and scratch values of the render services. The frame driver
/// calls `OnSize` when the screen size changes.
class RenderConfig {
public:
    /// Stores the new screen size in pixels and recomputes the derived values.
    static void OnSize(float w, float h);
    /// Whether the screen size differs from the size last passed to `OnSize`.
    static bool IsSizeChanged();

    // Convert between map positions and world positions; 2.5D maps are viewed at an angle.
    static void Pos2TrueWorld(runtime::Vec3& v);
    static void Pos2MapWorld(runtime::Vec3& v);
    /// Positions the camera at this distance from the point, looking at it. Angles are in degrees.
    static void SetCameraLookAt(runtime::Camera& camera, runtime::Vec3 vLookAt, float fDistance, float fPitchAngle,
                                float fYawAngle);
    /// Returns the screen size in the form "1280_640".
    static std::string StatgeSizeString();
    /// Returns the shader property id of texture slot 0 to 3, or -1 for any other slot.
    static int32_t TextureID2ID(int32_t nId);

    // Screen and view.
    static inline int32_t Width = 1280, Height = 640;
    static constexpr int32_t HalfWidth = 640, HalfHeigth = 320;  // of the default size
    static inline int32_t WidthMorePow2 = 2048, HeightMorePow2 = 1024;
    static inline float Near = 0.1f, Far = 250, FOV = 10;
    static inline bool UseOrtho = false;
    static inline float AspectRatio = 2;
    static inline bool OuputSmooth = false, UseRadarCull = false;
    static inline float VPScale = 1, VPMapScale = 1;
    // Pixels per world unit: the current values and the original (`Org`) ones.
    static inline float WidthPixel = 64, HeightPixel = 64, OrgWidthPixel = 64, OrgHeightPixel = 64;
    static inline float MapWidthPixel = 64, MapHeightPixel = 64, OrgMapWidthPixel = 64, OrgMapHeightPixel = 64;
    static inline float ValildVisibleHeight = 10, ValildVisibleWidth = 20;  // world units
    static inline float ValildVisibleHeightScale = 1.1752218f, ValildVisibleWidthtScale = 1;
    static inline float DefaultCameraOrthoSize = 5;
    static constexpr std::string_view CurScaleMode = "noScale", Align = "TOP_LEFT";

    // Camera.
    static inline float LookPosHeightOffset = 0;
    static inline float CameraHeight = 150;  // the camera's distance
    static inline float CameraLookAngle = 45, CameraRotateAngle = 0;
    static inline float s_fDefaultCameraDis = -1, s_fDefaultCameraLookAngle = 0, s_fDefaultCameraRotate = 0;
    static inline bool s_bUseMainCameraTarget = false;
    static inline int32_t RenderFrame = 0;
    static inline uint32_t BackGroundColor = 0xFF808080;  // ARGB

    // Shadow map.
    static inline bool s_bUseShadowMap = false, s_bShadowMap = false, s_bUsePSSM = false;
    static inline int32_t s_nShadowType = 0, s_PSSMNum = 3;
    static inline std::array<float, 4> s_vLightDir{};
    static inline runtime::Vec3 s_lightDir;
    static inline float s_shadowCamHeight = 32, s_shadowFar = 200, s_centerLength = 100;
    static inline int32_t s_shadowTexWidth = 32, s_shadowTexHeight = 32;
    static inline float s_shadowAspect = 1, s_shadowHeight = 32, s_shadowWidth = 32;
    static inline float s_shadowMapLength = 109.763382f;  // the diagonal of width, height and centre length
    static inline float s_shadowTextureWidthPixel = 4096, s_shadowTextureHeightPixel = 4096;

    // Shader constants and their slots.
    static constexpr std::string_view MVP = "MVP", TIME = "_TIME";
    static constexpr std::string_view UVTRANSFORM = "TRANSFORM_TEX", UVTRANSFORM1 = UVTRANSFORM;
    static constexpr std::string_view UVTRANSFORM2 = UVTRANSFORM;
    static constexpr int32_t MVP_Index = 0, UVTRANSFORM_Index = 4, UVTRANSFORM1_Index = 5, UVTRANSFORM2_Index = 6;
    static constexpr int32_t TIME_Index = 9, EXRCONSTVARY_MAXNUM = 15;

    // Scratch values of the render services. The shader service fills in the property ids.
    static inline std::array<float, 4> s_vTimes{}, s_vConstVary{}, s_vAlphaAndTex1SizeVary{}, s_vCameraPos{};
    static inline std::array<float, 4> s_vAmbientcolor{}, s_vSpecularcolor{}, s_vLightDirectioncolor{}, s_vFogColor{};
    static inline std::array<int32_t, 4> s_nArrTexId{};
    static inline int32_t s_nColorId = -1, s_nEffectSymbol = -1;
    static inline int32_t s_nStart = 0, s_nEnd = 300;
    static inline bool s_OldZWriteLock = true, s_ZWriteLock = false, s_ColorWriteLock = false;
    static inline bool s_RenderStateLock = false;

    // Limits; the memory limits in bytes.
    static constexpr float s_dd22 = 225;
    static constexpr int32_t s_MaxPreVertexJoint = 2, s_MaxShaderOpcode = 200, s_MaxOnePassDrawTriNums = 32768;
    static constexpr int32_t s_TextureMemeroyLimit = 346030080, s_VertexMemeroyLimit = 268435456;
    static constexpr int32_t s_IndexMemeroyLimit = 134217728, s_ShaderMemeroyLimit = 16777216;
    static constexpr int32_t s_EffectFaceNumsLimit = 4000, s_EffectParticleEmitterLimit = 8;
    static constexpr int32_t s_EffectParticleSingleNumsLimit = 64, s_EffectParticleModelNumsLimit = 2;
    static constexpr int32_t s_EffectParticleModelFaceNumsLimit = 500, s_EffectMeshEmitterLimit = 32;
    static constexpr int32_t s_EffectMeshFaceNumsLimit = 1000, s_EffectMeshMatNumsLimit = 4;
    static constexpr int32_t s_MaterialType = 33;
};

}  // namespace LightQz
