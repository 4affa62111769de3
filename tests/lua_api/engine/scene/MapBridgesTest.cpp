// The Lua modules for maps and resources, over the whole engine.

#include <gmock/gmock.h>

#include "tests/support/MapFixture.h"
#include "tests/support/TestLua.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class MapBridgesTest : public MapFixture {
protected:
    // Separate from SetUp because the tests first add their maps, files and tables and only then
    // start the engine.
    void StartWithScripts() {
        Start();
        lua.emplace();
        lua->Run("Engine, Scene = luaBridge.EngineBridge.EngineBridgeManager, luaBridge.manager.SceneBridgeManager");
    }
    void TearDown() override { lua.reset(); }

    std::optional<TestLua> lua;
};

TEST_F(MapBridgesTest, ScriptsEnterAMapAndAskItForPathsPointsAndItems) {
    SceneFile file = Meadow();
    // Replaces block 25 with a single interactive item around (32, 0, 32), where the camera will
    // look. Its 12 and 3 come back below as animationID and pos.z of the pick result.
    file.blocks[25] = {"InteractiveData", 1,
                       Bytes().Int(1, 12).Float(1, 2, 3, 0, 0, 0, 1, 32, 0, 32, 2, 2, 2, 0, 0, 0, 1).Int(5)};
    AddMap(1, file);
    StartWithScripts();
    // No map is entered yet, so the ray misses: x is 0 and the other three numbers return the
    // fallback point unchanged. On a hit x is 1 and they hold the point that was met.
    EXPECT_EQ(lua->Eval<runtime::Vec4>("Scene.RayMap(1, 1, {7, 8, 9})"), (runtime::Vec4{0, 7, 8, 9}));
    // The handler refuses every z from 62 upwards, which is why CanArrive(5, 63) must be false
    // once the map is in.
    lua->Run(R"(
        function GameMapManager.SetBoxShowHandler(x, z) return z < 62 end
        Scene.SetLogicCheck()
        Engine.GoToMap(1, 32, 0, 32)
    )");
    FramesUntil([this] { return lua->Eval<bool>("Engine.GetLoadProgress(true) >= 1"); });
    // Column 40 is blocked at z 5 and also between the two path ends at z 50. The full search
    // finds a way round it and ends on the exact goal, 45.5, while the search limited to 5 fails.
    // The level 1 connection stops in column 39, the last one before the block. A far distance of
    // 0.1 is raised to 1.5.
    lua->Run(R"(
        assert(Scene.GetMapSizeW() == 64 and Engine.HasResourceBySceneId(1))
        assert(Scene.CanArrive(5, 5) and not Scene.CanArriveByPos(40.5, 0, 5) and not Scene.CanArrive(5, 63))
        local path = Engine.GetPath(35, 50, 45.5, 50)
        assert(#path > 1 and path[#path].x == 45.5)
        assert(not Engine.GetLimitedAStarPath(35, 50, 45, 50, 5))
        assert(not Engine.ConnectedWithBlockLevel(35, 50, 45, 50, 1))
        assert(Engine.GetLastArrivalX() == 39 and Engine.GetLastArrivalY() == 50)

        local x, y = Scene.GetScreenWidth() / 2, Scene.GetScreenHeight() / 2
        local hit = Scene.RayMap(x, y, {0, 0, 0})
        assert(hit.x == 1 and math.abs(hit.y - 32) < 0.01 and math.abs(hit.w - 32) < 0.01)
        local item = luaBridge.manager.DisplayBridgeManager.GetPickResult(x, y, 0)
        assert(item.type == 0 and item.animationID == 12 and item.pos.z == 3)

        assert(Engine.GetCameraLookAtDistance() == 16 and Engine.GetCameraFar(0) == 60)
        Engine.SetCameraFar(0.1, 0)
        assert(Engine.GetCameraFar(0) == 1.5 and Engine.GetCameraFar(5) == 20)
        assert(Engine.PauseExtraUpdate() ~= '')
        luaBridge.manager.UIObjectBridgeManager.DestroyUIByName('unknown', true)
        Engine.UnloadCurrentScene()
        assert(Scene.GetMapSizeW() == 0)
    )");
    for (const char* call : {"Scene.RayMap(1, 1, {1, 2})", "Engine.SetCameraBias()", "Engine.GetCameraFar(99)",
                             "Engine.PreLoadResource(nil, nil, {}, false)"}) {
        EXPECT_NE(lua->ErrorOf(call), "") << call;
    }
}

TEST_F(MapBridgesTest, NoNumberMakesAQueryCrashOrHang) {
    AddMap(1, Meadow());
    StartWithScripts();
    // The list mixes ordinary values with NaN, infinity and magnitudes far beyond an int, whose
    // unchecked conversion from float is undefined in C++. The 36 pairs serve as start and as
    // goal. Nothing is compared: the test passes if the walk ends without an error, before a map,
    // right after one is requested, and inside it.
    const char* const walk = R"(
        local numbers = {0, 40.5, -1e30, 1e30, 0 / 0, -math.huge}
        for _, a in ipairs(numbers) do for _, b in ipairs(numbers) do
            for _, query in ipairs{Engine.GetPath, Engine.GetLimitedAStarPath, Engine.ConnectedWithBlockLevel} do
                query(a, b, 40.5, 5, 50)
                query(5, 5, a, b, 50)
            end
            Scene.CanArrive(a, b)
            Scene.GetTerrainExtendXZ(a, b, a)
            Scene.GetHeight(a, b, b)
            Scene.RayMap(a, b, {0, 0, 0})
            Engine.UseDynamicBlock(a)
            Engine.UnLockResource({a}, {b}, {})
        end end
    )";
    lua->Run(walk);
    engine->Go(1);
    Frames();
    lua->Run(walk);
    Enter(1);
    lua->Run(walk);
}

TEST_F(MapBridgesTest, PassesTheBytesOfACustomResourceAndReportsAPreload) {
    // The zero byte in the middle shows that the script gets the data by length and not as a C
    // string.
    AddCompressedFile({.id = 300, .name = "quests", .type = "custom"}, {'a', 0, 'b'});
    catalogue.AddTable("featureinfo", "si", {{"quest_list", "300"}});
    StartWithScripts();
    lua->Run(R"(
        answers = 0
        function LuaCustomResourceMgr.CsCallCustomResLoaded(name, bytes)
            assert(name == 'quests' and bytes == 'a\0b')
            answers = answers + 1
        end
        Load = luaBridge.manager.CustomResourceBridgeManager.LoadCustomResource
        assert(Load('quest_list'))
    )");
    FramesUntil([this] { return lua->Eval<int>("answers") == 1; });
    const auto held = Service().LoadResourceByID(300);
    FramesUntil([&held] { return held->IsLoaded(); });
    lua->Run("Load('quest_list') assert(answers == 2)");  // A loaded resource answers at once.
    Service().UnLoadResource(held);
    // Waits until the references taken for the load are given back. Each poll pairs GetResource
    // with UnLoadResource so that polling does not raise the count itself.
    FramesUntil([] {
        const auto resource = Service().GetResource(300);
        Service().UnLoadResource(resource);
        return resource == nullptr || resource->GetRef() == 1;
    });

    lua->TakeCalls();
    // Both lists are empty and finish, but only the call with id 7 may report; id 0 means no
    // callback.
    lua->Run("Engine.PreLoadElementsResource({}, false, 0) Engine.PreLoadElementsResource({}, false, 7)");
    EXPECT_THAT(lua->Flush(), ElementsAre(HasSubstr("CallOnFinishedDic(1) int0=7")));
}

}  // namespace
