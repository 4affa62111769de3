/*
 * Converts plain numbers to scene enums, checking the range after the cast.
 */
#include "scene/core/SceneEnums.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

eTerrainType TerrainType::GetETerrainType(int32_t value) {
    const auto type = static_cast<eTerrainType>(value);
    // 1 to 10 are kept, while 0, 11 or -1 give `eTT_None`.
    return type >= eTerrainType::eTT_Grass && type <= eTerrainType::eTT_Leaf ? type : eTerrainType::eTT_None;
}

eWeatherType WeatherType::IntToType(int32_t value) {
    const auto type = static_cast<eWeatherType>(value);
    // `eW_None` is the valid number 2, so only values such as -1 or 3 throw.
    if (type < eWeatherType::eW_Rain || type > eWeatherType::eW_None) {
        throw OutOfRanceError();
    }
    return type;
}

}  // namespace LightQz
