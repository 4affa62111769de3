/*
 * Keeps a ring of light pointers and writes the values of the lights to materials. `SetData` fills
 * the ring, `RemoveData` puts the placeholder back, and `FindLightData` searches it from the
 * newest slot backwards. `SetToMaterial` reads the lights at the moment of the call and needs the
 * ids from `Init`.
 */
#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"

#include <algorithm>

#include "runtime/graphics/Material.h"

namespace LightQz {

void SCENE_LIGHT_GLOBAL_DATA::Init() {
    s_posID = runtime::Shader::Id(s_posName);
    s_colorID = runtime::Shader::Id(s_colorName);
    for (int32_t i = 0; i < s_maxIdx; ++i) {
        s_posIDs[i] = runtime::Shader::Id(s_posNames[i]);
        s_colorIDs[i] = runtime::Shader::Id(s_colorNames[i]);
    }
}

int32_t SCENE_LIGHT_GLOBAL_DATA::SetData(SCENE_LIGHT_DATA& ldata) {
    s_vLights.push_back(&ldata);
    // The slot is noted before the index moves on. After slot 3 the index wraps to 0, so a fifth
    // light takes the slot of the first.
    s_lastIdx = s_curIdx;
    s_lights[s_curIdx] = &ldata;
    s_curIdx = (s_curIdx + 1) % s_maxIdx;
    s_bUse = true;
    return s_lastIdx;
}

void SCENE_LIGHT_GLOBAL_DATA::RemoveData(SCENE_LIGHT_DATA& ldata) {
    const auto found = std::ranges::find(s_vLights, &ldata);
    if (found != s_vLights.end()) {
        s_vLights.erase(found);
    }
    if (s_vLights.empty()) {
        s_bUse = false;
    }
    // The light can sit in several slots, or in none if newer lights have replaced it, so every
    // slot is compared. A light that was pushed out earlier does not move back into the freed
    // slot.
    std::ranges::replace(s_lights, &ldata, &SCENE_LIGHT_DATA::Empty);
}

void SCENE_LIGHT_GLOBAL_DATA::SetDataByIndex(SCENE_LIGHT_DATA& ldata, int32_t idx) {
    if (idx >= 0 && idx < s_maxIdx) {
        s_lights[idx] = &ldata;
        s_bUse = true;
    }
}

void SCENE_LIGHT_GLOBAL_DATA::SetToMaterial(runtime::Material& mat, bool bUseAll, runtime::Vec3 pos, float radius) {
    runtime::PropertyBlock& values = mat.Values();
    if (bUseAll) {
        for (int32_t i = 0; i < s_maxIdx; ++i) {
            values.SetVector(s_colorIDs[i], s_lights[i]->_color);
            values.SetVector(s_posIDs[i], s_lights[i]->_pos);
        }
    } else {
        const SCENE_LIGHT_DATA& light = FindLightData(pos, radius);
        values.SetVector(s_colorID, light._color);
        values.SetVector(s_posID, light._pos);
    }
}

// Clears the colours and leaves the positions. The two modes write different properties, so
// `bUseAll` must be the same as in the call that set them.
void SCENE_LIGHT_GLOBAL_DATA::RemoveFromMaterial(runtime::Material& mat, bool bUseAll) {
    if (bUseAll) {
        for (const int32_t id : s_colorIDs) {
            mat.Values().SetVector(id, {});
        }
    } else {
        mat.Values().SetVector(s_colorID, {});
    }
}

const SCENE_LIGHT_DATA& SCENE_LIGHT_GLOBAL_DATA::FindLightData(runtime::Vec3 pos, float radius) {
    for (int32_t i = 0; i < s_maxIdx; ++i) {
        // Adding `s_maxIdx` keeps the dividend from going negative. With `s_lastIdx` 1 the slots
        // are visited in the order 1, 0, 3, 2.
        const SCENE_LIGHT_DATA& light = *s_lights[(s_lastIdx + s_maxIdx - i) % s_maxIdx];
        const float range = light._pos.w;
        if (range <= 0.001f) {
            continue;
        }
        const runtime::Vec3 offset = pos - light._worldPos;
        // Height is ignored, and touching counts as reached: a horizontal distance of 7 with
        // radius 2 and range 5 gives 0.
        if (runtime::Length(runtime::Vec3{offset.x, 0, offset.z}) - radius - range <= 0) {
            return light;
        }
    }
    return s_defaultLight;
}

}  // namespace LightQz
