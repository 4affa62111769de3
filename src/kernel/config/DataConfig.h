#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "runtime/math/Shapes.h"

namespace LightQz {

/// Ids of the engine's built-in resources, preload switches, and the state of the current dynamic download. The `TEMP_`
/// values are scratch space for the main thread.
class DataConfig {
public:
    /// Switches to the next resource server after a download from the current one has failed.
    static void SwitchDynamicResDownLoadUrl(std::size_t servers);

    // Resources with fixed ids.
    static constexpr int32_t s_Resinfo = 1, s_CsvDataID = 2, s_AnimEventID = 3, s_FootShadowID = 4, s_ErrorResID = 5;
    static constexpr int32_t s_ElementCombineResID = 6, s_SceneBlackID = 7, s_LoadShaderID = 8, s_ErrorTexID = 9;
    static constexpr int32_t s_ErrorModel = 10, s_DistortionID = 11, s_DistortionAID = 12, s_ConcomiID = 13;
    static constexpr int32_t s_TransparentTexID = 14, s_DefaultTexID = 15, s_SoundConfigID = 16;
    static constexpr int32_t s_TerrainElementID = 17, s_UIDataID = 18, s_DropItemID = 19, s_FloatString = 34;
    static constexpr int32_t s_DynamicRes = 50, s_DynamicResEnd = 60, s_EnvID = 70;
    static constexpr int32_t s_FontStart = 61, s_FontEnd = 160, s_FontTexStart = 161, s_FontTexEnd = 260;
    static constexpr int32_t s_Font0 = 61, s_Font1 = 62, s_Font2 = 63, s_Font3 = 64;
    static constexpr int32_t s_FontTex0 = 161, s_FontTex1 = 162, s_FontTex2 = 163, s_FontTex3 = 164;
    static constexpr int32_t s_CustomDataStart = 261, s_CustomDataEnd = 360;

    static constexpr runtime::Vec3 ONE_VECTOR3D{1, 1, 1}, ZERO_VECTOR3D{};
    static constexpr runtime::Vec3 X_VECTOR3D{1, 0, 0}, Y_VECTOR3D{0, 1, 0}, Z_VECTOR3D{0, 0, 1};
    static constexpr runtime::Vec3 NX_VECTOR3D{-1, 0, 0}, NY_VECTOR3D{0, -1, 0}, NZ_VECTOR3D{0, 0, -1};
    static constexpr runtime::Vec4 ZERO_VECTOR4D{};
    static constexpr runtime::Rect NormalRect{0, 0, 1, 1};
    static constexpr runtime::Bounds EMPTYBOUND{};
    static constexpr runtime::Plane XZPlane = [] {  // the ground
        runtime::Plane ground;
        ground.normal = {0, 1, 0};
        return ground;
    }();
    static inline runtime::Mat4 IDENTITY_MATRIX3D, TEMP_MATRIX3D;  // both all zeros, despite the name
    static inline runtime::Vec2 TEMP_VECTOR2D;
    static inline runtime::Vec3 TEMP_VECTOR3D;
    static inline runtime::Vec4 TEMP_VECTOR4D;
    static inline runtime::Quat TEMP_QUATERNION;
    static inline runtime::Color TEMP_COLOR;
    static inline std::array<float, 3> TEMP_VECTORARR3{};
    static inline std::array<float, 4> TEMP_VECTORARR4{};

    // Resources that the start-up preload skips.
    static inline bool s_bStopPreLoadAnimEvent = false, s_bStopPreLoadElementCombineRes = false;
    static inline bool s_bStopPreLoadCCEventRes = true, s_bStopPreLoadFontConfig = false;
    static inline bool s_bStopPreLoadEnv = true, s_bStopPreLoadSoundConfigRes = false;
    static inline bool s_bStopPreLoadTerrainElementRes = true;
    static inline int32_t s_DefaultModelID = 0;
    static inline float s_ModelDelayTime = 0.5f;

    // The HTTP download of dynamic resources.
    static inline std::atomic<int32_t> s_nCurUseHttpUrl = 0;  // index of the server in use
    static inline std::atomic<bool> s_vDynamicResCanStopDownLoad = false;

    static constexpr std::string_view s_magicHeader = "lqz";  // magic of the Lua script pack
};

}  // namespace LightQz
