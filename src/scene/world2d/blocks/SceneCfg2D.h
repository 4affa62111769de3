#pragma once

#include "scene/core/SceneCfgBase.h"

namespace LightQz {

class BackgroundData2D;
class CameraSetting2D;
class DynamicBlock2D;
class EntityList2D;
class FarEntityList2D;
class PathPointData2D;
class PathPointMap2D;
class QuadTreeData2D;
class SceneCutData2D;
class StaticInfoList2D;
class TerrainBlock2D;
class TerrainTypeData2D;
class TransparentData2D;
struct MAPCSV_STRUCT;

/// The scene configuration of a 2D map: the file "SceneConfig2D" with everything that is placed on the map. `Map2D`
/// owns it. A tool fills the blocks and writes the file with `WriteFileForRuvoStream`.
class SceneCfg2D final : public SceneCfgBase {
public:
    static constexpr int32_t kFileType = 1001;

    explicit SceneCfg2D(const MAPCSV_STRUCT& row);

    bool CheckType(int32_t fileType) const override { return fileType == kFileType; }

    // These are views of the blocks, valid until `Destroy`. A block that the file lacks keeps its defaults.
    TerrainBlock2D* m_block;
    EntityList2D* m_entityList;
    FarEntityList2D* m_farEntity;
    StaticInfoList2D* m_staticInfo;
    TerrainTypeData2D* m_terrainType;
    QuadTreeData2D* m_quadTree;
    PathPointData2D* m_roadPoint;
    TransparentData2D* m_transparentLayer;
    SceneCutData2D* m_sceneCutData;
    CameraSetting2D* m_cameraSetting;
    PathPointMap2D* m_pathPointMap;
    DynamicBlock2D* m_dynamicBlock;
    BackgroundData2D* m_background;
};

}  // namespace LightQz
