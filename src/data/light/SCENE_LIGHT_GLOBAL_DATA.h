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

/// The shader parameters of one scene point light. A component on the light's node owns and updates them.
struct SCENE_LIGHT_DATA {
    float _weight = 0;
    runtime::Vec3 _worldPos;
    runtime::Vec4 _color;  // multiplied by the intensity
    runtime::Vec4 _pos;    // w is the range

    /// The placeholder in unused slots.
    static SCENE_LIGHT_DATA Empty;
};
inline SCENE_LIGHT_DATA SCENE_LIGHT_DATA::Empty;

/// The scene's point lights. The newest four occupy a ring of slots and light the scene's materials; each new light
/// replaces the oldest of the four. Lights are identified by address and must be removed before they are destroyed.
class SCENE_LIGHT_GLOBAL_DATA {
public:
    static constexpr int32_t s_maxIdx = 4;

    /// Looks up the shader property ids. Call it before the first `SetToMaterial`.
    static void Init();

    /// Adds a light and returns its slot.
    static int32_t SetData(SCENE_LIGHT_DATA& ldata);
    static void RemoveData(SCENE_LIGHT_DATA& ldata);
    /// Fills a slot without registering the light. Other indexes than 0 to 3 are ignored.
    static void SetDataByIndex(SCENE_LIGHT_DATA& ldata, int32_t idx);

    /// Sets on the material either all slots, or the newest light that reaches the area with this position and radius.
    static void SetToMaterial(runtime::Material& mat, bool bUseAll, runtime::Vec3 pos, float radius);
    /// Switches off the lights that `SetToMaterial` has set.
    static void RemoveFromMaterial(runtime::Material& mat, bool bUseAll);

    static inline int32_t s_curIdx = 0;   // the next slot
    static inline int32_t s_lastIdx = 0;  // the slot of the newest light
    static inline bool s_bUse = false;    // whether any light exists
    static inline std::array<SCENE_LIGHT_DATA*, s_maxIdx> s_lights{&SCENE_LIGHT_DATA::Empty, &SCENE_LIGHT_DATA::Empty,
                                                                   &SCENE_LIGHT_DATA::Empty, &SCENE_LIGHT_DATA::Empty};
    static inline std::vector<SCENE_LIGHT_DATA*> s_vLights;  // all, the oldest first
    static inline SCENE_LIGHT_DATA s_defaultLight;           // used where no light reaches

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
