#include "scene/world3d/blocks/SceneCfg3D.h"

#include <gmock/gmock.h>

#include "scene/core/MapCsv.h"
#include "scene/path/PathBlockTypes.h"
#include "scene/world3d/blocks/EntityBlocks.h"
#include "scene/world3d/blocks/LightBlocks.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"
#include "scene/world3d/blocks/SceneDBType3D.h"
#include "scene/world3d/blocks/TerrainBlocks.h"
#include "scene/world3d/blocks/ViewBlocks.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/SceneWriter.h"

namespace {

using namespace LightQz;
using runtime::Vec3;
using runtime::Vec4;

class SceneCfg3DTest : public SceneFixture {
protected:
    SceneCfg3D& Read(const SceneFile& file) {
        MAPCSV_STRUCT row = MapRowOfCells(file.size, file.size);
        row.fDefaultLevelHeight = 2;
        RuvoStream stream = file.Write().Stream();
        config_.emplace(row).Initialize(stream);
        return *config_;
    }

    static Bytes Light(int cullingMask) { return Bytes().Int(0xFF102030).Float(1.5).Int(cullingMask, 1, 1, 1); }

private:
    std::optional<SceneCfg3D> config_;
};

TEST_F(SceneCfg3DTest, TheTypeTableAgreesWithThePathBlocks) {
    const SceneDBType3D& types = SceneDBType3D::Inst();
    const PathBlockTypes path = PathBlockTypes::For3D();
    EXPECT_EQ(types.s_Block.Identity(), path.grid.Identity());
    EXPECT_EQ(types.s_RoadPoint.Identity(), path.roadPoint.Identity());
    EXPECT_EQ(types.s_PathPointMap.Identity(), path.pathPointMap.Identity());
    EXPECT_EQ(types.s_DynamicBlock.Identity(), path.dynamicBlock.Identity());
    EXPECT_EQ(types.Size(), 35);
}

TEST_F(SceneCfg3DTest, BlocksWriteWhatTheyHaveRead) {
    SceneFile file{.entities = {{}, {.quality = 2, .mergeKind = 2, .mergeIndex = 9}}};
    file.SetCamera();
    file.SetLinearFog(0xFF00FF00, 3, 4);
    file.blocks[1] = {"DLight", 1, Light(0).Float(10, 20, 30)};
    file.blocks[11] = {"TerrainType", 1, Bytes().Int(2, 1, 0x25, 0xFFFFFFFC)};
    file.blocks[21] = {"PointLightSet", 1, Bytes().Int(1).Add(Light(6)).Float(4, 1, 2, 3)};
    file.blocks[23] = {"EventTrigger", 1,
                       Bytes()
                           .Int(1)
                           .Float(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12)
                           .Int(2, 0, -1)
                           .Byte(1)
                           .Int(1, 2, 3, 4, 5, 6, 2, -1, 3)
                           .Byte(0)
                           .Int(0)};
    file.blocks[25] = {"InteractiveData", 1,
                       Bytes().Int(1, 7).Float(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17).Int(30)};
    file.blocks[26] = {"EntityStaticInfo", 5, Bytes().Int(1).Add(file.entities[1].StaticInfo()).Int(0)};
    file.blocks[29] = {"ShadowSetting", 1, Bytes().Float(1, -1, 0, 2)};
    file.blocks[30] = {"PostEffect", 1, Bytes().Int(1, 0, 4, 2).Text("a").Float(1).Text("b").Float(2)};
    file.blocks[31] = {"SceneLight", 2, Bytes().Byte(1).Int(0xFF00FF00).Float(5, 2, 0, 1, 0).Byte(1)};
    SceneCfg3D& config = Read(file);
    ASSERT_FALSE(config.m_loadError);
    for (const auto& [id, block] : file.blocks) {
        EXPECT_EQ(WrittenBlockBody(*config.GetDataBlock(DBType(id, ""))), block.body.all) << block.name;
    }
    EXPECT_EQ(config.m_terrainTypeData->GetTerrainType(1, 0), eTerrainType::eTT_None);
    EXPECT_EQ(config.m_quadTreeData->m_root.m_extends, (Vec3{32, 3, 32}));
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(SceneCfg3DTest, OldAndUnknownVersionsReadAsFarAsTheyCan) {
    SceneFile file{.entities = {{}}};
    file.SetCamera();
    file.blocks[5].version = 1;
    file.blocks[1] = {"DLight", 1, Light(5).Float(10, 20, 30)};
    file.blocks[3] = {"DLight_Scene", 7, Light(5).Float(10, 20, 30, 1, 2, 3)};
    file.blocks[13] = {"FarEntityList", 4, Counted({PlacedEntity().Record()}).Int(0)};
    file.blocks[14] = {"Quaddtree", 1,
                       Bytes().Int(1, 1).Float(9).Int(1).Text("root").Text("none").Int(0, 0, 0, 0, 0, 1, 0)};
    file.blocks[22] = {"LightMap", 1, Bytes().Int(1).Text("old").Int(1)};
    file.blocks[26] = {"EntityStaticInfo", 4, Bytes().Int(1).Byte(1).Byte(0).Int(2, 0)};
    file.blocks[29] = {"ShadowSetting", 1, Bytes().Float(1, -1, 0, 7)};
    const SceneCfg3D& config = Read(file);
    EXPECT_FALSE(config.m_loadError);
    EXPECT_FALSE(config.m_cameraBlendSkyboxData->m_allowMSAA);
    EXPECT_FALSE(config.m_renderData->WasRead());
    EXPECT_EQ(config.m_directionLight->m_uCullMask, 0);
    EXPECT_EQ(config.m_directionLightScene->m_vRot, (Vec3{1, 2, 3}));
    EXPECT_TRUE(config.m_farEntityList->GetListEntity().empty());
    EXPECT_TRUE(config.m_quadTreeData->m_root.m_childs.empty());
    EXPECT_TRUE(config.m_lightMapData->m_vTexIndecies.empty());
    EXPECT_EQ(config.m_staticInfoData->m_entityInfo.at(0).m_qualityLevel, 2);
    EXPECT_EQ(config.m_sceneShadowData->m_shadowDirection, (Vec4{1, -1, 0, 2}));
    EXPECT_TRUE(log.Contains("场景数据包太旧 请重新导出场景"));
    EXPECT_TRUE(log.Contains("读取了过旧版本的场景数据, 请重新导出当前地图"));
}

TEST_F(SceneCfg3DTest, RefusesRejectedVersionsImpossibleCountsAndEndlessTrees) {
    Bytes chain;
    for (int level = 0; level < 1000; ++level) {
        chain.Int(level).Byte(0).Int(0).Float(0, 0, 0, 1, 1, 1).Int(level < 999);
    }
    const std::pair<int, SceneFile::Block> cases[] = {
        {6, {"EntityList", 2, Bytes().Int(0, 0)}},
        {34, {"SceneMergeData", 2, Bytes().Byte(0)}},
        {6, {"EntityList", 3, Bytes().Int(0, 1, 0, INT32_MAX).Float(0, 0, 0, 0, 0)}},
        {11, {"TerrainType", 1, Bytes().Int(INT32_MAX, INT32_MAX)}},
        {14, {"Quaddtree", 2, chain}},
        {34, {"SceneMergeData", 3, Bytes().Byte(1).Short(0).Short(0).Short(65535)}}};
    for (const auto& block : cases) {
        EXPECT_TRUE(Read({.blocks = {block}}).m_loadError) << block.second.name;
    }
}

TEST_F(SceneCfg3DTest, HeightsKeepTheirSign) {
    TerrainHeightData heights(1, 1);
    ASSERT_TRUE(ReadBlockBody(heights, 1, Bytes().Int(2, 1).Short(-150).Short(0)));
    EXPECT_FLOAT_EQ(heights.GetTerrainHeight(0, 0), -1.5f);
    heights.SetTerrainHeight(1, 0, 1000);
    EXPECT_EQ(WrittenBlockBody(heights), Bytes().Int(2, 1).Short(-150).Short(32767).all);
}

}  // namespace
