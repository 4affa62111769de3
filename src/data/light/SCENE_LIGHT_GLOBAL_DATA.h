#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// A point light of a scene, as shaders take it. A component on the light's node owns it and keeps it up to date.
struct SCENE_LIGHT_DATA {
    float _weight = 0;
    runtime::Vec3 _worldPos;
    runtime::Vec4 _color;  // times the intensity
    runtime::Vec4 _pos;    // w is how far it reaches

    /// Stands in free slots.
    static SCENE_LIGHT_DATA Empty;
};
inline SCENE_LIGHT_DATA SCENE_LIGHT_DATA::Empty;

/// The point lights of the scene. The newest four light the scene's materials: they stand in a ring of slots, where
/// each new light takes the place of the one four before it. Lights are told apart by where they are in memory, and
/// must be removed before they go.
class SCENE_LIGHT_GLOBAL_DATA {
public:
    static constexpr int32_t s_maxIdx = 4;

    /// Looks up the shader properties; comes before the first `SetToMaterial`.
    static void Init();

    /// Adds a light and gives the slot that it takes.
    static int32_t SetData(SCENE_LIGHT_DATA& ldata);
    static void RemoveData(SCENE_LIGHT_DATA& ldata);
    /// Fills a slot without registering the light. Other indexes than 0 to 3 are ignored.
    static void SetDataByIndex(SCENE_LIGHT_DATA& ldata, int32_t idx);

    /// Lights a material by all slots, or by the newest light that reaches a place of this radius.
    static void SetToMaterial(runtime::Material& mat, bool bUseAll, runtime::Vec3 pos, float radius);

    static inline int32_t s_curIdx = 0;   // the next slot
    static inline int32_t s_lastIdx = 0;  // the newest light's
    static inline bool s_bUse = false;    // there are lights
    static inline std::array<SCENE_LIGHT_DATA*, s_maxIdx> s_lights{&SCENE_LIGHT_DATA::Empty, &SCENE_LIGHT_DATA::Empty,
                                                                   &SCENE_LIGHT_DATA::Empty, &SCENE_LIGHT_DATA::Empty};
    static inline std::vector<SCENE_LIGHT_DATA*> s_vLights;  // all, the oldest first
    static inline SCENE_LIGHT_DATA s_defaultLight;           // where none reaches

    static constexpr std::string_view s_posName = "_centerPos", s_colorName = "_maskColor";
    static constexpr std::array<std::string_view, s_maxIdx> s_posNames{"_centerPos0", "_centerPos1", "_centerPos2",
                                                                       "_centerPos3"};
    static constexpr std::array<std::string_view, s_maxIdx> s_colorNames{"_maskColor0", "_maskColor1", "_maskColor2",
                                                                         "_maskColor3"};
    static inline int32_t s_posID = 0, s_colorID = 0;
    static inline std::array<int32_t, s_maxIdx> s_posIDs{}, s_colorIDs{};

private:
    static const SCENE_LIGHT_DATA& FindLightData(runtime::Vec3 pos, float radius);
};

}  // namespace LightQz
