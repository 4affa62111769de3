// 3D maps through the whole engine: loading, streaming, drawing, walking and changing.

#include <gmock/gmock.h>

#include <filesystem>
#include <functional>

#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "data/light/LightSingleton.h"
#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "objects/tables/CutSceneCsv.h"
#include "resources/core/ErrorTextures.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Texture.h"
#include "scene/path/LineTest.h"
#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/blocks/InteractiveData.h"
#include "scene/world3d/lighting/SceneLightInnerChecker.h"
#include "scene/world3d/objects/SceneObject.h"
#include "tests/support/CutSceneWriter.h"
#include "tests/support/MapFixture.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class MapTest : public MapFixture {
protected:
    /// The names of the entities' nodes that are drawn.
    static std::vector<std::string> Shown() {
        std::vector<std::string> names;
        for (const Node* node : Scenes().GetAllActiveObj()) {
            // Entities that exist but are hidden, by a delay or by a trigger for example, are left
            // out.
            if (node->ActiveInTree()) {
                names.push_back(node->Name());
            }
        }
        return names;
    }
};

TEST_F(MapTest, DrawsLightMapsGrassSkyFogAndMergedMeshes) {
    // The device must be there before the engine starts, so that everything the map creates is
    // really drawn.
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({640, 360, "", false}));
    AddMap(1, Meadow());
    Start();
    Enter(1);
    Frames(2);
    runtime::Camera& camera = *engine->GetMainCamera();
    // Rendered explicitly, so that the picture read next belongs to the present state of the
    // camera.
    camera.Render();
    const runtime::Image image = runtime::GraphicsDevice::Current().Read(nullptr, 0, 0, 640, 360);
    const auto seenAt = [&](Vec3 point) {
        const Vec3 screen = camera.WorldToScreen(point);
        const uint8_t* pixel = image.At(static_cast<int>(screen.x), static_cast<int>(screen.y));
        return std::vector<int>(pixel, pixel + 3);
    };
    const auto color = [](int r, int g, int b) {
        // A tolerance of 4 steps in 255 leaves room for rounding in filters and light maps.
        const auto near = [](int value) { return testing::AllOf(testing::Ge(value - 4), testing::Le(value + 4)); };
        return ElementsAre(near(r), near(g), near(b));
    };
    EXPECT_THAT(seenAt({29.5f, 0, 32}), color(153, 128, 77)) << "the ground in the neutral half of the light map";
    // The dark half carries half the light: 153 becomes 77 and 128 becomes 64.
    EXPECT_THAT(seenAt({34, 0, 32}), color(77, 64, 38)) << "the ground in the dark half";
    EXPECT_THAT(seenAt({27, 1, 30}), color(176, 176, 176)) << "a model in the ambient light";
    EXPECT_THAT(seenAt({28.3f, 1.5f, 38}), color(224, 96, 48)) << "the lit end of a merged instance";
    EXPECT_THAT(seenAt({29.7f, 1.5f, 38}), color(112, 48, 24)) << "its dark end";
    EXPECT_THAT(seenAt({36, 1, 30}), color(224, 0, 10)) << "the first instance of the flash group";
    EXPECT_THAT(seenAt({39, 1, 30}), color(224, 96, 10)) << "the second one";
    EXPECT_THAT(seenAt({40, 7, 70}), color(51, 153, 255)) << "the sky";
    // The near ground has a blue of at most 77, so a higher value here comes from the fog.
    EXPECT_GT(seenAt({40, 0, 62})[2], 110) << "the fog";
    int green = 0;
    // The blades are thin and leave gaps, so about twenty points along a line are counted instead
    // of testing one.
    for (float x = 29; x < 31; x += 0.1f) {
        const std::vector<int> pixel = seenAt({x, 0.1f, 26});
        green += pixel[1] > pixel[0] ? 1 : 0;
    }
    EXPECT_GT(green, 5) << "the grass";
    EXPECT_THAT(Errors(), IsEmpty());
    StopEngine();
}

TEST_F(MapTest, ProgressReachesExactlyOneWhenTheViewIsCompleteAndThenEntitiesStreamOneAFrame) {
    SceneFile file = Meadow();
    for (int i = 0; i < 3; ++i) {
        // The number before an entity's name is its index in the list. The map has six already, so
        // these become 6 to 8 and the detail becomes 9.
        file.entities.push_back(
            {.name = "far_stone", .resID = kStone, .position = {5.0f + static_cast<float>(i), 1, 6}});
    }
    // The detail asks for quality 3 and stands in the middle of the view, yet it must not be among
    // the entities shown.
    file.entities.push_back({.name = "detail", .resID = kStone, .position = kMiddle, .quality = 3});
    AddMap(1, file);
    Start();
    int built = 0;
    engine->AddOnSceneInitCallback([&built] { ++built; });
    engine->GoToMap(1, kMiddle);
    EXPECT_EQ(engine->GetLoadProgress(false), 0);
    FramesUntil([this] { return engine->GetLoadProgress(true) >= 1; });
    EXPECT_EQ(engine->GetLoadProgress(true), 1);
    // The two forms of the progress differ: the one asked with true is complete, while the other
    // still stands at 0.97.
    EXPECT_FLOAT_EQ(engine->GetLoadProgress(false), 0.97f);
    EXPECT_EQ(built, 1);
    // The automatic quality level is on again once the load is over.
    EXPECT_TRUE(EngineQualitySet::EnableAutoQLevel());
    EXPECT_THAT(Shown(), ElementsAre("0_ground", "1_stone", "2_ngm", "3_fgm", "4_msm", "0_hill"));
    EXPECT_EQ(Node::Find("1_stone")->Parent()->Name(), "SceneModels");
    EXPECT_EQ(Node::Find("1_stone")->Transform().Position(), (Vec3{27, 1, 30}));
    const runtime::Ref<Node> fence = Node::Find("2_ngm");

    LookAt({4, 0, -20});
    Frames(2);
    // The object count may rise by one between two frames, even though several entities have come
    // into view at once.
    const int before = Registry().GetStaticObjectsNums();
    Frames();
    EXPECT_EQ(Registry().GetStaticObjectsNums(), before + 1);
    Frames(10);
    EXPECT_THAT(Shown(), testing::IsSupersetOf({"5_hidden", "6_far_stone", "7_far_stone", "8_far_stone", "0_hill"}));
    // Far from the map the near entities are streamed out, while the hill, a far entity, stays.
    LookAt({500, 0, 500});
    Frames(3);
    EXPECT_THAT(Shown(), ElementsAre("0_hill"));

    // The plain models come back from the factory's cache, and the merged ones from their pool.
    LookAt(kMiddle);
    Frames(10);
    EXPECT_THAT(Shown(), ElementsAre("0_ground", "1_stone", "2_ngm", "3_fgm", "4_msm", "0_hill"));
    EXPECT_EQ(Node::Find("2_ngm"), fence.Get());
    EXPECT_EQ(engine->GetLoadProgress(true), 1);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, TheLastRequestWinsAndOneForTheLoadingMapChangesNothing) {
    for (const int mapId : {1, 2, 3}) {
        AddMap(mapId, Meadow());
    }
    Start();
    EXPECT_TRUE(engine->Go(1));
    Frames();
    // Map 1 is already on its way, so a second request for it is turned down.
    EXPECT_FALSE(engine->Go(1));
    Enter(1);

    // Map 2 gets no frame of its own before map 3 is requested, and nothing of it may remain.
    engine->Go(2);
    Enter(3);
    EXPECT_FALSE(engine->IsLoaded(1));
    EXPECT_FALSE(engine->IsLoaded(2));
    // Six children are the entities of one map. More would be leftovers of the others.
    EXPECT_EQ(Node::Find("SceneModels")->ChildCount(), 6);
    // The request for map 2 is taken back by going to map 3, where we already are.
    engine->Go(2);
    Enter(3);
    EXPECT_EQ(Scenes().GetCurTerrainID(), 3);

    Scenes().UnloadSceneByID(3);
    EXPECT_EQ(PhysicsWorld::GetHeightMap(), nullptr);
    // There is nothing left to unload, which the result tells.
    EXPECT_FALSE(engine->UnloadCurrentScene());
    EXPECT_EQ(Node::Find("GrassModels")->ChildCount(), 0);
    EXPECT_EQ(runtime::RenderSettings::Current().skyBox, nullptr);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, AMapThatCannotLoadIsDroppedAndADamagedOneCountsAsLoaded) {
    AddMap(1, Meadow());
    // Three ways to fail: no configuration, a configuration that is a model, and a file that is
    // deleted below. Number 99 has no row at all.
    AddMap(2, Meadow()).uSceneCfgResID = 0;
    AddMap(3, Meadow()).uSceneCfgResID = kStone;
    AddMap(4, Meadow());
    runtime::Files::Delete(shipped + "/res/map4.sc");
    // The list claims 2^30 entities and contains none. Reading must stop at the end of the data
    // and not reserve room for the claimed number.
    AddMap(5, {.blocks = {{6, {"EntityList", 3, Bytes().Int(1 << 30)}}}});
    Start();
    Enter(1);
    for (const int mapId : {2, 3, 4, 99}) {
        // Cleared each time, as the wait would otherwise end at once on the message of the map
        // before.
        log.Clear();
        engine->Go(mapId);
        FramesUntil([this] { return testing::Value(Errors(), Contains(HasSubstr("LoadScene--"))); });
        // The failed request also leaves the previous map unloaded, so nothing is active.
        EXPECT_FALSE(Scenes().GetCurMapManager()->loaded()) << mapId;
        EXPECT_TRUE(EngineQualitySet::EnableAutoQLevel()) << mapId;
    }
    engine->Go(5);
    // Waits for the map alone. No entity will ever be shown, so the progress of the view would not
    // reach 1.
    FramesUntil([this] { return engine->IsLoaded(5); });
    Frames(3);
    EXPECT_THAT(Shown(), IsEmpty());
    EXPECT_TRUE(Scenes().CanArrive(40, 5)) << "The wall belongs to the previous map.";
}

TEST_F(MapTest, AMapThatLoadsDuringACutSceneDisturbsNeitherItsViewNorTheGamesViewAfterwards) {
    SceneFile second = Meadow();
    // The second map differs from the first in camera and fog, so that the values after the scene
    // tell which map set them.
    second.SetCamera(25, 16, 90);
    second.SetLinearFog(0xFFC0D0E0, 30, 80);
    AddMap(1, Meadow());
    AddMap(2, second);
    const Bytes lens = Bytes().Short(2).Float(10);  // the field of view
    const cut::Tracks standing = {{cut::kPosition, {cut::Position(0, 0, {{1, 2, 3}})}}};
    // Both kinds of scene are tried, one in a world of its own and one in the true world.
    for (const bool trueWorld : {false, true}) {
        const cut::File file{
            .length = 999, .items = {cut::Camera(0, 999, standing, lens)}, .trueWorld = trueWorld, .fog = false};
        AddCompressedFile({.id = 145000001 + trueWorld, .name = trueWorld ? "true" : "own", .type = "cut"},
                          file.Write().all);
    }
    Start();
    CutScenesSingleton& cuts = *CutScenesSingleton::Inst;
    for (const auto& [name, id] : {std::pair("own", 145000001), {"true", 145000002}}) {
        SCOPED_TRACE(name);
        CsvWrapperManager::Inst->GetCsv<CutSceneCsv>(eAllCSV::eCutSceneInfo)
            ->Add(std::make_shared<CUTSCENEINFO>(CUTSCENEINFO{name, id, 0, 0}));
        Enter(1);
        cuts.ActiveCutScenes(name, std::make_shared<CutSceneContext>());
        // The scene must really have taken over the view before the next map is loaded, or the
        // test would prove nothing.
        FramesUntil([&cuts] { return cuts.IsInCutSceneMode() && cuts.CurrentCutScene()->IsActive(); });
        Enter(2);
        Frames(2);
        // Map 2 is loaded by now, but lens, position and fog are still those of the cut scene. A
        // fog that starts at 200000 is out of sight.
        EXPECT_EQ(runtime::Camera::Main()->fieldOfView, 10);
        EXPECT_EQ(runtime::Camera::Main()->Transform().Position(), (Vec3{1, 2, 3}));
        EXPECT_EQ(runtime::RenderSettings::Current().fogStart, 200000);

        cuts.Stop(true);
        const runtime::Camera& camera = *engine->GetMainCamera();
        EXPECT_EQ(runtime::Camera::Main(), &camera);
        // The game's camera comes back with the far limit 90 and below with the fog start 30, both
        // from map 2 and not from the map where the scene began.
        EXPECT_EQ(std::pair(camera.fieldOfView, camera.farClip), std::pair(45.0f, 90.0f));
        EXPECT_NEAR(camera.Transform().Euler().x, 25, 0.01f);
        EXPECT_EQ(runtime::RenderSettings::Current().fogStart, 30);
    }
}

TEST_F(MapTest, BadEntitiesAreReportedAndDoNotStallTheLoad) {
    SceneFile file = Meadow();
    file.farEntities.push_back({.name = "nameless"});
    // The four bad or late entities get the indexes 6 to 9, which the messages and names below
    // contain.
    file.entities.push_back({.name = "flat", .resID = kStone, .position = kMiddle, .kind = 10});
    file.entities.push_back({.name = "lost", .resID = 20009999, .position = kMiddle});
    // The resource exists but is a texture, so the failure appears when a model is to be made from
    // it.
    file.entities.push_back({.name = "picture", .resID = kLightMap, .position = kMiddle});
    file.entities.push_back({.name = "late", .resID = kStone, .position = kMiddle, .delay = 500});
    AddMap(1, file);
    Start();
    // Returns only if the broken entities count as done in the progress.
    Enter(1);
    EXPECT_THAT(Errors(), testing::IsSupersetOf({HasSubstr("Can not find resource by name: 1_nameless"),
                                                 HasSubstr("CreateSceneEntity Fail:6 10 6_flat"),
                                                 HasSubstr("The resource is not an object template: light")}));
    EXPECT_THAT(Shown(), testing::Not(Contains("9_late")));
    // The delayed entity is the one that still has to appear, some time after the load.
    FramesUntil([] { return testing::Value(Shown(), Contains("9_late")); });
}

class MapWithoutFileTest : public MapTest, public testing::WithParamInterface<const char*> {};

TEST_P(MapWithoutFileTest, LoadsTheRest) {
    MAPCSV_STRUCT& row = AddMap(1, Meadow());
    // The preload lists contain a 0 and differ in length, which must not stop the load either.
    row.listPreLoadId = {kSword, 0, kSuit};
    row.listPreLoadName = {"sword", "none", "suit", "one name too many"};
    int deleted = 0;
    for (const auto& file : std::filesystem::directory_iterator(shipped + "/res")) {
        // Files are compared without their extension, and the removal runs just for a match. The
        // count is checked below, so that a misspelt parameter fails instead of testing a complete
        // map.
        deleted += file.path().stem() == GetParam() && std::filesystem::remove(file) ? 1 : 0;
    }
    ASSERT_EQ(deleted, 1);
    Start();
    Enter(1);
    EXPECT_EQ(engine->GetLoadProgress(true), 1);
    // Looks for the stone, or for the ground when the stone itself is the missing file.
    EXPECT_THAT(Shown(), Contains(GetParam() == std::string("stone") ? "0_ground" : "1_stone"));
}
INSTANTIATE_TEST_SUITE_P(EachResource, MapWithoutFileTest,
                         testing::Values("ground", "stone", "hill", "sky", "light", "grass_light", "blade", "plank",
                                         "sword"));

TEST_F(MapTest, ChangingOrUnloadingAtAnyFrameOfALoadLeavesNothingBehindOnAnyThreads) {
    AddMap(1, Meadow());
    AddMap(2, Meadow());
    Start();
    Enter(1);
    Enter(2);
    // Taken after both maps have been visited, so that caches filled by a first visit do not look
    // like leaks.
    const auto afterTheSecond = Census();

    for (int change = 0; change < 100; ++change) {
        engine->GoToMap(1 + change % 2, kMiddle);
        // From 0 to 33 frames pass between the changes, so that they interrupt a load at many
        // different stages.
        for (int frame = 0; frame < change / 3; ++frame) {
            Frames();
            std::this_thread::yield();
        }
        if (change % 3 == 1) {
            // Every third round also unloads, so that a change starts from no map as well as from
            // a map that is half loaded.
            engine->UnloadCurrentScene();
        }
    }
    // Ends with the same two visits as the reference, since what is loaded and cached depends on
    // them.
    Enter(1);
    Enter(2);
    EXPECT_EQ(Census(), afterTheSecond);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, LookingAwayAtAnyFrameOfALoadLosesNoEntity) {
    AddMap(1, Meadow());
    AddMap(2, Meadow());
    Start();
    for (int frame = 0; frame < 20; ++frame) {
        // The maps alternate, because a request for the map that is already loaded would start no
        // new load.
        engine->GoToMap(1 + frame % 2, kMiddle);
        Frames(frame);
        // Looking away cancels entities that are being loaded. They have to be requested again on
        // return and must not appear twice, which the exact list checks.
        LookAt({500, 0, 500});
        Frames(2);
        LookAt(kMiddle);
        FramesUntil([] { return Shown().size() == 6; });
        Frames(2);
        EXPECT_THAT(Shown(), ElementsAre("0_ground", "1_stone", "2_ngm", "3_fgm", "4_msm", "0_hill")) << frame;
    }
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, AnUnloadWithdrawsTheRequestedChange) {
    AddMap(1, Meadow());
    AddMap(2, Meadow());
    Start();
    Enter(1);
    engine->GoToMap(2, kMiddle);
    // The change is still pending here. If it survived the unload, map 2 would be entered within
    // the next frames.
    engine->UnloadCurrentScene();
    Frames(3);
    EXPECT_FALSE(Scenes().GetCurMapManager()->loaded());
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, EntitiesKeepTheirNamesOnASecondVisit) {
    AddMap(1, Meadow());
    Start();
    Enter(1);
    const auto names = Shown();
    engine->UnloadCurrentScene();
    Enter(1);
    // Models may come from a cache with the name of their last use. A name that grew with each
    // visit, by a second number for example, would show here.
    EXPECT_EQ(Shown(), names);
}

TEST_F(MapTest, AListenerMayUnloadTheMapThatHasJustBeenBuilt) {
    AddMap(1, Meadow());
    Start();
    // The listener takes the map down while the engine is still in the step that announces it.
    engine->AddOnSceneInitCallback([this] { engine->UnloadCurrentScene(); });
    engine->Go(1);
    FramesUntil([] { return Scenes().GetCurTerrainID() == 0; });
    Frames(3);
    // The counter of living entities shows that none was built or kept after the unload.
    EXPECT_EQ(SceneEntity::ms_SENums, 0);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, AnswersTheWorldQueries) {
    SceneFile file = Meadow();
    file.blocks[28] = {"DynamicBlock", 1,
                       Bytes().Int(1, 7, 4, 3880, 3880, 3944, 3944, 4008, 4008, 4072, 4072)};  // the gap
    file.blocks[11] = {"TerrainType", 1, Bytes().Int(2, 1, 0, 0x25)};
    AddMap(1, file).fDefaultLevelHeight = 2;
    Start();
    // Without a map the queries return empty or negative answers instead of failing.
    EXPECT_EQ(engine->GetPath(1, 1, 2, 2).Count, 0);
    EXPECT_FALSE(PhysicsWorld::IsCurActiveSceneLoaded());
    // Set before the map exists and expected to work on it. It forbids the strip from x = 62 to
    // 63.
    Scenes().SetLogicCheck([](float x, float) { return x < 62 || x > 63; });
    Enter(1);

    // The level height of the map's row applies to the true world. The world of the cut scenes
    // answers with 0.
    EXPECT_EQ(PhysicsWorld::TryGetHeight(eWorldType::eTrueWorld, 5, 5), 2);
    EXPECT_EQ(PhysicsWorld::TryGetHeight(eWorldType::eCutSceneWorld, 5, 5), 0);
    // The wall stops walking, but it is no block for this query.
    EXPECT_FALSE(PhysicsWorld::IsBlock3D(40.5f, 0, 5));
    EXPECT_FALSE(Scenes().CanArrive(62.5f, 5)) << "the veto";
    EXPECT_TRUE(Scenes().CanArrive(5, 64)) << "The far edge is tested in the last cell.";
    EXPECT_EQ(Scenes().GetTerrainTypeFast(1.5f, 0.5f), eTerrainType::eTT_Wood);
    EXPECT_TRUE(Scenes().GetTerrainExtendXZ(1.5f, 0.5f, 1));

    EXPECT_THAT(engine->GetPath(5, 5, 20.5f, 9.5f).ToList(), ElementsAre(Vec3{20.5f, 0, 9.5f}));
    EXPECT_EQ(engine->GetPath(5, 5, 5, 5).Count, 0);
    // A path may not end at x = 64, although the simple test above accepts the far edge.
    EXPECT_EQ(engine->GetPath(5, 5, 64, 5).Count, 0);
    // The target lies in the wall, so the path ends in the middle of the last free cell before it.
    EXPECT_THAT(engine->GetPath(35.5f, 5.5f, 40.5f, 5.5f).ToList(), ElementsAre(Vec3{39.5f, 0, 5.5f}))
        << "into the wall";
    const std::vector<Vec3> detour = engine->GetPath(35, 50, 45.5f, 50.5f).ToList();
    EXPECT_THAT(detour, Contains(testing::Field(&Vec3::z, testing::Ge(60))));
    EXPECT_EQ(detour.back(), (Vec3{45.5f, 0, 50.5f}));
    // The limit of 5 is far too small for the way through the gap, so the search gives up with no
    // path.
    EXPECT_EQ(engine->GetLimitedAStarPath(35, 50, 45.5f, 50.5f, 5).Count, 0);

    // 3D maps choose a dynamic block by its number, 7, where 2D maps use the index.
    engine->UseDynamicBlock(7);
    PhysicsWorld::Path path;
    // A failed search still fills the path with the point that can be reached in a straight line,
    // the last cell before the wall.
    EXPECT_FALSE(PhysicsWorld::FindPath(35, 50, 45, 50, path));
    EXPECT_THAT(path.ToList(), ElementsAre(Vec3{39, 0, 50})) << "as far as the straight line goes";
    engine->ClearDynamicBlock();
    EXPECT_TRUE(PhysicsWorld::FindPath(35, 50, 45, 50, path));

    Vec3 point;
    EXPECT_FALSE(PhysicsWorld::FindLinePath(35, 50, 45, 50, point));
    EXPECT_EQ(point, (Vec3{39, 0, 50}));
    // A point on the ground is projected to the screen and cast back. Its height 2 is the level
    // height, without which the ray would land elsewhere.
    const Vec3 screen = engine->GetMainCamera()->WorldToScreen({30, 2, 35});
    runtime::Rect view;
    EXPECT_TRUE(PhysicsWorld::RayMap(screen.x, screen.y, point, view));
    EXPECT_LT(runtime::Length(point - Vec3{30, 2, 35}), 0.01f);
    // 3D maps do not hold the focus inside their edges. They just add the ground height.
    PhysicsWorld::GetFocusLimit(-3, 100, point);
    EXPECT_EQ(point, (Vec3{-3, 2, 100}));
}

TEST_F(MapTest, RoadPathsLeadAroundTheWallToTheExactEnd) {
    SceneFile file = Meadow();
    // Two linked road points on either side of the wall.
    file.blocks[18] = {"RoadPoint", 3,
                       Bytes().Int(2, 0, 3000, 5000, 0, 1, 0, 1, 10, 0).Int(1, 5000, 5000, 0, 1, 0, 0, 10, 0, 0, 0)};
    AddMap(1, file);
    Start();
    Enter(1);
    const auto road = [](float x0, float y0, float x1, float y1) {
        PhysicsWorld::Path path;
        const bool found = PhysicsWorld::FindRoadPath(x0, y0, x1, y1, path);
        return std::pair(found, path.ToList());
    };
    const auto none = std::pair(false, std::vector<Vec3>());

    const auto [found, path] = road(35, 50, 45.5f, 50.5f);
    EXPECT_TRUE(found);
    // The path starts on the road and not with the position of the caller. The points are at (30,
    // 50) and (50, 50), as the file counts in hundredths.
    EXPECT_NE(path.front(), (Vec3{35, 0, 50}));
    EXPECT_THAT(path, Contains(testing::Field(&Vec3::z, testing::Ge(60))));
    EXPECT_EQ(path.back(), (Vec3{45.5f, 0, 50.5f}));
    EXPECT_NEAR(road(30, 45, 40.5f, 50.5f).second.back().x, 40, 1) << "beside the wall";
    EXPECT_EQ(road(5, 5, 45, 50), none) << "No road point is near the start.";
    EXPECT_EQ(road(35, 50, 64.1f, 50), none);

    // In this mode the road search skips the road and connects start and end directly, even up to
    // x = 64, which is refused otherwise.
    const runtime::ScopedAssign<bool> follower(GlobalConfig::s_OpenFollowerScene, true);
    EXPECT_EQ(road(5, 5, 64, 5), std::pair(true, std::vector<Vec3>{{5, 0, 5}, {64, 0, 5}})) << "on the far edge";
    EXPECT_THAT(engine->GetPath(35, 50, 45, 50).ToList(), ElementsAre(Vec3{45, 0, 50}));
}

TEST_F(MapTest, TheVetoMayUnloadTheMapOrSearchItselfDuringASearch) {
    SceneFile file = Meadow();
    file.blocks[18] = {"RoadPoint", 3,
                       Bytes().Int(2, 0, 3000, 5000, 0, 1, 0, 1, 10, 0).Int(1, 5000, 5000, 0, 1, 0, 0, 10, 0, 0, 0)};
    AddMap(1, file);
    Start();
    // A negative value means that no call is due. The counter goes on falling with each tested
    // cell and so passes zero once at most.
    int cellsUntilCall = -1;
    std::function<void()> call;
    Scenes().SetLogicCheck([&](float, float) {
        // The counter drops before the call is made. A nested search therefore sees a negative
        // number and does not call again.
        if (cellsUntilCall-- == 0) {
            call();
        }
        return true;
    });
    Vec3 point;
    PhysicsWorld::Path path;
    // Each entry runs a different search that asks the check for its cells, so that each one is
    // interrupted in its own loop.
    const std::function<void()> searches[] = {[] { Scenes().CanArrive(5, 5); },
                                              [this] { engine->GetPath(35, 50, 40.5f, 50.5f); },
                                              [this] { engine->GetPath(35, 50, 45.5f, 50.5f); },
                                              [this] { engine->GetLimitedAStarPath(35, 50, 45.5f, 50.5f, 500); },
                                              [&] { PhysicsWorld::FindRoadPath(35, 50, 45.5f, 50.5f, path); },
                                              [&] { PhysicsWorld::FindLinePath(35, 50, 45, 50, point); },
                                              [] { LineTestAlgorithm::ConnectedWithBlockLevel(5, 5, 20, 50, 1); }};
    for (const auto& search : searches) {
        // The numbers place the call at the first cell, early, late or beyond the end of a search.
        for (const int cells : {0, 3, 30, 300, 1000}) {
            Enter(1);
            // First a search inside the search, which would spoil any working memory that the two
            // share.
            call = [this] { engine->GetPath(35, 50, 45.5f, 50.5f); };
            cellsUntilCall = cells;
            search();
            // Then the map is unloaded beneath the running search, which has to notice this and
            // end without using the map's data.
            call = [this] { engine->UnloadCurrentScene(); };
            cellsUntilCall = cells;
            search();
            // A short search may test fewer cells than the counter asks for. The map must then
            // still be loaded, so both outcomes are checked.
            const bool wasCalled = cellsUntilCall < 0;
            // Stops a counter that is still running, or the unload could happen during the next
            // load.
            cellsUntilCall = -1;
            EXPECT_EQ(Scenes().GetCurMapManager()->loaded(), !wasCalled);
            EXPECT_EQ(SceneEntity::ms_SENums == 0, wasCalled);
        }
    }
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MapTest, TheStoredCameraLooksAtTheMapFromWhereItWasPlaced) {
    SceneFile file = Meadow();
    file.SetCamera(25, 16, 60, 30);
    AddMap(1, file);
    Start();
    Enter(1);
    LookAt({});
    const runtime::Transform& camera = engine->GetMainCamera()->Transform();
    // The camera stands 16 behind the focus, turned by 30 degrees: 16 * sin 30 = 8 to the left and
    // 16 * cos 30 = 13.86 back.
    EXPECT_LT(runtime::Length(camera.Position() - Vec3{-8, 9, -16 * std::cos(30 * runtime::kDegToRad)}), 0.001f);
    EXPECT_NEAR(camera.Euler().x, 25, 0.01f);
    EXPECT_NEAR(camera.Euler().y, 30, 0.01f);
}

TEST_F(MapTest, ACameraMoveOfThePreviousMapDoesNotGoOnOnTheNextOne) {
    AddMap(1, Meadow());
    AddMap(2, Meadow());
    Start();
    Enter(1);
    const float distance = engine->GetCameraLookAtDistance(), angle = engine->GetCameraLookAtAngle();
    // Both moves are meant to be unfinished when the map changes. The check after two frames
    // proves that the first has begun.
    engine->SetCameraDistance(5, 100);
    RenderSingleton::Inst->SetCameraBiasAndDis({{0, 1, 0}, 3, 70, 0.01f});
    Frames(2);
    EXPECT_NE(engine->GetCameraLookAtDistance(), distance);
    Enter(2);
    Frames(3);
    // The extra frames matter: a move that was merely reset, but not ended, would change the
    // distance again.
    EXPECT_EQ(engine->GetCameraLookAtDistance(), distance);
    EXPECT_EQ(engine->GetCameraLookAtAngle(), angle);
}

TEST_F(MapTest, TheLowestQualityHidesTheGrassAlsoOnTheNextMap) {
    AddMap(1, Meadow());
    AddMap(2, Meadow());
    Start();
    engine->SetEnegineQuality(0);
    Enter(1);
    // At the lowest level the grass is not even created. Raising the level makes up for it on the
    // map that is shown.
    EXPECT_EQ(Node::Find("GrassModels"), nullptr) << "The level was set before there was a map.";
    engine->SetEnegineQuality(1);
    const Node& grass = *Node::Find("GrassModels");
    engine->SetEnegineQuality(0);
    EXPECT_FALSE(grass.Active());
    // The node outlives the change of maps, so the reference stays valid, and it must not be
    // switched on by the grass of the new map.
    Enter(2);
    EXPECT_FALSE(grass.Active());
    engine->SetEnegineQuality(1);
    EXPECT_TRUE(grass.Active());
}

TEST_F(MapTest, AMapThatShowsNothingReportsWhereTheHeroStands) {
    // An empty map of 64 by 64 cells with the hero at x = 80, beyond its edge.
    AddMap(7, SceneFile());
    Start();
    engine->SetVIPObject(ReadyDisplay(kHero, {80, 3}).GetDisplayHandle());
    engine->GoToMap(7, kMiddle);
    FramesUntil([this] { return engine->IsLoaded(7); });
    // The progress stays at 0 and is asked many times, but the two messages may be reported just
    // once.
    for (int call = 0; call < 100; ++call) {
        EXPECT_EQ(engine->GetLoadProgress(true), 0);
    }
    // The first message says that nothing can be seen and asks to check the start position of map
    // 7. The second gives the hero's position and the size of the map.
    EXPECT_THAT(Errors(), ElementsAre("现在坐标什么都看不到 请客户端检查当前地图7的出生坐标",
                                      "大佬 当前MVP坐标为:(80.0, 0.0, 3.0) 地图范围在 w:64 h:64"));
}

TEST_F(MapTest, TheHeroWalksAroundTheWallAndTheCameraFollows) {
    AddMap(1, Meadow());
    Start();
    Enter(1);
    DisplayObjectQz& hero = ReadyDisplay(kHero, {37, 56});
    engine->SetVIPObject(hero.GetDisplayHandle());
    hero.Go({43.5f, 0, 56.5f}, 10, 0);
    Vec3 at;
    for (int frame = 0; frame < 200; ++frame) {
        Frames();
        hero.GetPosValue(at);
        // The wall fills x = 40 to 41 and its gap starts at z = 60. The narrower limits allow for
        // corners that are cut a little.
        EXPECT_FALSE(at.x > 40.3f && at.x < 40.7f && at.z < 59.5f);
    }
    EXPECT_LT(runtime::Length(at - Vec3{43.5f, 0, 56.5f}), 0.01f);
    // At the end of the walk the camera shares the hero's x, as it looks along z.
    EXPECT_NEAR(engine->GetMainCamera()->Transform().Position().x, 43.5f, 0.01f);
}

TEST_F(MapTest, FiguresThatComeAlongStandOnTheGroundOfTheNextMap) {
    AddMap(1, Meadow());
    AddMap(2, Meadow()).fDefaultLevelHeight = 5;
    Start();
    Enter(1);
    const DisplayObjectQz& figure = ReadyDisplay();
    // First up to height 5 and then back to 0, so that a height kept from the map before is
    // noticed in both directions.
    for (const auto& [mapId, height] : {std::pair(2, 5.0f), {1, 0.0f}}) {
        Enter(mapId);
        Frames(2);
        EXPECT_EQ(figure.GetNode()->Transform().Position().y, height);
    }
}

TEST_F(MapTest, TriggersHideAndShowEntitiesAndItemsCanBePicked) {
    SceneFile file = Meadow();
    // One area hides the stone and the fence and shows the hill. Its last object names an entity that does not exist.
    Bytes trigger = Bytes().Int(1).Float(33, 30, 36, 30, 33, 34, 36, 34, 33, 36, 30, 34).Int(4);
    // Each object names a near or a far entity by index, with -1 for none. State 1 hides it while
    // the focus is inside, and state 2 shows it.
    for (const auto& [near, far, state] : {std::tuple(1, -1, 1), {2, -1, 1}, {-1, 0, 2}, {77, -1, 1}}) {
        trigger.Int(near, far).Byte(1).Int(1, 0, 1, 1, 0, 2, state);
    }
    file.blocks[23] = {"EventTrigger", 1, trigger};
    Bytes items = Bytes().Int(2);
    for (const int weight : {5, 9}) {
        // The two items share place and size and differ in weight. The numbers 105 and 109 tell
        // below which one was picked.
        items.Int(100 + weight).Float(1, 2, 3, 0, 0, 0, 1, 32, 0, 32, 2, 2, 2, 0, 0, 0, 1).Int(weight);
    }
    file.blocks[25] = {"InteractiveData", 1, items};
    AddMap(1, file);
    Start();
    Enter(1);

    LookAt({34, 0, 32});
    Frames(2);
    EXPECT_THAT(Shown(), UnorderedElementsAre("0_ground", "3_fgm", "4_msm", "0_hill"));
    LookAt(kMiddle);
    Frames(2);
    // Outside the area the effects are reversed: the stone and the fence are back, and the hill,
    // which the area shows, is hidden.
    EXPECT_THAT(Shown(), UnorderedElementsAre("0_ground", "1_stone", "2_ngm", "3_fgm", "4_msm"));

    const runtime::Value picked =
        engine->RayCastPick(engine->GetMainCamera()->WorldToScreen(kMiddle), eWorldType::eTrueWorld);
    const auto* item = dynamic_cast<InteractiveItem*>(picked.AsObject());
    ASSERT_NE(item, nullptr);
    // Both items are under the pointer, and the one with the greater weight wins.
    EXPECT_EQ(item->m_animationID, 109);
    engine->UnloadCurrentScene();
    // The value must not keep or point to an item of the unloaded map, and the map's pick function
    // has to be withdrawn.
    EXPECT_TRUE(picked.IsNone());
    EXPECT_FALSE(Registry().HasPickFunctions());
}

TEST_F(MapTest, AnEntityStaysHiddenUntilTheLastTriggerAreaIsLeft) {
    SceneFile file = Meadow();
    // Two areas hide the stone. They overlap between x = 33 and x = 34.
    Bytes triggers = Bytes().Int(2);
    for (const float x : {33.0f, 30.0f}) {
        // The areas are 4 wide, from 33 to 37 and from 30 to 34. Corners come first, then the
        // limits in x and z.
        triggers.Float(x, 30, x + 4, 30, x, 34, x + 4, 34, x, x + 4, 30, 34).Int(1, 1, -1).Byte(0).Int(1);
    }
    file.blocks[23] = {"EventTrigger", 1, triggers};
    AddMap(1, file);
    Start();
    Enter(1);
    // The focus goes through the second area, both, the first, the second again and finally
    // neither. Leaving one area in between must not show the stone too early.
    for (const auto& [x, hidden] :
         {std::pair(31.0f, true), {33.5f, true}, {36.0f, true}, {31.0f, true}, {29.0f, false}}) {
        LookAt({x, 0, 32});
        Frames(2);
        EXPECT_EQ(testing::Value(Shown(), Contains("1_stone")), !hidden) << x;
    }
}

TEST_F(MapTest, ATriggerAreaInACornerShowsItsEntityOnlyWhileTheFocusIsInside) {
    SceneFile file = Meadow();
    file.blocks[23] = {
        "EventTrigger", 1,
        Bytes().Int(1).Float(0, 0, 2, 0, 0, 2, 2, 2, 0, 2, 0, 2).Int(1, -1, 0).Byte(0).Int(2)};  // the hill
    // The glow is a post effect that maps cannot set.
    file.blocks[30] = {"PostEffect", 1, Bytes().Int(1, 0, 11, 1).Text("Power").Float(1)};
    AddMap(1, file);
    Start();
    Enter(1);
    // The unusable effect is reported once and does not keep the rest of the map from loading.
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("post effect that cannot be used: 11")));
    // The same value is used for x and z: far outside, in the middle of the corner area, and one
    // unit beyond its edge at 2.
    for (const auto& [x, shown] : {std::pair(32.0f, false), {1.0f, true}, {3.0f, false}}) {
        LookAt({x, 0, x});
        Frames(2);
        EXPECT_EQ(testing::Value(Shown(), Contains("0_hill")), shown) << x;
    }
}

TEST_F(MapTest, SceneLightsReachPlainAndMergedModelsAlsoAfterTheyHaveBeenStreamedInAgain) {
    SceneFile file = Meadow();
    // Both entities get the first light map, so the stone and the fence are drawn with
    // light-mapped materials here.
    file.entities[1].lightMap = file.entities[2].lightMap = 0;
    AddMap(1, file);
    Start();
    Enter(1);
    LookAt({500, 0, 500});
    Frames(3);
    // Empties the cache while the entities are out of view. Otherwise the old stone would return,
    // with its link to the lights already made.
    engine->OnLowMemoryCallback();  // The stone comes back as a new instance.
    LookAt(kMiddle);
    FramesUntil([] { return testing::Value(Shown(), testing::IsSupersetOf({"1_stone", "2_ngm"})); });
    EXPECT_NE(Node::Find("2_ngm")->Get<runtime::Renderer>()->SharedMaterial()->MainTexture(), nullptr);

    const auto lampColor = [](const char* name) {
        return Node::Find(name)->Get<runtime::Renderer>()->SharedMaterial()->Vector(runtime::Shader::Id("_maskColor"));
    };
    // The lamp has a range of 5 and stands at one entity at a time, so the colour must follow the
    // lamp's arrival and removal for each kind of model.
    for (const auto& [name, position] : {std::pair("1_stone", Vec3{27, 0, 30}), {"2_ngm", Vec3{32, 0, 38}}}) {
        SCENE_LIGHT_DATA lamp{
            ._worldPos = position, ._color = {1, 0, 0, 1}, ._pos = {position.x, position.y, position.z, 5}};
        SCENE_LIGHT_GLOBAL_DATA::SetData(lamp);
        Frames();
        EXPECT_EQ(lampColor(name), lamp._color) << name;
        SCENE_LIGHT_GLOBAL_DATA::RemoveData(lamp);
        Frames();
        EXPECT_EQ(lampColor(name), runtime::Vec4{}) << name;
    }
}

TEST_F(MapTest, AToolCanMakeAModelReactToSceneLightsByItsShaders) {
    Start();
    Node& model = *Node::Create("model");
    const auto addPart = [&](const char* shader) {
        auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find(shader));
        // An unusual queue, to show that changing the shader leaves the drawing order of the
        // material alone.
        material->SetQueue(2450);
        auto* part = Node::Create(shader, &model)->Add<runtime::MeshRenderer>();
        part->SetSharedMaterial(material);
        return part;
    };
    const runtime::Renderer& wall = *addPart("Mobile/Diffuse");
    const runtime::Renderer& label = *addPart("Sky");
    SceneLightInnerChecker checker;
    checker.StartWithDevelop(model);
    // The plain shader is replaced by the one that knows the lamp's colour. The sky shader has no
    // such counterpart and stays.
    EXPECT_EQ(wall.SharedMaterial()->Shader(), ShaderManager::Inst->GetShader(kLitShader));
    EXPECT_EQ(wall.SharedMaterial()->Queue(), 2450);
    EXPECT_EQ(label.SharedMaterial()->Shader(), runtime::Shader::Find("Sky"));

    SCENE_LIGHT_DATA lamp{._worldPos = {}, ._color = {1, 0, 0, 1}, ._pos = {0, 0, 0, 5}};
    SCENE_LIGHT_GLOBAL_DATA::SetData(lamp);
    // No map entity owns this model, so the test itself has to run the update that a lamp needs to
    // take effect.
    checker.Update();
    EXPECT_EQ(wall.SharedMaterial()->Vector(runtime::Shader::Id("_maskColor")), lamp._color);
    SCENE_LIGHT_GLOBAL_DATA::RemoveData(lamp);
}

TEST_F(MapTest, AReusedModelLosesTheLightMapAndTheSceneLightOfItsFormerEntity) {
    SceneFile lit = Meadow();
    // The stone has a light map on the first map and none on the second, while the model is the
    // same.
    lit.entities[1].lightMap = 0;
    AddMap(1, lit);
    AddMap(2, Meadow());
    Start();
    Enter(1);
    SCENE_LIGHT_DATA lamp{._worldPos = {27, 0, 30}, ._color = {1, 0, 0, 1}, ._pos = {27, 0, 30, 5}};
    SCENE_LIGHT_GLOBAL_DATA::SetData(lamp);
    Frames();
    const runtime::Ref<Node> stone = Node::Find("1_stone");
    const runtime::Material& material = *stone->Get<runtime::Renderer>()->SharedMaterial();
    const int32_t lightMap = runtime::Shader::Id("_LightMap"), lampColor = runtime::Shader::Id("_maskColor");
    EXPECT_NE(material.GetTexture(lightMap), nullptr);
    EXPECT_EQ(material.Vector(lampColor), lamp._color);

    Enter(2);
    // The lamp is taken away after the change, when the stone already belongs to its new entity.
    SCENE_LIGHT_GLOBAL_DATA::RemoveData(lamp);
    // The test means something only if the same node is in use again, so it stops here when a new
    // one was made.
    ASSERT_EQ(stone, Node::Find("1_stone"));
    EXPECT_EQ(material.GetTexture(lightMap), nullptr);
    EXPECT_EQ(material.Vector(lampColor), runtime::Vec4{});
}

TEST_F(MapTest, DevelopmentModeSwitchesThePointLightsOnAndFindsMergedTexturesByName) {
    SceneFile file = Meadow();
    // Colour, brightness 2, range 7 and position. This colour has blue in its lowest byte, so
    // 0xFF0000FF is blue here.
    file.blocks[21] = {"PointLightSet", 1, Bytes().Int(1, 0xFF0000FF).Float(2).Int(-1, 1, 1, 1).Float(7, 30, 3, 32)};
    AddMap(1, file);
    Start();
    const runtime::Light& lamp = *LightSingleton::Inst->GetPointLight(0);
    Enter(1);
    // Outside development mode the lamp of the file stays off, although the map has been loaded.
    EXPECT_FALSE(lamp.GetNode().Active());
    engine->UnloadCurrentScene();

    // The mode is switched while no map is shown, as the lamps are set up on the way into a map.
    const runtime::ScopedAssign<bool> development(GlobalConfig::s_UseDevelop, true);
    Enter(1);
    EXPECT_TRUE(lamp.GetNode().Active());
    EXPECT_EQ(lamp.Transform().Position(), (Vec3{30, 3, 32}));
    EXPECT_EQ(std::tuple(lamp.range, lamp.intensity, lamp.color), std::tuple(7, 2, runtime::Color{0, 0, 1, 1}));
    EXPECT_THAT(Shown(), testing::IsSupersetOf({"1_stone", "2_ngm", "3_fgm", "4_msm"}));
    engine->UnloadCurrentScene();
    EXPECT_FALSE(lamp.GetNode().Active());
}

TEST_F(MapTest, AMapThatIsEnteredBeforeItsExtraPackAppearsWhenThePackArrives) {
    AddMap(1, Meadow());
    Start();
    // The map's own configuration moves too, so the first attempt fails before any entity is
    // known.
    MoveToExtraPack({kFirstConfig + 1, kStone});
    engine->GoToMap(1, kMiddle);
    FramesUntil([this] { return !Errors().empty(); });
    Frames(5);
    EXPECT_FALSE(Scenes().IsCurActiveSceneLoaded());
    InstallExtraPack();
    // The map is not requested again. The arrival of the pack alone has to bring it in.
    FramesUntil([this] { return engine->GetLoadProgress(true) >= 1; });
    EXPECT_THAT(Shown(), testing::Contains("1_stone"));
}

TEST_F(MapTest, ModelsAndTexturesOfTheExtraPackAppearOnTheMapWhenThePackArrives) {
    AddMap(1, Meadow());
    Start();
    const runtime::Ref pink = runtime::Make<runtime::Texture2D>(2, 2);
    // A marked replacement for missing textures. The merged models must not keep it once the real
    // texture has arrived.
    ErrorTextures::SetErrorTex(GlobalConfig::s_PINKERROR, pink.Get());
    MoveToExtraPack({kStone, kPlank, kLightMap, kBlade});
    Enter(1);
    Frames(5);
    // The entities whose files are in the pack are absent, while the ground and the hill are shown
    // already.
    EXPECT_THAT(Shown(), ElementsAre("0_ground", "0_hill"));
    InstallExtraPack();
    // The grass is no entity and is missing from the list, so its node is awaited separately.
    FramesUntil([] { return Shown().size() == 6 && Node::Find("Grass_0_0") != nullptr; });

    const auto textureOf = [](const char* entity, const char* property) {
        const runtime::Material* material = Node::Find(entity)->GetBelow<runtime::Renderer>()->SharedMaterial();
        return material->GetTexture(runtime::Shader::Id(property))->Name();
    };
    EXPECT_EQ(textureOf("2_ngm", "_MainTex"), "plank");
    // The ground was shown before the pack came, so its light map has to be put in afterwards.
    EXPECT_EQ(textureOf("0_ground", "_LightMap"), "light");
}

TEST_F(MapTest, AHeadLightLightsTheGroundAroundItsDisplay) {
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({320, 180, "", false}));
    SceneFile file = Meadow();
    file.SetHeadLight(0xFF0000FF, 4, {0, 2, 0});
    AddMap(1, file);
    Start();
    Enter(1);
    const uint32_t hero = ReadyDisplay(kHero, {34, 32}).GetDisplayHandle();
    // Renders anew on each call, since the values compared belong to different states of the
    // light.
    const auto blueAt = [&](Vec3 point) {
        runtime::Camera& camera = *engine->GetMainCamera();
        camera.Render();
        const Vec3 screen = camera.WorldToScreen(point);
        return int{runtime::GraphicsDevice::Current()
                       .Read(nullptr, static_cast<int>(screen.x), static_cast<int>(screen.y), 1, 1)
                       .At(0, 0)[2]};
    };
    // The light hangs 2 above the display at z = 32. The near point is 2.5 away, the far one more
    // than 8 and so beyond the range of 4.
    constexpr Vec3 kNear{34, 0, 30.5f}, kFar{34, 0, 24};
    const int nearBefore = blueAt(kNear), farBefore = blueAt(kFar);

    engine->SetHeadLight(hero, true);
    Frames(3);
    // The ground reflects 0.3 of the blue, and the light fades evenly to zero at 4: 0.3 * 255 *
    // 0.375 is a rise of about 29.
    EXPECT_NEAR(blueAt(kNear) - nearBefore, 0.3f * 255 * (1 - 2.5f / 4), 4);  // The light is 2.5 units away.
    EXPECT_EQ(blueAt(kFar), farBefore);

    DisplayObjectQz& display = *Registry().GetDisplayObject(hero);
    // The light belongs to its display: it goes out when the display is hidden and returns with
    // it, without being set again.
    for (const bool shown : {false, true}) {
        display.SetShow(shown);
        Frames(3);
        EXPECT_EQ(blueAt(kNear) > nearBefore, shown);
    }
    engine->SetHeadLight(hero, false);
    Frames(3);
    EXPECT_EQ(blueAt(kNear), nearBefore);
    StopEngine();
}

TEST_F(MapTest, ATileShowsItsPartOfTheOverviewUntilItsOwnTextureHasLoaded) {
    Start();
    const auto create = [](eObjectType kind, int resID, int side, Vec3 position) {
        auto info = Take<ObjectBaseInfo>();
        info->m_eObjectType = kind;
        info->m_uResID = resID;
        // Width and height share one number, the upper and the lower 16 bits.
        info->m_uUserData1 = side << 16 | side;
        info->m_vPos = position;
        return Registry()._GetObject(Registry()._CreateBaseObject({}, std::move(info)), true);
    };
    auto& terrain = dynamic_cast<TerrainObject&>(*create(eObjectType::eTerrainObject, kLightMap, 64, {}));
    FramesUntil([&] { return terrain.IsInited(); });
    terrain.SetHalfWH(10, 5);
    // A window 20 wide around x = 60 would pass the edge at 64, so its centre is moved to 54 and
    // its left edge to 44.
    terrain.OnFoucsChange(60, 20);
    Vec3 corner;
    runtime::Rect window;
    EXPECT_TRUE(terrain.MouseToWorldPos(0, static_cast<float>(RenderConfig::Height), corner, window));
    // The window starts at its upper edge 25 and has a negative height, so its lower edge is at
    // 15, the z of the corner.
    EXPECT_EQ(window, (runtime::Rect{44, 25, 20, -10}));
    EXPECT_EQ(corner, (Vec3{44, 0, 15}));

    ObjectWrapper& tile = *create(eObjectType::eSceneObject, kPlank, 16, {32, 0, 16});
    const runtime::Ref<runtime::Material> material = tile.GetObject()->Get<runtime::Renderer>()->SharedMaterial();
    const int32_t part = runtime::Shader::Id("_MainTex_ST");
    // The tile covers 16 of the 64 units on each axis, a scale of 0.25. Its corner (32, 16) gives
    // the offsets 0.5 and 0.25.
    EXPECT_EQ(material->Vector(part), (runtime::Vec4{0.25f, 0.25f, 0.5f, 0.25f}));
    const runtime::Texture* overview = material->MainTexture();
    FramesUntil([&] { return tile.IsInited(); });
    // With its own texture the tile shows all of it, so scale and offset must go back to 1 and 0.
    EXPECT_EQ(material->Vector(part), (runtime::Vec4{1, 1, 0, 0}));
    EXPECT_NE(material->MainTexture(), overview);
    const runtime::ScopedAssign<float> halfWidth(Map::s_fHalfW, 10), halfHeight(Map::s_fHalfH, 5);
    dynamic_cast<SceneObject&>(tile).OnFoucsChange(27, 11);
    const runtime::Vec4 offset = material->Vector(runtime::Shader::Id("_PosOffset"));
    // The distance from the focus to the tile's corner, in halves of the view: (32 - 27) / 10 =
    // 0.5, and (16 - 11) / 5 = 1 with its sign turned.
    EXPECT_EQ((runtime::Vec2{offset.x, offset.y}), (runtime::Vec2{0.5f, -1}));
    Registry()._DeleteObject(tile.GetObjectHandle(), true, false);
    // The material belongs to the tile and has to be destroyed with it, which empties the
    // reference.
    EXPECT_FALSE(material);
}

}  // namespace
