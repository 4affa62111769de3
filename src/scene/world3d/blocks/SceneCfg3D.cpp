/*
 * Assembles the configuration of a 3D map by adding its blocks and keeping a typed pointer to
 * each. Nothing is read here, so the blocks hold their defaults until the file is loaded. The
 * map's table row supplies values that some blocks need at construction.
 */
#include "scene/world3d/blocks/SceneCfg3D.h"

#include "scene/core/MapCsv.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/RoadPointData.h"
#include "scene/path/TerrainBlockData.h"
#include "scene/world3d/blocks/EntityBlocks.h"
#include "scene/world3d/blocks/EventTrigger.h"
#include "scene/world3d/blocks/InteractiveData.h"
#include "scene/world3d/blocks/LightBlocks.h"
#include "scene/world3d/blocks/PlantBlockData.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"
#include "scene/world3d/blocks/SceneDBType3D.h"
#include "scene/world3d/blocks/TerrainBlocks.h"
#include "scene/world3d/blocks/ViewBlocks.h"

namespace LightQz {

SceneCfg3D::SceneCfg3D(const MAPCSV_STRUCT& row) : SceneCfgBase("SceneConfig", kFileType, SceneDBType3D::Inst()) {
    const SceneDBType3D& types = SceneDBType3D::Inst();
    // Both direction lights use one class, so the type passed here is what tells their blocks
    // apart.
    m_directionLight = AddBlock<DirectionLightData>(types.s_DLight);
    m_directionLightScene = AddBlock<DirectionLightData>(types.s_DLight_Scene);
    m_pointLightDataSet = AddBlock<PointLightDataSet>();
    m_lightMapData = AddBlock<LightMapDataBlock>();
    // The height must be known before reading, since it then replaces the stored w of the shadow
    // direction.
    m_sceneShadowData = AddBlock<SceneShadow>(row.fDefaultLevelHeight);
    m_sceneLightData = AddBlock<SceneLight>();
    m_skyboxData = AddBlock<SkyboxDataBlock>();
    m_renderData = AddBlock<RenderSettingData>();
    m_cameraBlendSkyboxData = AddBlock<CamBlendSkyBoxData>();
    m_postEffectData = AddBlock<PostEffectBlock>();
    m_entityList = AddBlock<EntityInfoList>(types.s_EntityList);
    m_farEntityList = AddBlock<FarSceneEntityList>();
    m_staticInfoData = AddBlock<StaticInfoList>();
    // The tree names entities by 16-bit indices, so it can refer to entities 0 to 65535.
    m_quadTreeData = AddBlock<QuadTreeDataBlock>();
    m_sceneMergeData = AddBlock<SceneMergeBlock>();
    m_plantData = AddBlock<PlantBlockData>();
    // The trigger objects hold list indices and stay unbound until `LoadUpReferencePointer` has
    // been given the entities.
    m_eventTriggerData = AddBlock<EventTrigger>();
    m_interactiveData = AddBlock<InteractiveData>();
    m_terrainBlockData = AddBlock<TerrainBlockData>(row);
    m_dynamicBlockData = AddBlock<DynamicBlock>();
    m_roadPointData = AddBlock<RoadPointData>();
    m_terrainTypeData = AddBlock<TerrainTypeData>(row.iSize_W, row.iSize_H);
}

}  // namespace LightQz
