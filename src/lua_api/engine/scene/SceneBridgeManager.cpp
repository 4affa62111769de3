// The Lua module `SceneBridgeManager`, which answers the scripts' questions about the current map.

#include <array>

#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Device.h"
#include "scene/core/SceneSingleton.h"
#include "script/calls/CsCallLuaMgr.h"

namespace luaBridge::scene_queries {
namespace {

LightQz::SceneSingleton& Scenes() {
    return runtime::Required(LightQz::SceneSingleton::Inst);
}

/// Returns 1 for a hit or 0 for a miss, followed by the world position. A miss returns the given position.
runtime::Vec4 RayMap(float x, float y, std::array<float, 3> given) {
    runtime::Vec3 position{given[0], given[1], given[2]};
    runtime::Rect view;
    const bool hit = Scenes().RayMap(x, y, position, view);
    return {hit ? 1.0f : 0.0f, position.x, position.y, position.z};
}

const auto kModule =
    runtime::lua::Module("luaBridge.manager.SceneBridgeManager")
        // From now on, paths avoid each position for which the Lua function `GameMapManager.SetBoxShowHandler` returns
        // false.
        .Function("SetLogicCheck", [] { Scenes().SetLogicCheck(&ZUroz::CsCallLuaMgr::SetLogicCheckCallback); })
        // Takes a screen position.
        .Function("RayMap", &RayMap)
        // Whether the position is walkable.
        .Function("CanArrive", [](float x, float z) { return Scenes().CanArrive(x, z); })
        .Function("CanArriveByPos", [](float x, float y, float z) { return Scenes().CanArriveByPosXYZ(x, y, z); })
        .Function("GetHeight",
                  [](LightQz::eWorldType world, float x, float z) { return Scenes().GetHeight(world, x, z); })
        // Whether the ground at the position has the flag.
        .Function("GetTerrainExtendXY",
                  [](float x, float y, int32_t flag) { return Scenes().GetTerrainExtendXY(x, y, flag); })
        .Function("GetTerrainExtendXZ",
                  [](float x, float z, int32_t flag) { return Scenes().GetTerrainExtendXZ(x, z, flag); })
        // In world units.
        .Function("GetMapSizeW", [] { return Scenes().GetMapSizeW(); })
        .Function("GetMapSizeH", [] { return Scenes().GetMapSizeH(); })
        .Function("GetScreenWidth", &runtime::Screen::Width)
        .Function("GetScreenHeight", &runtime::Screen::Height);

}  // namespace
}  // namespace luaBridge::scene_queries
