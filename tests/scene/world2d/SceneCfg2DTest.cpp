// The scene configuration of 2D maps and the culler that walks its tree.

#include <gmock/gmock.h>

#include "kernel/config/RenderConfig.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "runtime/graphics/Camera.h"
#include "scene/world2d/SceneCuller2D.h"
#include "scene/world2d/blocks/EntityBlocks2D.h"
#include "scene/world2d/blocks/MapBlocks2D.h"
#include "scene/world2d/blocks/QuadTree2D.h"
#include "scene/world2d/blocks/SceneCfg2D.h"
#include "tests/support/Allocations.h"
#include "tests/support/ObjectFixture.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/SceneWriter2D.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class SceneCfg2DTest : public ObjectFixture {
protected:
    static std::unique_ptr<SceneCfg2D> Read(const Bytes& file, int width = 64, int height = 64) {
        auto config = std::make_unique<SceneCfg2D>(MapRowOfCells(width, height));
        RuvoStream stream = file.Stream();
        config->Initialize(stream);
        return config;
    }
    static std::vector<int> Listed(std::span<const uint16_t> indexes) { return {indexes.begin(), indexes.end()}; }
};

TEST_F(SceneCfg2DTest, EachBlockReadsItsLayoutAndWritesItBack) {
    SceneFile2D file{.size = 8, .entities = {{.name = "a", .resID = 5, .position = {1, 2}, .isStatic = false}}};
    file.SetGrid([](int x, int y) { return x == 3 && y == 1; });
    file.SetCut(128, 32);
    file.SetBackground({.name = "sky", .resID = 6, .layer = 0});
    file.blocks[3] = {"FarEntityList", 1, Bytes().Int(1).Add(PlacedEntity2D{.name = "far"}.Record())};
    file.blocks[6] = {"TerrainType", 1, Bytes().Int(2, 1, 11, 0x25)};
    file.blocks[11] = {"TransparentLayerData", 1, Bytes().Int(2, 0x2, 0x81)};
    file.blocks[13] = {"CameraSetting", 1, Bytes().Byte(0).Float(30, 1, 2, 3, 0, 1, 0, 0).Int(3)};
    const auto config = Read(file.Write(), 8, 5);

    ASSERT_FALSE(config->m_loadError);
    EXPECT_TRUE(config->m_block->GetTerrainBlock(3, 1));
    EXPECT_EQ(config->m_entityList->m_list.at(0)->m_vPos, (runtime::Vec3{1, 2, 0}));
    EXPECT_EQ(config->m_farEntity->m_list.at(0)->m_strName, "far");
    EXPECT_FALSE(config->m_staticInfo->m_entityInfo.at(0).m_static);
    EXPECT_EQ(config->m_terrainType->GetTerrainType(0, 0), eTerrainType::eTT_None);
    EXPECT_EQ(config->m_terrainType->GetTerrainType(1, 0), eTerrainType::eTT_Wood);
    EXPECT_EQ(config->m_terrainType->GetTerrainExtendInfo(1, 0, 1), 1);
    for (int cell = -8; cell < 48; ++cell) {
        EXPECT_EQ(config->m_transparentLayer->GetTransparency(cell % 8, cell / 8),
                  cell == 1 || cell == 32 || cell == 39);
    }
    EXPECT_EQ(config->m_sceneCutData->m_imageSize, 128);
    EXPECT_EQ(config->m_cameraSetting->m_position, (runtime::Vec3{1, 2, 3}));
    EXPECT_EQ(config->m_background->CreateEntity()->m_staticInfo.m_layer, eSortingLayer::eFarEntity);

    const std::map<int, DataBlock*> written{{3, config->m_farEntity},         {6, config->m_terrainType},
                                            {11, config->m_transparentLayer}, {12, config->m_sceneCutData},
                                            {13, config->m_cameraSetting},    {16, config->m_background}};
    for (const auto& [slot, block] : written) {
        EXPECT_EQ(WrittenBlockBody(*block), file.blocks[slot].body.all) << file.blocks[slot].name;
    }
    RuvoStream whole({}, false);
    ASSERT_TRUE(config->WriteFileForRuvoStream(whole));
    const auto again = Read(Bytes{whole.PopBuffer().Take()}, 8, 5);
    EXPECT_FALSE(again->m_loadError);
    EXPECT_EQ(again->m_entityList->m_list.at(0)->m_uResID, 5);
}

TEST_F(SceneCfg2DTest, MissingBlocksAndInfosHaveTheirDefaults) {
    const auto empty = Read(SceneFile::WriteSlots("SceneConfig2D", 19, {}));
    EXPECT_FALSE(empty->m_loadError);
    EXPECT_EQ(empty->m_block->m_nW, 64);
    EXPECT_EQ(empty->m_background->CreateEntity(), nullptr);
    EXPECT_TRUE(empty->m_cameraSetting->m_orthographic);

    SceneFile2D file{.entities = {{}, {}}};
    file.blocks[5] = {"EntityStaticInfo", 1, Bytes().Int(1).Add(PlacedEntity2D{.layer = 9}.StaticInfo()).Int(0)};
    const auto config = Read(file.Write());
    const auto entities = config->m_entityList->GetSceneEntity(config->m_staticInfo->m_entityInfo);
    EXPECT_EQ(entities.at(0).m_staticInfo.m_layer, eSortingLayer::eDefault);
    EXPECT_EQ(entities.at(1).m_staticInfo.m_layer, eSortingLayer::eSceneEntity);
}

TEST_F(SceneCfg2DTest, DamagedBlocksFailTheFileBeforeTheyTakeMemory) {
    Bytes deepTree;
    for (int level = 0; level < 5000; ++level) {
        deepTree.Int(0).Float(0, 0, 1, 1).Int(0).Byte(1);
    }
    const std::map<int, SceneFile::Block> damaged{
        {2, {"EntityList", 1, Bytes().Int(INT32_MAX)}},          {5, {"EntityStaticInfo", 1, Bytes().Int(1 << 30)}},
        {6, {"TerrainType", 1, Bytes().Int(1 << 16, 1 << 16)}},  {7, {"Quaddtree", 1, deepTree}},
        {11, {"TransparentLayerData", 1, Bytes().Int(1 << 30)}}, {16, {"BackgoundImage", 1, Bytes().Byte(1).Int(1)}}};
    for (const auto& entry : damaged) {
        const Bytes file = SceneFile::WriteSlots("SceneConfig2D", 19, {entry});
        const Allocations allocations;
        EXPECT_TRUE(Read(file)->m_loadError) << entry.second.name;
        EXPECT_LT(allocations.Largest(), 1u << 20) << entry.second.name;
    }
    EXPECT_TRUE(Read(SceneFile().Write())->m_loadError) << "the file of a 3D map";
}

TEST_F(SceneCfg2DTest, BuildsTheTreeThatTheFileWouldHave) {
    const SceneFile2D file{
        .entities = {{.position = {31, 31}}, {.position = {1, 50}, .size = {20, 2}}, {.position = {70, 0}}}};
    const auto config = Read(file.Write());
    QuadTreeData2D built;
    built.CreateQuadTree(config->m_entityList->m_list, MapRowOfCells(64, 64));
    EXPECT_EQ(WrittenBlockBody(built), WrittenBlockBody(*config->m_quadTree));
    EXPECT_THAT(built.m_root.m_children[3]->m_indecies, ElementsAre(0)) << "Touching the corner counts.";
}

TEST_F(SceneCfg2DTest, TheCullerListsEachEntityOfTheTouchedLeavesOnce) {
    // The leaves have a side of 4. The culler is told of three entities only.
    const auto config = Read(SceneFile2D{.entities = {{.position = {1, 1}},
                                                      {.position = {1, 1}, .size = {10, 10}},
                                                      {.position = {41, 41}},
                                                      {.position = {1, 1}}}}
                                 .Write());
    SceneCuller2D culler(config->m_quadTree->m_root, 3);
    culler.Culling({3.5f, 3.5f, 20, 20});
    EXPECT_THAT(Listed(culler.Visible()), UnorderedElementsAre(0, 1));
    EXPECT_THAT(Listed(culler.Left()), IsEmpty());

    const Allocations allocations;
    culler.Culling({4, 0, 60, 64});  // The first column of leaves ends on the edge of the view.
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_THAT(Listed(culler.Visible()), UnorderedElementsAre(1, 2));
    EXPECT_THAT(Listed(culler.Left()), ElementsAre(0));
    culler.Culling({100, 100, 5, 5});
    EXPECT_THAT(Listed(culler.Left()), UnorderedElementsAre(1, 2));
}

TEST_F(SceneCfg2DTest, TheCulledAreaFollowsTheCamerasSizeAndPixels) {
    auto* camera = runtime::Node::Create()->Add<runtime::Camera>();
    camera->orthographicSize = 10;
    camera->Transform().SetPosition({100, 50, -10});
    // Below 400 pixels the area would be smaller than the camera's view, which is 20 units high.
    for (const auto& [pixels, scale] : {std::pair{runtime::Vec2{960, 480}, 1.2f}, {{800, 400}, 1}, {{320, 160}, 1}}) {
        camera->SetPixelViewport({0, 0, pixels.x, pixels.y});
        const runtime::Rect view = SceneCuller2D::ViewOf(*camera);
        EXPECT_NEAR(view.x, 100 - 20 * scale, 0.01);
        EXPECT_NEAR(view.x + view.width, 100 + 24 * scale, 0.01);
        EXPECT_NEAR(view.y, 50 - 10 * scale, 0.01);
        EXPECT_NEAR(view.y + view.height, 50 + 12 * scale, 0.01);
    }
}

}  // namespace
