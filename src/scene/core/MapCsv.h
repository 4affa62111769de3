#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/csv/CsvTable.h"

namespace LightQz {

enum class eMapType : int32_t { eBolobo, eTalo, eDefault2D, eMap_None };

struct MapType {
    /// Every number except 0 and 2 gives `eTalo`.
    static eMapType GetMapType(int32_t value);
    static std::string_view GetMapString(eMapType type);
};

/// One row of the map table. The `Make` functions parse a stored string into its fields; the `To` functions format
/// them.
struct MAPCSV_STRUCT {
    void MakeSize();
    /// Parses the sound ids and their delays. Without `strSounds`, the delays keep their defaults too.
    void MakeSounds();
    void MakeBornPoint();
    // A string of one character gives no list.
    void MakePreLoadId();
    void MakePreLoadName();

    std::string ToSize() const;
    std::string ToSounds() const;
    std::string ToSoundDelay() const;
    /// Also stores the result in `strBornPoint`.
    std::string ToBornPoint();
    std::string ToMinDiv() const;
    std::string ToBlockSize() const;
    std::string ToVisibleR() const;
    std::string ToPreLoadId() const;
    std::string ToPreLoadName() const;

    int32_t nMapID = 0;
    std::string strName;
    eMapType uType = eMapType::eMap_None;
    int32_t uSceneCfgResID = 0, uTerrainResID = 0;

    // Sizes are in world units.
    std::string strSize = "512x512";
    int32_t iSize_W = 512, iSize_H = 512;
    float iBlockSize_X = 0.25f, iBlockSize_Y = 0.25f;  // One cell of the path grid.
    int32_t uMiniDivW = 8, uMiniDivH = 8;
    float fVisiableR_W = 16, fVisiableR_H = 16;
    std::string strBornPoint = "0_0";
    float fBornX = 0, fBornY = 0;
    float fDefaultLevelHeight = 0;

    std::optional<std::string> strSounds = "0";
    std::vector<int32_t> listSounds;
    std::string strSoundDelay = "0";
    float fSoundIntelVal = 40;   // Seconds between background sounds.
    float fSoundBeingDelay = 1;  // Seconds before the first one.

    float fAngle = 30;
    int32_t uEntityStrategy = 0, uEnvEffect = 0, uOpenBloom = 0, uOpenSSAO = 0, iMapShadowState = 0;
    int32_t uIsFarMap = 0, uFarMapResID = 0;
    float fFarMapSpeed = 0;

    std::string strPreLoadId = "0", strPreLoadName = "0";
    std::vector<int32_t> listPreLoadId;
    std::vector<std::string> listPreLoadName;
};

/// The table "map", which describes every map of the game. A map keeps its row for as long as it lives.
class MapCsv : public CsvTable<&MAPCSV_STRUCT::nMapID> {
public:
    Row GetMapCsv(int32_t mapId) const { return Find(mapId); }
    /// Gives the row this id. Logs an error if it replaces a row.
    void AddMapCsv(int32_t mapId, Row row);
    void RemoveMapCsv(int32_t mapId) { Remove(mapId); }

protected:
    void Columns(CsvCells& cell, MAPCSV_STRUCT& map) override;
};

}  // namespace LightQz
