// 2D maps through the whole engine: loading, streaming, drawing, walking, changing, and the sprites added at run time.

#include <gmock/gmock.h>

#include <thread>

#include "kernel/core/EngineErrors.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "scene/world2d/Map2D.h"
#include "scene/world2d/MapStrategy2D.h"
#include "scene/world2d/SceneSingleton2D.h"
#include "scene/world2d/merged/SceneMergedManager.h"
#include "tests/support/MapFixture.h"
#include "tests/support/SceneWriter2D.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Map2DTest : public MapFixture {
protected:
    static constexpr int kChecks = 40000021, kDusk = 40000022;
    // Alpha is in the highest byte and red in the lowest, so 0xFF0000FF is an opaque red.
    static constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000, kWhite = 0xFFFFFFFF;
    static constexpr uint32_t kDark = 0xFF000000, kYellow = 0xFF00FFFF, kCyan = 0xFFFFFF00;

    Map2DTest() {
        GlobalConfig::s_GameType = 0;
        // The four quarters differ, so a wrong flip, turn or part of the texture shows up as a
        // wrong colour. Red is at the lower left, green at the lower right, blue at the upper
        // left.
        AddTexture(kChecks, "checks",
                   [](float u, float v) { return v < 0.5f ? (u < 0.5f ? kRed : kGreen) : (u < 0.5f ? kBlue : kDark); });
        AddTexture(kDusk, "dusk", [](float, float v) { return v < 0.5f ? kYellow : kCyan; });
    }

    /// The tiles are 4 units wide. From (32, 32) all entities but the last are in view. A wall at x = 40 has its only
    /// gap at y = 60 and above.
    static SceneFile2D Field() {
        SceneFile2D file{
            .entities = {{.resID = kSword, .kind = 11, .position = {34, 34}, .layer = 4, .isStatic = false},
                         {.resID = kChecks, .position = {30, 30}, .size = {4, 4}},
                         {.resID = kChecks, .position = {2, 2}, .size = {4, 4}}}};
        file.SetCut(32, 8);
        file.SetBackground({.resID = kDusk, .kind = PlacedEntity2D::kBackground, .layer = 0});
        file.SetGrid([](int x, int y) { return x == 40 && y < 60; });
        return file;
    }
    MAPCSV_STRUCT& Add(int mapId, const SceneFile2D& file) {
        MAPCSV_STRUCT& row = AddMap(mapId, file);
        // A row needs a terrain resource: with 0 the map is refused, as the test of bad rows
        // shows.
        row.uTerrainResID = kChecks;
        return row;
    }
    void Start2D(bool withScreen = false) {
        if (withScreen) {
            // A screen of 1280 by 640 shows 20 by 10 units of the map, which makes 64 pixels a
            // unit. The expected camera limits and pixel positions below follow from this.
            runtime::GraphicsDevice::Install(runtime::MakeGlDevice({1280, 640, "", false}));
        }
        Start();
        ShaderManager::Inst->m_mats[30402] = runtime::Shader::Register("test/backdrop", *FindShaderLook(30402));
        ShaderManager::Inst->m_mats[50001] = runtime::Shader::Register("test/merged", *FindShaderLook(50001));
    }
    void Visit(int mapId) {
        // A map counts as loaded before everything in view must have arrived, so the move to the
        // same point adds the wait for the entities.
        engine->GoToMap(mapId, {32, 32, 0});
        FramesUntil([&] { return engine->IsLoaded(mapId); });
        MoveTo(32, 32);
    }
    /// Runs frames until everything near the point has loaded.
    void MoveTo(float x, float y) {
        Registry().SetCameraLookAt({x, y, 0});
        // The progress may still be complete for the place just left. A few frames let the new
        // point take effect before the wait begins.
        Frames(4);
        FramesUntil([this] { return engine->GetLoadProgress(true) >= 1; });
    }
    /// While a map is shown, the count of open bundles would depend on the time since its textures were loaded.
    std::map<std::string, int64_t> CensusWithoutMap() {
        engine->UnloadCurrentScene();
        return Census();
    }

    static Map2D& ActiveMap() { return *SceneSingleton2D::Inst2D()->Maps2D().ActiveMap(); }
    // The index is the position in the file's entity list: in Field, 0 is the object, 1 the tile
    // near the middle and 2 the tile in the corner.
    static SceneEntity2D& Entity(int index) { return ActiveMap().Strategy()->Entities()[index]; }
    // Works just while the entity is streamed in, because m_entity is empty outside the view.
    static Node& NodeOf(int index) { return *Entity(index).m_entity->GetObject(); }
    static Vec3 CameraPosition() { return runtime::Camera::Main()->Transform().Position(); }
    /// As ABGR.
    static uint32_t SeenAt(float x, float y) {
        const Vec3 pixel = runtime::Camera::Main()->WorldToScreen({x, y, 0});
        // A null texture stands for the screen. The frame must have been drawn before, since this
        // reads what is there and renders nothing.
        const runtime::Image image = runtime::GraphicsDevice::Current().Read(nullptr, int(pixel.x), int(pixel.y), 1, 1);
        uint32_t color = 0;
        std::memcpy(&color, image.At(0, 0), sizeof color);
        // The alpha on the screen is of no interest, so it is forced to opaque to match the
        // constants.
        return color | kDark;
    }
    // Borrowed from the sprite of the near tile, so a map made by Field must be shown and that
    // tile must be loaded.
    static runtime::Texture& Checks() {
        return dynamic_cast<runtime::Texture&>(*NodeOf(1).Get<runtime::SpriteRenderer>()->Sprite()->texture);
    }
};

TEST_F(Map2DTest, DrawsTheBackgroundTilesAndObjectsByLayer) {
    Add(1, Field());
    Start2D(true);
    Visit(1);
    Frames();
    // A tile's position is its lower left corner. This one spans 30 to 34 on both axes, and its
    // quarters meet at (32, 32).
    EXPECT_EQ(SeenAt(31, 31), kRed);
    EXPECT_EQ(SeenAt(33, 31), kGreen);
    EXPECT_EQ(SeenAt(31, 33), kBlue);
    EXPECT_EQ(SeenAt(32.5f, 32.5f), kDark);
    EXPECT_EQ(SeenAt(33.5f, 33.5f), kWhite) << "the object over the tile";
    // The view around (32, 32) runs from (22, 27) to (42, 37), so this point and the next lie just
    // inside two opposite corners.
    EXPECT_EQ(SeenAt(22.1f, 27.1f), kYellow) << "The background fills the view.";
    EXPECT_EQ(SeenAt(41.9f, 36.9f), kCyan);
    EXPECT_EQ(NodeOf(0).Parent()->Path(), "SceneObjects/TopMost");

    Entity(1).SetNeedShow(false);
    Frames();
    // The point is below the middle of the view at y = 32, where the lower, yellow half of the
    // background shows through.
    EXPECT_EQ(SeenAt(31, 31), kYellow);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Map2DTest, TilesStayVisibleWhileCharactersAreHidden) {
    Add(1, Field());
    Start2D(true);
    Visit(1);
    engine->DisableMonsterRendering();
    Frames();
    EXPECT_EQ(SeenAt(31, 31), kRed);
    EXPECT_EQ(SeenAt(22.1f, 27.1f), kYellow) << "the background";
}

TEST_F(Map2DTest, StreamsEntitiesAndKeepsTheViewOnTheMap) {
    Add(1, Field());
    Start2D(true);
    Visit(1);
    EXPECT_FALSE(Entity(2).m_entity);
    // The handle, unlike a pointer, can still be looked up after the object is gone.
    const uint32_t handle = Entity(0).m_entity->GetObjectHandle();
    Frames(3);
    EXPECT_EQ(Registry()._GetObject(handle, false), Entity(0).m_entity.Get());
    const int32_t tileNode = NodeOf(1).Id();

    // Hidden before it is streamed out, so that its return below shows whether the entity
    // remembers its state without an object.
    Entity(1).SetNeedShow(false);
    MoveTo(0, 0);
    // A focus in the corner would show space beyond the map. The camera is held half a view, 10 by
    // 5 units, away from the edges.
    EXPECT_NEAR(CameraPosition().x, 10, 0.001) << "half the view, without any resize";
    EXPECT_NEAR(CameraPosition().y, 5, 0.001);
    EXPECT_LT(runtime::Length(Scenes().GetFocus() - Vec3{10, 0, 5}), 0.001) << "The weather follows it.";
    EXPECT_EQ(Registry()._GetObject(handle, false), nullptr);
    EXPECT_EQ(NodeOf(2).Id(), tileNode) << "The cached tile is used again.";
    EXPECT_EQ(SeenAt(3, 3), kRed);
    Vec3 corner;
    runtime::Rect unused;
    // Pixel (1280, 0) is the lower right corner of the screen. With the view held at the map's
    // corner, that is x = 20 and y = 0.
    ASSERT_TRUE(engine->RayMap(1280, 0, corner, unused));
    EXPECT_LT(runtime::Length(corner - Vec3{20, 0, 0}), 0.001);

    MoveTo(32, 32);
    EXPECT_FALSE(Entity(1).m_entity->IsNeedShow());

    // Assigning the height to itself changes nothing now. It restores the value at the end of the
    // test, after the call below may have changed it.
    const runtime::ScopedAssign<float> distance(RenderConfig::CameraHeight, RenderConfig::CameraHeight);
    engine->SetCameraDistance(10, 0.1f);
    MoveTo(0, 0);
    Frames(10);
    // The distance 10 makes the view 40 by 20 units, and the limits move to 20 and 10 with it.
    EXPECT_NEAR(CameraPosition().x, 20, 0.001) << "half the wider view";
    EXPECT_NEAR(CameraPosition().y, 10, 0.001);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Map2DTest, AShakeThatEndsBetweenTwoMapsLeavesTheViewCentred) {
    Add(1, Field());
    Start2D();
    Visit(1);
    // The offset is set while the first map is shown and taken back while there is none. A map
    // that remembered the old offset would put the second view off its centre.
    PhysicsWorld::SetWorldFocusOffset(3, 2, 0);
    engine->UnloadCurrentScene();
    PhysicsWorld::SetWorldFocusOffset(0, 0, 0);
    Visit(1);
    EXPECT_NEAR(CameraPosition().x, 32, 0.001);
    EXPECT_NEAR(CameraPosition().y, 32, 0.001);
}

TEST_F(Map2DTest, AMapThatLoadsDuringACutSceneSetsTheViewOfTheGameAfterwards) {
    Add(1, Field());
    Start2D();
    RenderSingleton& render = *RenderSingleton::Inst;
    runtime::Camera& camera = *render.GetMainCamera();
    render.LendMainCamera();
    camera.orthographicSize = 2;
    // The map loads while the camera is lent out. Its own view size must wait and not overwrite
    // the 2 that the borrower has set.
    Visit(1);
    EXPECT_EQ(camera.orthographicSize, 2);
    render.ReturnMainCamera();
    EXPECT_EQ(camera.orthographicSize, RenderConfig::DefaultCameraOrthoSize);
}

TEST_F(Map2DTest, ObjectsTakeAllAnglesAndAppearAfterTheirDelay) {
    // A 2D object still takes the angles around x and y. The delay holds it back after the map is
    // loaded, so it exists but is inactive at first.
    Add(1, {.entities = {{.resID = kSword, .kind = 11, .position = {32, 32}, .rotation = {10, 20, 30}, .delay = 500}}});
    Start2D();
    Visit(1);
    EXPECT_EQ(NodeOf(0).Transform().LocalEuler(), (Vec3{10, 20, 30}));
    EXPECT_FALSE(NodeOf(0).Active());
    FramesUntil([] { return NodeOf(0).Active(); });
}

TEST_F(Map2DTest, BadRowsAndEntitiesAreReportedAndDoNotStallTheLoad) {
    Add(1, Field()).uTerrainResID = 0;
    // In order: no resource, an unknown resource, an unsupported kind, a model with the default
    // kind, and a texture used as an object. Visit returns only if none of them holds up the
    // progress.
    Add(2, {.entities = {{.name = "nameless", .position = {32, 32}},
                         {.resID = 40009999, .position = {32, 32}},
                         {.resID = kSword, .kind = 7, .position = {32, 32}},
                         {.resID = kSword, .position = {32, 32}},
                         {.resID = kChecks, .kind = 11, .position = {32, 32}}}});
    Start2D();
    // Map 1 is refused, so waiting for it with Visit would not end.
    engine->Go(1);
    Frames(2);
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("LoadScene--1")));
    Visit(2);
    EXPECT_THAT(Errors(), Contains(HasSubstr("Can not find resource by name: nameless")));
    EXPECT_THAT(log.Lines(), Contains(testing::Field(&runtime::LogLine::text, HasSubstr("CreateEntity Fail index:2"))));
}

TEST_F(Map2DTest, AHundredChangesLeaveNothingBehind) {
    Add(1, Field());
    Add(2, Field());
    Start2D();
    Visit(1);
    Visit(2);
    // Both maps are visited before the count, so that whatever stays cached after a first visit is
    // part of the reference.
    const auto afterTheSecond = CensusWithoutMap();

    for (int change = 0; change < 100; ++change) {
        engine->Go(1 + change % 2);
        // The number of frames grows from 0 to 16, so that the changes hit a load at different
        // stages. Yielding gives loader threads a chance to run in between.
        for (int frame = 0; frame < change / 6; ++frame) {
            Frames();
            std::this_thread::yield();
        }
        if (change % 3 == 1) {
            Scenes().UnloadSceneByID(Scenes().GetCurTerrainID());
            // The layer must exist exactly as long as the map manager counts as loaded, also when
            // the unload hits a load that is under way.
            EXPECT_EQ(SceneSingleton2D::Inst2D()->Layer() != nullptr, Scenes().GetCurMapManager()->loaded());
        }
    }
    // The same two visits in the same order as before make the two counts comparable.
    Visit(1);
    Visit(2);
    EXPECT_EQ(CensusWithoutMap(), afterTheSecond);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Map2DTest, AListenerMayUnloadTheMapThatHasJustBeenBuilt) {
    Add(1, Field());
    Start2D();
    // The unload runs inside the notification of the map being built. The rest of that step and
    // the following frames must not touch what has been taken down.
    engine->AddOnSceneInitCallback([this] { engine->UnloadCurrentScene(); });
    engine->Go(1);
    FramesUntil([] { return Scenes().GetCurTerrainID() == 0; });
    Frames(3);
    EXPECT_EQ(Node::Find("SceneObjects"), nullptr);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Map2DTest, AnswersTheWorldQueries) {
    SceneFile2D file = Field();
    // One block with the number 7 and four ranges of a single cell each. A cell is x + 64 * y, so
    // 3880 is (40, 60), and the others are the rows 61 to 63 above it.
    file.blocks[15] = {"DynamicBlock", 1,
                       Bytes().Int(1, 7, 4, 3880, 3880, 3944, 3944, 4008, 4008, 4072, 4072)};  // the gap
    Add(1, file);
    Start2D();
    SceneSingleton2D& scenes = *SceneSingleton2D::Inst2D();
    // Without a map there is no cell to mark, so the call must have no effect.
    scenes.SetTransparent(3, 4, true);
    EXPECT_FALSE(scenes.GetTransparent(3, 4));
    // The check forbids the strip from x = 50 to 51. It is set before the map is loaded and has to
    // apply to it all the same.
    scenes.SetLogicCheck([](float x, float) { return x < 50 || x > 51; });
    Visit(1);
    const auto path = [this](float x0, float y0, float x1, float y1) {
        return engine->GetPath(x0, y0, x1, y1).ToList();
    };

    // Fractions are cut off: (3.9, 4.1) lies in the cell (3, 4).
    scenes.SetTransparent(3.9f, 4.1f, true);
    EXPECT_TRUE(scenes.GetTransparent(3, 4));
    EXPECT_FALSE(scenes.CanArriveXY(40.5f, -3)) << "clamped to the edge";
    EXPECT_FALSE(scenes.CanArriveXY(50.5f, 5)) << "the veto";
    Vec3 last;
    // 2D maps have no line search. The static query answers with false, while the direct call
    // raises an error.
    EXPECT_FALSE(PhysicsWorld::s_GetLinePath(1, 1, 2, 2, last));
    EXPECT_THROW(scenes.FindLinePath(1, 1, 2, 2, last), AbstractMethodError);

    EXPECT_THAT(path(5, 5, 20.5f, 5.5f), ElementsAre(Vec3{20.5f, 5.5f, 0}));
    // A start that equals the target and a target beyond the edge at 64 both give an empty path.
    EXPECT_THAT(path(5, 5, 5, 5), IsEmpty());
    EXPECT_THAT(path(5, 5, 64.1f, 5), IsEmpty());
    // The cheapest points lie between the start and the target, and the first one found is nearest to the target.
    EXPECT_EQ(ActiveMap().GetNearGrid(ActiveMap(), 32.5f, 5.5f, 40.5f, 5.5f), (Vec3{39.5f, 5.5f, 0}));
    // The wall fills the whole column between the two points, so no free cell lies on the way and
    // the start comes back.
    EXPECT_EQ(ActiveMap().GetNearGrid(ActiveMap(), 40.5f, 5, 40.5f, 9), (Vec3{40.5f, 5, 0}));
    // A target that is absurdly far outside must neither overflow the cell numbers nor keep the
    // search busy. The start is the answer again.
    EXPECT_EQ(ActiveMap().GetNearGrid(ActiveMap(), 5, 5, 40.5f, -1e30f), (Vec3{5, 5, 0}));
    EXPECT_THAT(path(32.5f, 5.5f, 40.5f, 5.5f), ElementsAre(Vec3{32, 5, 0}, Vec3{39, 5, 0})) << "into the wall";
    EXPECT_THAT(path(35, 50, 45.5f, 50.5f), Contains(testing::Field(&Vec3::y, testing::Ge(60))));

    // 2D maps choose a block by its index in the file, 0 here, and not by its number 7. With the
    // gap closed there is no way across.
    engine->UseDynamicBlock(0);
    EXPECT_THAT(path(35, 50, 45.5f, 50.5f), IsEmpty());
    const runtime::ScopedAssign<bool> follower(GlobalConfig::s_OpenFollowerScene, true);
    // In this mode the target is returned as it is, even though the wall is closed.
    EXPECT_THAT(path(35, 50, 45.5f, 50.5f), ElementsAre(Vec3{45.5f, 50.5f, 0}));
}

TEST_F(Map2DTest, ASmoothedPathStillLeadsAroundADynamicBlock) {
    SceneFile2D file = Field();
    file.SetGrid([](int x, int y) { return x == 40 && y != 30 && y < 60; });  // a gate at y = 30, and the gap
    // The block is the single cell of the gate, (40, 30).
    file.blocks[15] = {"DynamicBlock", 1, Bytes().Int(1, 7, 1, 30 * 64 + 40, 30 * 64 + 40)};
    Add(1, file);
    Start2D();
    Visit(1);
    const auto path = [this] { return engine->GetPath(35.5f, 30.5f, 45.5f, 30.5f).ToList(); };
    EXPECT_THAT(path(), ElementsAre(Vec3{45.5f, 30.5f, 0}));
    engine->UseDynamicBlock(0);
    // Smoothing replaces corners by straight lines. If it ignored the block, it would pull the
    // detour straight through the closed gate.
    EXPECT_THAT(path(), Contains(testing::Field(&Vec3::y, testing::Ge(60))));
    engine->ClearDynamicBlock();
    EXPECT_THAT(path(), ElementsAre(Vec3{45.5f, 30.5f, 0}));
}

TEST_F(Map2DTest, LongRoutesFollowOpenRoadsAndOthersTheGrid) {
    // Four road points in a row at x = 10, each serving ten rows of cells. None serves the rows from 40 on.
    Bytes roads = Bytes().Int(4);
    for (int point = 0; point < 4; ++point) {
        // Coordinates are in hundredths, so the points are at y = 5, 15, 25 and 35. Each but the
        // last has one link, to the next point.
        roads.Int(1000, 500 + 1000 * point, 0, point < 3);
        if (point < 3) {
            roads.Int(point + 1, 10, 0);
        }
    }
    SceneFile2D file;
    file.blocks[8] = {"RoadPoint", 1, roads.Int(0, 0)};
    file.blocks[14] = {"PathPointMap", 1,
                       Bytes().Int(1, 5).Short(640).Short(0).Short(1 << 8).Short(2 << 8).Short(3 << 8).Short(255 << 8)};
    // A gate on the road at y = 20, and a ring around the road point at y = 15.
    const auto cell = [](int x, int y) { return x + 64 * y; };
    // The second block is the ring: a row of three cells below the point, one cell on either side
    // and three cells above.
    file.blocks[15] = {"DynamicBlock", 1,
                       Bytes()
                           .Int(2, 7, 1, cell(10, 20), cell(10, 20))
                           .Int(8, 4, cell(9, 14), cell(11, 14), cell(9, 15), cell(9, 15), cell(11, 15), cell(11, 15))
                           .Int(cell(9, 16), cell(11, 16))};
    Add(1, file);
    Start2D();
    Visit(1);
    // Smoothing is off at first, so that the points of the road stay visible in the result.
    const runtime::ScopedAssign<bool> unsmoothed(GlobalConfig::s_OptimizePath, false);

    Map::Path path;
    // Row 45 is served by no road point, so the road search finds nothing.
    EXPECT_FALSE(Scenes().FindRoadPath(2, 7, 2, 45, path));
    // From the first point to the third is too short for the road. The path comes from the grid
    // and holds just the start and the end.
    EXPECT_TRUE(Scenes().FindRoadPath(2, 7, 2, 25, path));
    EXPECT_THAT(path.ToList(), ElementsAre(Vec3{2, 7, 0}, Vec3{2, 25, 0}));
    path.Clear();
    // The target is served by the fourth point, which is far enough for the road. The path joins
    // it at the second point, leaves it at the third and skips the outer two.
    EXPECT_TRUE(Scenes().FindRoadPath(2, 7, 2, 33, path));
    EXPECT_THAT(path.ToList(), ElementsAre(Vec3{10, 15, 0}, Vec3{10, 15, 0}, Vec3{10, 25, 0}, Vec3{2, 33, 0}));
    // A closed gate on the way or a ring around a point rules the road out, and the grid has to
    // answer instead.
    for (const int closed : {0, 1}) {
        engine->UseDynamicBlock(closed);
        path.Clear();
        EXPECT_TRUE(Scenes().FindRoadPath(2, 7, 2, 33, path));
        EXPECT_THAT(path.ToList(), ElementsAre(Vec3{2, 7, 0}, Vec3{2, 33, 0})) << closed;
    }
    engine->ClearDynamicBlock();
    path.Clear();
    // The plain assignment is undone with the others, when the scoped value above ends. Smoothing
    // then drops the repeated point and the one at y = 25.
    GlobalConfig::s_OptimizePath = true;
    EXPECT_TRUE(Scenes().FindRoadPath(2, 7, 2, 33, path));
    EXPECT_THAT(path.ToList(), ElementsAre(Vec3{10, 15, 0}, Vec3{2, 33, 0}));
}

// Sprites that are added at run time ----------------------------------------------------------------------------------

TEST_F(Map2DTest, MergedAndSingleSpritesDrawTheirRectanglesWithTheirOpacity) {
    Add(1, Field());
    Start2D(true);
    Visit(1);
    SceneMergedManager sprites;
    const int32_t slot = sprites.CreateNewBackground(64, 64);
    sprites.SetTexture(slot, Checks());
    // The lower half of the texture, red on the left and green on the right. Out of a background
    // of 64 by 64 it is 0.5 by 0.25 units, and the scale 8 makes it 4 by 2.
    SceneMergedObject2D& turned = *sprites.CreateMergedObject(slot, {0, 0, 32, 16});
    turned.SetScale({8, 8});
    // A quarter turn to the left puts the red end at the bottom and the green one at the top.
    turned.SetRotation(runtime::FromEuler({0, 0, 90}));
    turned.SetPosition({26, 32});
    SceneMergedObject2D& faint = *sprites.CreateMergedObject(slot, {0, 0, 16, 16});
    faint.SetScale({4, 4});
    faint.SetPosition({33, 31});
    faint.SetAlpha(0.2f);
    // Both sprites lie on the same spot, one blue and one green. The higher order of the first
    // decides that blue is seen.
    SceneSingleObject single(Checks(), {0, 16, 16, 16}), hidden(Checks(), {16, 0, 16, 16});
    for (SceneSingleObject* sprite : {&single, &hidden}) {
        sprite->transform()->SetLocalPosition({34, 34, 0});
        sprite->transform()->SetLocalScale({4, 4, 1});
        sprite->SetLayer(eSortingLayer::eTopMost);
    }
    single.SetOrder(2);
    // Carries the changes of the merged quads into their mesh, so it has to come before the frame
    // is drawn.
    sprites.__Internal_Update();
    Frames();

    EXPECT_EQ(SeenAt(26, 31), kRed);
    EXPECT_EQ(SeenAt(26, 33), kGreen);
    // Red at an opacity of 0.2 over the green tile: 0.2 * 255 = 51 is 0x33, and 0.8 * 255 = 204 is
    // 0xCC.
    EXPECT_EQ(SeenAt(33, 31), 0xFF00CC33);
    EXPECT_EQ(SeenAt(34, 34), kBlue);
    // The bounds give half the size before the turn, so x keeps the longer side.
    EXPECT_EQ(turned.GetBounds().extents, (Vec3{2, 1, 0}));
    EXPECT_EQ(single.GetBounds().extents, (Vec3{0.5f, 0.5f, 0}));
    EXPECT_EQ(single.InnerObject()->Get<runtime::Renderer>()->SharedMaterial(),
              hidden.InnerObject()->Get<runtime::Renderer>()->SharedMaterial());

    // The two single sprites were not made by this manager, yet they disappear as well: the white
    // object below them is seen again.
    sprites.ClearAll();
    sprites.__Internal_Update();
    Frames();
    EXPECT_EQ(SeenAt(26, 31), kYellow);
    EXPECT_EQ(SeenAt(34, 34), kWhite);
}

TEST_F(Map2DTest, AMergedBackgroundDoublesAndLendsTheLongestFreeQuad) {
    Add(1, Field());
    Start2D();
    Visit(1);
    SceneMergedManager sprites;
    // Five backgrounds are available, and the sixth request is answered with -1.
    for (const int32_t slot : {0, 1, 2, 3, 4, -1}) {
        EXPECT_EQ(sprites.CreateNewBackground(64, 64), slot);
    }
    EXPECT_EQ(sprites.CreateMergedObject(5, {}), nullptr);

    std::vector<SceneMergedObject2D*> quads;
    const auto nextIndex = [&] { return quads.emplace_back(sprites.CreateMergedObject(0, {0, 0, 64, 32}))->Index(); };
    for (int32_t index = 0; index < 256; ++index) {
        ASSERT_EQ(nextIndex(), index);
    }
    // Quad 9 is destroyed twice but may be lent just once. Otherwise the second request below
    // would get 9 again instead of 3.
    for (const int freed : {9, 9, 3}) {
        quads[freed]->Destroy();
    }
    // Free quads are lent in the order of their release. When none is left, the 256 places double
    // and the next index is 256.
    for (const int32_t index : {9, 3, 256}) {
        EXPECT_EQ(nextIndex(), index);
    }
    // Opacities outside 0 to 1 are clamped. The second set of coordinates carries them, and
    // vertices 0 and 4 are the first ones of quads 0 and 1.
    quads[0]->SetAlpha(1.5f);
    quads[1]->SetAlpha(-1);
    sprites.__Internal_Update();
    const runtime::Mesh& mesh = *Node::Find("Default/MergedBackground")->Get<runtime::MeshFilter>()->SharedMesh();
    EXPECT_EQ(mesh.VertexCount(), 4 * 512);
    EXPECT_EQ(mesh.Triangles().back(), 4u * 511 + 3);
    // A part of 64 by 32 on a background of 64 by 64 is 1 by 0.5 units, so this corner is half of
    // that from the centre.
    EXPECT_EQ(mesh.Positions()[1], (Vec3{0.5f, 0.25f, 0}));
    EXPECT_EQ(mesh.Uvs(1)[0].x, 1);
    EXPECT_EQ(mesh.Uvs(1)[4].x, 0);
}

TEST_F(Map2DTest, TheSpriteManagerReleasesEverythingWhetherItOrTheMapEndsFirst) {
    Add(1, Field());
    Start2D();
    // The manager needs a loaded map and cannot be built without one.
    EXPECT_THROW(SceneMergedManager(), runtime::NullReferenceError);
    Visit(1);
    const auto before = CensusWithoutMap();

    for (const bool mapFirst : {false, true}) {
        Visit(1);
        auto sprites = std::make_unique<SceneMergedManager>();
        sprites->CreateNewBackground(1, 1);
        SceneSingleObject single(Checks(), {0, 0, 1, 1});
        ObjectBaseInfo record;
        EXPECT_EQ(sprites->CreateDynamicObject(record), nullptr);
        record.m_uResID = kSword;
        // A layer out of range must not fail. Its object ends up below the node for the others.
        record.m_sortingLayer = static_cast<eSortingLayer>(-1);
        const ObjectWrapper* loaded = sprites->CreateDynamicObject(record);
        FramesUntil([loaded] { return loaded->IsInited(); });
        EXPECT_EQ(loaded->GetObject()->Parent()->Name(), "Others");
        // This object is not waited for, so it is probably still loading when the manager ends,
        // and must go away like the finished one.
        const uint32_t loading = sprites->CreateDynamicObject(record)->GetObjectHandle();

        if (mapFirst) {
            engine->UnloadCurrentScene();
            // With the map gone, the sprites and their manager may still be used. The calls must
            // cope with the missing layer.
            single.SetOrder(1);
            sprites->__Internal_Update();
        }
        sprites = nullptr;
        // Destroying the manager also empties a sprite that the test itself owns and that is still
        // in scope.
        EXPECT_EQ(single.InnerObject(), nullptr);
        EXPECT_EQ(Registry()._GetObject(loading, true), nullptr);
    }
    EXPECT_EQ(CensusWithoutMap(), before);
    EXPECT_THAT(Errors(), IsEmpty());
}

}  // namespace
