/*
 * Assembles the parts of a 2D scene configuration: the constructor gives the base class its name,
 * file type and block types, then adds one block after another and keeps a typed pointer to each
 * for direct access.
 */
#include "scene/world2d/blocks/SceneCfg2D.h"

#include "scene/core/MapCsv.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "scene/path/TerrainBlockData.h"
#include "scene/world2d/blocks/EntityBlocks2D.h"
#include "scene/world2d/blocks/MapBlocks2D.h"
#include "scene/world2d/blocks/QuadTree2D.h"
#include "scene/world2d/blocks/SceneDBType2D.h"

namespace LightQz {

SceneCfg2D::SceneCfg2D(const MAPCSV_STRUCT& row) : SceneCfgBase("SceneConfig2D", kFileType, SceneDBType2D::Inst()) {
    m_block = AddBlock<TerrainBlock2D>(row);
    m_entityList = AddBlock<EntityList2D>();
    m_farEntity = AddBlock<FarEntityList2D>();
    m_staticInfo = AddBlock<StaticInfoList2D>();
    // Two blocks need the map's size when they are built; this one takes it straight from the row.
    m_terrainType = AddBlock<TerrainTypeData2D>(row.iSize_W, row.iSize_H);
    m_quadTree = AddBlock<QuadTreeData2D>();
    m_roadPoint = AddBlock<PathPointData2D>();
    // `m_block` is read here, so the terrain block has to be added before this one.
    m_transparentLayer = AddBlock<TransparentData2D>(m_block->m_nW, m_block->m_nH);  // The row gave that size.
    m_sceneCutData = AddBlock<SceneCutData2D>();
    m_cameraSetting = AddBlock<CameraSetting2D>();
    m_pathPointMap = AddBlock<PathPointMap2D>();
    m_dynamicBlock = AddBlock<DynamicBlock2D>();
    m_background = AddBlock<BackgroundData2D>();
}

}  // namespace LightQz
