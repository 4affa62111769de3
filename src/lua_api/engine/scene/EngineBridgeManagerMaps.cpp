// The functions of the Lua module `EngineBridgeManager` for maps, paths, the camera, preloads and the extra pack.

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "app/startup/update/ExtraPackageLoaderController.h"
#include "lua_api/engine/Engine.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "scene/path/LineTest.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge::engine_maps {
namespace {

using LightQz::EngineBridge;
using LightQz::eWorldType;
using LightQz::LineTestAlgorithm;
using ZUroz::ExtraPackageLoaderController;
using Ids = std::vector<int32_t>;
using Handles = std::optional<std::vector<uint32_t>>;

void GoToMap(int32_t mapId, float x, float y, float z) {
    Engine().GoToMap(mapId, {x, y, z});
}

std::vector<runtime::Vec3> GetPath(float x0, float y0, float x1, float y1) {
    return Engine().GetPath(x0, y0, x1, y1).ToList();
}

bool GetLimitedAStarPath(float x0, float y0, float x1, float y1, int32_t stepLimit) {
    return Engine().GetLimitedAStarPath(x0, y0, x1, y1, stepLimit).Count > 0;
}

void SetCameraBias(std::array<float, 3> bias) {
    Engine().SetCameraBias({bias[0], bias[1], bias[2]});
}

/// The roles are not preloaded. Scripts pass them because `UnLockResource` takes the same lists.
void PreLoadResource(const Handles& /*roles*/, const Ids& displayIds, const Ids& elementIds, bool lock,
                     const std::optional<std::vector<std::string>>& sounds) {
    Engine().PreLoadResource(displayIds, elementIds, lock, sounds.value_or(std::vector<std::string>()));
}

void UnLockResource(const Handles& roles, const Ids& displayIds, const Ids& elementIds) {
    Engine().UnLockResource(roles.value_or(std::vector<uint32_t>()), displayIds, elementIds);
}

void PreLoadElementsResource(const Ids& elementIds, bool lock, CallbackId callbackId) {
    const auto onLoaded = [callbackId](const runtime::Value&) {
        if (callbackId != 0) {
            CallBackManager::CallOnFinished(callbackId);
        }
    };
    Engine().PreLoadElementsResource(elementIds, lock, onLoaded, {});
}

bool HasResourceByPath(const std::string& uiName) {
    return runtime::Required(LightQz::UIObjectSingleton::Inst).UIResourceIsExit(uiName);
}

bool HasAttachName(const std::string& name) {
    return Engine().HasResource(Engine().GetResIDByAttachName(name));
}

/// Returns the operation's error text, which is empty if it succeeded.
template <bool (EngineBridge::*Operation)(std::string&)>
std::string ErrorOf() {
    std::string error;
    return (Engine().*Operation)(error) ? std::string() : error;
}

const auto kModule =
    runtime::lua::Module("luaBridge.EngineBridge.EngineBridgeManager")
        // Begins to load the map, and turns the camera to the position.
        .Function("GoToMap", &GoToMap)
        .Function("UnloadCurrentScene", [] { Engine().UnloadCurrentScene(); })
        // From 0 to 1. With `withEntities`, the map's models count too.
        .Function("GetLoadProgress", [](bool withEntities) { return Engine().GetLoadProgress(withEntities); })

        // From one position on the ground to another. Returns an array of positions, which is empty if there is no way.
        .Function("GetPath", &GetPath)
        // Whether a search that visits at most `stepLimit` cells finds a way.
        .Function("GetLimitedAStarPath", &GetLimitedAStarPath)
        // Switches off or on what `SceneBridgeManager.SetLogicCheck` sets, for the maps that are loaded next.
        .Function("UseLogicCheck", [](bool on) { Engine().UseLogicCheck(on); })
        // Blocks the cells that the map lists under this id, such as those of a closed door.
        .Function("UseDynamicBlock", [](int32_t blockId) { Engine().UseDynamicBlock(blockId); })
        .Function("ClearDynamicBlock", [] { Engine().ClearDynamicBlock(); })
        // (x0, z0, x1, z1, blockType): whether the line between two positions is walkable. `blockType` is 1 for walls,
        // 2 for what `UseDynamicBlock` blocks, or 3 for both.
        .Function("ConnectedWithBlockLevel", &LineTestAlgorithm::ConnectedWithBlockLevel)
        // The last cell that this line reached.
        .Function("GetLastArrivalX", [] { return LineTestAlgorithm::LastArrival().x; })
        .Function("GetLastArrivalY", [] { return LineTestAlgorithm::LastArrival().y; })

        // Euler angles in degrees.
        .Function("GetCameraRotation", [](eWorldType world) { return Engine().GetCameraRotation(world); })
        .Function("GetCameraLookAtDistance", [] { return Engine().GetCameraLookAtDistance(); })
        .Function("SetCameraLookAtDistance", [](float distance) { Engine().SetCameraLookAtDistance(distance); })
        // The distance in metres at which the camera stops drawing.
        .Function("GetCameraFar", [](eWorldType world) { return Engine().GetCameraFar(world); })
        .Function("SetCameraFar", [](float distance, eWorldType world) { Engine().SetCameraFar(world, distance); })
        // An array {x, y, z} that moves the point at which the camera looks.
        .Function("SetCameraBias", &SetCameraBias)

        // Loads what these displays, skills and sounds need. With `lock`, it stays loaded until `UnLockResource`.
        .Function("PreLoadResource", &PreLoadResource)
        .Function("UnLockResource", &UnLockResource)
        // From 0 to 1.
        .Function("GetPreLoadProgress", [] { return Engine().GetPreLoadProgress(); })
        // Loads the effects of the skills. The callback is called when they have loaded or failed. Another call before
        // that takes the place of this one, whose callback is then never called.
        .Function("PreLoadElementsResource", &PreLoadElementsResource)
        // These return false for what belongs to an extra pack that is not installed.
        .Function("HasResource", [](int32_t id) { return Engine().HasResource(id); })
        .Function("HasResourceBySceneId", [](int32_t mapId) { return Engine().HasResourceBySceneId(mapId); })
        .Function("HasResourceByDisplayID", [](int32_t id) { return Engine().HasResourceByDisplayId(id); })
        .Function("HasResourceByPath", &HasResourceByPath)
        .Function("GetResIDByAttachName", [](const std::string& name) { return Engine().GetResIDByAttachName(name); })
        .Function("HasAttachName", &HasAttachName)

        // (successCallback, errorCallback): downloads the extra pack. The first is never called. The second receives
        // the text of an error.
        .Function("StartExtraUpdate", &ExtraPackageLoaderController::StartExtraUpdate)
        // These two return the text of an error, or an empty text.
        .Function("PauseExtraUpdate", &ErrorOf<&EngineBridge::PauseExtraUpdate>)
        .Function("RestartExtraUpdate", &ErrorOf<&EngineBridge::RestartExtraUpdate>)
        .Function("ExtraPackageIsDone", &ExtraPackageLoaderController::isDone)
        // In kilobytes.
        .Function("GetExtraPackageSize", [] { return ExtraPackageLoaderController::packet_size; })
        .Function("GetCurrDownExtraPackageSize", [] { return ExtraPackageLoaderController::curr_down_size; });

}  // namespace
}  // namespace luaBridge::engine_maps
