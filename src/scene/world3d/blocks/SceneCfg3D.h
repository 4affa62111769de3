#pragma once

#include "scene/core/SceneCfgBase.h"

namespace LightQz {

class CamBlendSkyBoxData;
class DirectionLightData;
class DynamicBlock;
class EntityInfoList;
class EventTrigger;
class FarSceneEntityList;
class InteractiveData;
class LightMapDataBlock;
class PathPointMap;
class PlantBlockData;
class PointLightDataSet;
class PostEffectBlock;
class QuadTreeDataBlock;
class RenderSettingData;
class RoadPointData;
class SceneGroupCollection;
class SceneLight;
class SceneMergeBlock;
class SceneShadow;
class SkyboxDataBlock;
class StaticInfoList;
class TerrainBlockData;
class TerrainHeightData;
class TerrainHeightMap;
class TerrainTypeData;
struct MAPCSV_STRUCT;

/// The scene configuration of a 3D map: the file "SceneConfig" with everything that is placed on the map. `Map3D` owns
/// it. The pointers are views of its blocks, valid until `Destroy`. A block that the file lacks keeps its defaults.
class SceneCfg3D final : public SceneCfgBase {
public:
    static constexpr int32_t kFileType = 1001;

    explicit SceneCfg3D(const MAPCSV_STRUCT& row);

    bool CheckType(int32_t fileType) const override { return fileType == kFileType; }

    // These are never null.
    DirectionLightData* m_directionLight;
    DirectionLightData* m_directionLightScene;
    PointLightDataSet* m_pointLightDataSet;
    LightMapDataBlock* m_lightMapData;
    SceneShadow* m_sceneShadowData;
    SceneLight* m_sceneLightData;
    SkyboxDataBlock* m_skyboxData;
    RenderSettingData* m_renderData;
    CamBlendSkyBoxData* m_cameraBlendSkyboxData;
    PostEffectBlock* m_postEffectData;
    EntityInfoList* m_entityList;
    FarSceneEntityList* m_farEntityList;
    StaticInfoList* m_staticInfoData;
    QuadTreeDataBlock* m_quadTreeData;
    SceneMergeBlock* m_sceneMergeData;
    PlantBlockData* m_plantData;
    EventTrigger* m_eventTriggerData;
    InteractiveData* m_interactiveData;
    TerrainBlockData* m_terrainBlockData;
    DynamicBlock* m_dynamicBlockData;
    RoadPointData* m_roadPointData;
    TerrainTypeData* m_terrainTypeData;

    // The game's files do not have these blocks. A tool that needs one adds it with `AddBlock` before reading.
    TerrainHeightData* m_terrainHeightData = nullptr;
    TerrainHeightMap* m_terrainHeightMap = nullptr;
    PathPointMap* m_pathPointMapData = nullptr;
    SceneGroupCollection* m_sceneGroupData = nullptr;
};

}  // namespace LightQz
