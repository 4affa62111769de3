#pragma once

#include <cstdint>

namespace LightQz {

/// The ground material of a cell.
enum class eTerrainType : int32_t {
    eTT_None,
    eTT_Grass,
    eTT_Dirt,
    eTT_Stone,
    eTT_Metal,
    eTT_Wood,
    eTT_Snow,
    eTT_Sand,
    eTT_Carpet,
    eTT_Water,
    eTT_Leaf,
};
enum class eWeatherType : int32_t { eW_Rain, eW_Snow, eW_None };
/// The streaming state of a static scene entity.
enum class eStaticEntiyFlag : int32_t { eDSEF_NONE, eDSEF_UNLOAD, eDSEF_OUTTER, eDSEF_INNER, eDSEF_CREATE };
enum class eEntityStrategyType : int32_t { eEST_Default, eEST_Quadtree };
enum class eCostSave : int32_t { eCostStraight = 10, eCostDiagonal = 14 };
enum class eErrorCode : int32_t { eErrMaxTry, eErrCannotFind, eErrParam, eErrMax };
enum class eLightIndex : int32_t { eLI_Dight, eLI_DightB, eLI_DightScene };
enum class eObjectAnimID : int32_t {
    eOA_DWoman,
    eOA_DMan,
    eOA_MWoman,
    eOA_MMan,
    eOA_FWoman,
    eOA_FMan,
    eOA_YWoman,
    eOA_YMan
};

struct TerrainType {
    /// An unknown number gives `eTT_None`.
    static eTerrainType GetETerrainType(int32_t value);
};

struct WeatherType {
    /// Throws OutOfRanceError for an unknown number.
    static eWeatherType IntToType(int32_t value);
};

}  // namespace LightQz
