// The functions of the Lua module `EngineBridgeManager` for displays, anchors, rendering and the device. Other source
// files add those for maps, element combines and sound.

#include <array>
#include <optional>
#include <vector>

#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "lua_api/engine/Engine.h"
#include "lua_api/engine/display/DisplayBridgeManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/EmptyDisplayObject.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Device.h"
#include "ui/core/WgtTools.h"

namespace luaBridge::engine_displays {
namespace {

using LightQz::GlobalConfig;
using runtime::Vec3;

LightQz::ObjectSingleton& Registry() {
    return runtime::Required(LightQz::ObjectSingleton::Inst);
}

void GotoPath(uint32_t handle, const std::optional<std::vector<Vec3>>& points, float speed, float turnTime) {
    if (LightQz::DisplayObjectQz* display = DisplayBridgeManager::Find(handle)) {
        display->GotoPath(points ? *points : std::span<const Vec3>(), speed, turnTime);
    }
}

std::vector<Vec3> Go(uint32_t handle, float x, float y, float z, float speed, float turnTime) {
    return runtime::Required(DisplayBridgeManager::Require(handle).Go({x, y, z}, speed, turnTime)).ToList();
}

std::vector<Vec3> GetMovePath(uint32_t handle) {
    return runtime::Required(DisplayBridgeManager::Require(handle).GetMovePath()).ToList();
}

uint32_t CreateEmptyDisplayObject(LightQz::eWorldType world, std::array<float, 3> position,
                                  std::array<float, 3> direction, float size) {
    return Registry().CreateEmptyDisplayObject(world, {position[0], position[1], position[2]},
                                               {direction[0], direction[1], direction[2]}, size);
}

void SetGameQuality(int32_t quality) {
    Engine().SetGameQuality(static_cast<LightQz::eEngineQuality>(quality == 1 || quality == 2 ? quality : 0));
}

const auto kModule =
    runtime::lua::Module("luaBridge.EngineBridge.EngineBridgeManager")
        // Makes the display the player's own character, which the camera follows.
        .Function("SetVIPObject", [](uint32_t handle) { Engine().SetVIPObject(handle); })
        // Walks along an array of positions, each with x, y and z. `speed` is in metres per second and `turnTime` in
        // seconds. The display's `moveEndCallback` answers at the end.
        .Function("GotoPath", &GotoPath)
        // Walks to a position around obstacles, in the same way. Returns the path as an array of positions, which is
        // empty if there is no way.
        .Function("Go", &Go)
        // Returns the positions that the walk has yet to reach.
        .Function("GetMovePath", &GetMovePath)
        // The number of displays that exist.
        .Function("DisplayObjectQzNums", [] { return Registry().DisplayObjectQzNums(); })
        // The number of displays that the quality level shows at once.
        .Function("MaxShowComplexObjectNums", [] { return Engine().MaxShowComplexObjectNums(); })
        // False if a script or the limit of shown displays hides it. With `ignoreVisible`, the visibility by group does
        // not count.
        .Function(
            "IsDisplayReallyShow",
            [](uint32_t handle, bool ignoreVisible) { return Engine().IsDisplayReallyShow(handle, ignoreVisible); })
        // Shows the display although the limit is reached or a script has called `SetShow` with false.
        .Function("ForceShowDisplay", [](uint32_t handle) { Engine().ForceShowDisplay(handle); })

        // Creates an anchor, which `EmptyDisplayObjectBridge` moves and fills. `position` and `direction` are arrays
        // {x, y, z}, the latter of Euler angles in degrees. Returns the anchor's handle, or 0 if there are too many.
        .Function("CreateEmptyDisplayObject", &CreateEmptyDisplayObject)
        .Function("GetEmptyDisplayObject", [](uint32_t handle) { return Registry().GetEmptyDisplayObject(handle); })
        .Function("DeleteEmptyDisplayObject", [](uint32_t handle) { Registry().DeleteEmptyDisplayObject(handle); })

        // Stops drawing the game's world until `OpenRender`.
        .Function("CloseRender", [] { Engine().CloseRender(); })
        .Function("OpenRender", [] { Engine().OpenRender(); })
        // The height of shadows while no map is loaded.
        .Function("SetDefaultShadowHeight", [](float height) { Engine().SetDefaultShadowHeight(height); })
        // 0 for low, 1 for middle and 2 for high quality.
        .Function("SetGameQuality", &SetGameQuality)
        // 0 for a slow device, 1 for a middling and 2 for a fast one.
        .Function("GetDeviceLevel", [] { return Engine().GetDeviceLevel(); })
        .Function("GetSystemInfo", [] { return GlobalConfig::GetSystemInfo(); })

        // The screen position at which the client looks for a display in every frame.
        .Function("SetMousePos",
                  [](float x, float y, float z) {
                      Engine().SetMousePos({x, y, z});
                  })
        .Function("GetMousePos", [] { return Registry().GetMousePos(); })
        .Function("GetScreenWidth", &runtime::Screen::Width)
        .Function("GetScreenHeight", &runtime::Screen::Height)
        // Ignores its arguments.
        .Function("GetScreenSize", [](float, float) { return LightQz::WgtTools::GetScreenSize(); })
        // In seconds.
        .Function("GetTime", &GlobalConfig::Time)
        .Function("GetFps", &GlobalConfig::GetFps)
        // Scripts mark sections for a profiler, which the client does not have.
        .Function("BeginSample", [](std::string_view) {})
        .Function("EndSample", [] {});

}  // namespace
}  // namespace luaBridge::engine_displays
