// The parts of a 3D map that work without the engine: merging, grass, light-map records, culling and the ground.

#include <gmock/gmock.h>

#include "kernel/config/GlobalConfig.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "render/camera/CameraFrustum.h"
#include "runtime/graphics/Camera.h"
#include "scene/world3d/SceneGroupProcess.h"
#include "scene/world3d/blocks/PlantBlockData.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/blocks/TerrainBlocks.h"
#include "scene/world3d/grass/GrassManager.h"
#include "scene/world3d/ground/HeightProcess.h"
#include "scene/world3d/ground/Quadangle.h"
#include "scene/world3d/ground/TerrainCollider.h"
#include "scene/world3d/merge/GroupGeometry.h"
#include "scene/world3d/merge/MergePool.h"
#include "tests/support/Allocations.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/SceneWriter.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using runtime::Vec4;
using testing::ElementsAre;

class SceneryTest : public SceneFixture {
protected:
    static std::vector<runtime::Mesh*> Grass(const PlantSection& section, int maxQuads = GrassManager::kMaxQuads) {
        PlantBlockData block;
        EXPECT_TRUE(ReadBlockBody(block, 99, section.Write()));
        return GrassManager::FillMesh(block.InnerData(), 8, 4, 0, maxQuads);
    }
};

TEST_F(SceneryTest, MergesInstancesUntilTheGroupsCountsAreUsedUp) {
    RuvoStream stream =
        MergeSection{.group = {{10, 0, 0}, {20, 0, 0}}, .flashGroup = {{1, 0, 0}, {2, 0, 0}}}.Write().Stream();
    MergeDataManager data;
    data.Load_2(stream);
    EXPECT_EQ(data.m_group[0].m_size, ((8 + 8) * 3 + 8 * 4 + 12) * 32);
    EXPECT_EQ(data.m_flashGroup[0].m_size, data.m_group[0].m_size + 2 * 448);

    GroupGeometry lit, flash, cut, unknown;
    lit.Fill(data.m_group[0], data.m_meshes);
    EXPECT_EQ(lit.m_vertices.at(6), (Vec3{21, 2, 0}));
    EXPECT_EQ(lit.m_uv2.at(6), (Vec4{0.75f, 0.5f}));
    EXPECT_THAT(lit.m_triangles, ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
    flash.Fill(data.m_flashGroup[0], data.m_meshes);
    EXPECT_EQ(flash.m_uv2.at(3), (Vec4{0, 0}));
    EXPECT_EQ(flash.m_uv2.at(4), (Vec4{1, 1}));

    data.m_group[0].m_trianglesCount = 11;
    data.m_group[0].m_normalsCount = 0;
    cut.Fill(data.m_group[0], data.m_meshes);
    EXPECT_EQ(cut.m_vertices.size(), 4u);
    EXPECT_TRUE(cut.m_normals.empty());
    unknown.Fill(data.m_group[0], {});
    EXPECT_TRUE(unknown.m_vertices.empty());
}

TEST_F(SceneryTest, ThePoolEvictsTheOldestAndDestroysOneAFrame) {
    MergePool pool(100);
    std::vector<runtime::Ref<Node>> nodes;
    const auto push = [&](int index, int size) {
        auto merged = std::make_unique<MergeRefrences>();
        merged->m_index = index;
        merged->m_size = size;
        merged->m_scenenode = nodes.emplace_back(Node::Create());
        pool.Push(std::move(merged));
    };
    push(1, 40);
    push(2, 40);
    push(1, 30);
    EXPECT_EQ(pool.CurrentSize(), 70);
    push(3, 50);
    EXPECT_EQ(pool.GetBuffer(2), nullptr);
    EXPECT_EQ(pool.GetBuffer(1)->m_size, 30);
    push(4, 101);
    EXPECT_EQ(pool.CurrentSize(), 0);
    for (int alive = 4; alive > 0; --alive) {
        EXPECT_EQ(std::ranges::count_if(nodes, [](const auto& node) { return node != nullptr; }), alive);
        pool.Update();
    }
}

TEST_F(SceneryTest, GrassFillsMeshesOfTenThousandVerticesUpToItsLimit) {
    const auto sizes = [](const std::vector<runtime::Mesh*>& meshes) {
        std::vector<int> counts;
        for (const runtime::Mesh* mesh : meshes) {
            counts.push_back(mesh->VertexCount());
        }
        return counts;
    };
    EXPECT_THAT(sizes(Grass({.counts = {2500}})), ElementsAre(10000));
    EXPECT_THAT(sizes(Grass({.rows = 3, .counts = {1000, -5000, 2000}})), ElementsAre(10000, 2000));
    EXPECT_THAT(sizes(Grass({.rows = 2, .counts = {INT32_MAX, INT32_MAX}}, 2600)), ElementsAre(10000, 400));

    const runtime::Mesh& one =
        *Grass({.columns = 4, .rows = 2, .counts = {0, 0, 0, 0, 0, 0, 0, 1}, .fixed = true}).at(0);
    EXPECT_THAT(one.Positions(), ElementsAre(Vec3{6.5f, 1, 3}, Vec3{7.5f, 1, 3}, Vec3{7.5f, 0, 3}, Vec3{6.5f, 0, 3}));
    EXPECT_EQ(one.Uvs(1)[1], (Vec4{7.5f / 8, 0.75f}));
    EXPECT_THAT(one.Uvs(2), ElementsAre(Vec4{1}, Vec4{1}, Vec4{}, Vec4{}));

    PlantBlockData block;
    EXPECT_TRUE(ReadBlockBody(block, 99, PlantSection().Write()));
    block.InnerData().m_landLevel.clear();
    GrassManager::FillMesh(block.InnerData(), 8, 4, 0, 1);
    EXPECT_TRUE(log.Contains("Grass level and vertice data is empty!"));
}

TEST_F(SceneryTest, LightMapRecordsFindNodesByNameInAnyCaseAndSurviveBadIndexes) {
    Node* root = Node::Create("root");
    auto* shared = runtime::Make<runtime::Material>(runtime::Shader::Find("Hidden/scene_light/sl_ground_surface"));
    for (const char* name : {"Roof", "Wall"}) {
        Node::Create(name, root)->Add<runtime::MeshRenderer>()->SetSharedMaterial(shared);
    }
    LightMapInfoCollection records{.m_lightInfo = {}, .m_lightMapInfo = std::vector<LightMapInfo>(5)};
    records.m_lightInfo.m_materialCount = 1;
    int index = 1;
    for (const auto& [name, parent] : {std::pair("ROOF", 0), {"wall", 0}, {"door", 0}, {"wall", 99}}) {
        records.m_lightMapInfo[index] = {
            7, {1, 1, 0, static_cast<float>(index)}, index, parent, true, true, false, name, {}};
        ++index;
    }
    records.RebuildTree();
    records.ApplySetting(*root);

    const int32_t offset = runtime::Shader::Id("_LightMapOffset");
    EXPECT_EQ(root->ChildAt(0)->Get<runtime::Renderer>()->SharedMaterial()->Vector(offset).w, 1);
    EXPECT_EQ(root->ChildAt(1)->Get<runtime::Renderer>()->SharedMaterial()->Vector(offset).w, 2);
    EXPECT_EQ(shared->Vector(offset).w, 0);
    EXPECT_EQ(records.m_lightInfo.m_materials.size(), 1u);
}

TEST_F(SceneryTest, RecordsOutsideTheBlocksWriteWhatTheyHaveRead) {
    const auto written = [](auto& record) {
        RuvoStream out({}, false);
        RecordArchive archive(out, RecordArchive::Write);
        record.Fields(archive);
        return out.PopBuffer().Take();
    };
    const Bytes lit = PlacedEntity{.position = {1, 2, 3}, .lightMap = 4}.LightMapRecords(5);
    RuvoStream litStream = lit.Stream();
    LightMapInfoCollection records;
    RecordArchive litArchive(litStream, RecordArchive::Read);
    records.Fields(litArchive);
    EXPECT_EQ(records.m_lightMapInfo.at(0).m_lightmapIndex, 4);
    EXPECT_EQ(written(records), lit.all);

    const Bytes corners = Bytes().Float(0, 0, 2, 0, 1, 2, 3, 2, 4, 0, 3, 0, 2);
    RuvoStream areaStream = corners.Stream();
    Quadangle area;
    RecordArchive areaArchive(areaStream, RecordArchive::Read);
    area.Fields(areaArchive);
    EXPECT_TRUE(area.Crashed({2, 9, 0}));
    EXPECT_EQ(written(area), corners.all);
}

TEST_F(SceneryTest, TheCullerOffersEachEntityInViewOnceWithoutAllocating) {
    auto* camera = Node::Create()->Add<runtime::Camera>();
    CameraFrustumCuller::Initialization(camera);
    CameraFrustumCuller::Update();
    std::vector<SceneEntity> entities(5);
    entities[1].m_staticInfo.m_qualityLevel = GlobalConfig::GetDeviceLevel() + 1;
    entities[2].m_needShow = false;
    for (const int behindTheCamera : {3, 4}) {
        entities[behindTheCamera].m_staticInfo.m_useVisibleBounds = true;
        entities[behindTheCamera].m_staticInfo.m_visibleBoundsCenter = {0, 0, -50};
    }
    entities[4].m_staticInfo.m_merged = true;
    // More nodes wait at once than the queue was made for, and only the last one lists the merged entity.
    QuadTreeNode root;
    root.m_center = {0, 0, 20};
    QuadTreeNode leaf = root;
    leaf.m_minNode = true;
    leaf.m_indecies = {0, 1, 2, 3, 999};
    root.m_childs.assign(1000, leaf);
    root.m_childs.back().m_indecies = {4};

    std::vector<SceneEntity*> offered;
    DynamicLoadControl::Initialization();
    SceneQuadTreeCuller culler(
        root, entities, [&](SceneEntity& entity) { return offered.emplace_back(&entity) != nullptr; },
        [](SceneEntity&) {});
    culler.Update();
    offered.clear();
    const Allocations allocations;
    culler.Update();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_THAT(offered, ElementsAre(&entities[0], &entities[4]));
}

TEST_F(SceneryTest, SwitchingGroupsReleasesThePreviousOneFirst) {
    SceneGroupCollection groups;
    ASSERT_TRUE(ReadBlockBody(
        groups, 1, Bytes().Int(1, 7).Text("night").Add(Counted({PlacedEntity().Record(), PlacedEntity().Record()}))));
    std::string calls;
    SceneGroupProcess process(
        &groups, [&](SceneEntity&) { return !(calls += '+').empty(); }, [&](SceneEntity&) { calls += '-'; });
    for (const int identity : {7, 7, 8}) {
        process.SwitchGroup(identity);
    }
    EXPECT_EQ(calls, "++--++--");
    EXPECT_TRUE(log.Contains("没有找到当前场景组别ID为8的场景 放弃执行"));
}

TEST_F(SceneryTest, FindsTheGroundOnAHeightGrid) {
    const HeightProcess ground(2, 1, {5, 5, 5, 5});
    EXPECT_FLOAT_EQ(ground.GetHeight(0.5f, 0.5f), 3);
    EXPECT_FLOAT_EQ(ground.GetHeight(1.2f, 1.7f), 5);
    EXPECT_EQ(ground.GetNormal(1.2f, 1.7f), (Vec3{0, 1, 0}));
    EXPECT_EQ(ground.GetNormal(1.7f, 1.2f), (Vec3{0, 1, 0}));
    EXPECT_FLOAT_EQ(ground.GetHeight(3.5f, 1.5f), 1) << "beyond the far edge";

    for (const int side : {1, 3}) {
        const MAPCSV_STRUCT row = MapRowOfCells(side, side);
        SceneCfg3D config(row);
        EXPECT_EQ(TerrainColliderBuilder::BuildColliderTree(row, config), nullptr);
        config.m_terrainHeightData = config.AddBlock<TerrainHeightData>(side, side);
        config.m_terrainHeightData->SetTerrainHeight(side - 1, side - 1, 4);
        const float center = static_cast<float>(side) - 0.5f;
        EXPECT_FLOAT_EQ(
            TerrainColliderBuilder::BuildColliderTree(row, config)->RayCast({{center, 10, center}, {0, -1, 0}}), 6);
    }

    Quadangle area;
    area.LoadVertex({0, 0}, {2, 0}, {1, 2}, {3, 2});
    area.LoadCrashBuffer({0, 3, 0, 2});
    EXPECT_TRUE(area.Crashed({2, 9, 0}));
    EXPECT_TRUE(area.Crashed({1, 9, 1.5f}));
    EXPECT_FALSE(area.Crashed({0.25f, 9, 1.5f}));
}

}  // namespace
