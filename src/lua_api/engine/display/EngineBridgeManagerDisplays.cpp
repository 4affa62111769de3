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
        .Function("SetVIPObject", [](uint32_t handle) { Engine().SetVIPObject(handle); })
        .Function("GotoPath", &GotoPath)
        .Function("Go", &Go)
        .Function("GetMovePath", &GetMovePath)
        .Function("DisplayObjectQzNums", [] { return Registry().DisplayObjectQzNums(); })
        .Function("MaxShowComplexObjectNums", [] { return Engine().MaxShowComplexObjectNums(); })
        .Function(
            "IsDisplayReallyShow",
            [](uint32_t handle, bool ignoreVisible) { return Engine().IsDisplayReallyShow(handle, ignoreVisible); })
        .Function("ForceShowDisplay", [](uint32_t handle) { Engine().ForceShowDisplay(handle); })

        .Function("CreateEmptyDisplayObject", &CreateEmptyDisplayObject)
        .Function("GetEmptyDisplayObject", [](uint32_t handle) { return Registry().GetEmptyDisplayObject(handle); })
        .Function("DeleteEmptyDisplayObject", [](uint32_t handle) { Registry().DeleteEmptyDisplayObject(handle); })

        .Function("CloseRender", [] { Engine().CloseRender(); })
        .Function("OpenRender", [] { Engine().OpenRender(); })
        .Function("SetDefaultShadowHeight", [](float height) { Engine().SetDefaultShadowHeight(height); })
        .Function("SetGameQuality", &SetGameQuality)
        .Function("GetDeviceLevel", [] { return Engine().GetDeviceLevel(); })
        .Function("GetSystemInfo", [] { return GlobalConfig::GetSystemInfo(); })

        .Function("SetMousePos",
                  [](float x, float y, float z) {
                      Engine().SetMousePos({x, y, z});
                  })
        .Function("GetMousePos", [] { return Registry().GetMousePos(); })
        .Function("GetScreenWidth", &runtime::Screen::Width)
        .Function("GetScreenHeight", &runtime::Screen::Height)
        .Function("GetScreenSize", [](float, float) { return LightQz::WgtTools::GetScreenSize(); })
        .Function("GetTime", &GlobalConfig::Time)
        .Function("GetFps", &GlobalConfig::GetFps)
        // Scripts mark sections for a profiler, which the client does not have.
        .Function("BeginSample", [](std::string_view) {})
        .Function("EndSample", [] {});

}  // namespace
}  // namespace luaBridge::engine_displays
