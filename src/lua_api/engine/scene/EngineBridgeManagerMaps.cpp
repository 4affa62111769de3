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

void OnElementsPreloaded(const runtime::Value& callbackId) {
    if (callbackId.As<int32_t>() != 0) {
        CallBackManager::CallOnFinished(callbackId.As<int32_t>());
    }
}

void PreLoadElementsResource(const Ids& elementIds, bool lock, int32_t callbackId) {
    Engine().PreLoadElementsResource(elementIds, lock, &OnElementsPreloaded, callbackId);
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
        .Function("GoToMap", &GoToMap)
        .Function("UnloadCurrentScene", [] { Engine().UnloadCurrentScene(); })
        .Function("GetLoadProgress", [](bool withEntities) { return Engine().GetLoadProgress(withEntities); })

        .Function("GetPath", &GetPath)
        .Function("GetLimitedAStarPath", &GetLimitedAStarPath)
        .Function("UseLogicCheck", [](bool on) { Engine().UseLogicCheck(on); })
        .Function("UseDynamicBlock", [](int32_t blockId) { Engine().UseDynamicBlock(blockId); })
        .Function("ClearDynamicBlock", [] { Engine().ClearDynamicBlock(); })
        .Function("ConnectedWithBlockLevel", &LineTestAlgorithm::ConnectedWithBlockLevel)
        .Function("GetLastArrivalX", [] { return LineTestAlgorithm::LastArrival().x; })
        .Function("GetLastArrivalY", [] { return LineTestAlgorithm::LastArrival().y; })

        .Function("GetCameraRotation", [](eWorldType world) { return Engine().GetCameraRotation(world); })
        .Function("GetCameraLookAtDistance", [] { return Engine().GetCameraLookAtDistance(); })
        .Function("SetCameraLookAtDistance", [](float distance) { Engine().SetCameraLookAtDistance(distance); })
        .Function("GetCameraFar", [](eWorldType world) { return Engine().GetCameraFar(world); })
        .Function("SetCameraFar", [](float distance, eWorldType world) { Engine().SetCameraFar(world, distance); })
        .Function("SetCameraBias", &SetCameraBias)

        .Function("PreLoadResource", &PreLoadResource)
        .Function("UnLockResource", &UnLockResource)
        .Function("GetPreLoadProgress", [] { return Engine().GetPreLoadProgress(); })
        .Function("PreLoadElementsResource", &PreLoadElementsResource)
        .Function("HasResource", [](int32_t id) { return Engine().HasResource(id); })
        .Function("HasResourceBySceneId", [](int32_t mapId) { return Engine().HasResourceBySceneId(mapId); })
        .Function("HasResourceByDisplayID", [](int32_t id) { return Engine().HasResourceByDisplayId(id); })
        .Function("HasResourceByPath", &HasResourceByPath)
        .Function("GetResIDByAttachName", [](const std::string& name) { return Engine().GetResIDByAttachName(name); })
        .Function("HasAttachName", &HasAttachName)

        .Function("StartExtraUpdate", &ExtraPackageLoaderController::StartExtraUpdate)
        .Function("PauseExtraUpdate", &ErrorOf<&EngineBridge::PauseExtraUpdate>)
        .Function("RestartExtraUpdate", &ErrorOf<&EngineBridge::RestartExtraUpdate>)
        .Function("ExtraPackageIsDone", &ExtraPackageLoaderController::isDone)
        .Function("GetExtraPackageSize", [] { return ExtraPackageLoaderController::packet_size; })
        .Function("GetCurrDownExtraPackageSize", [] { return ExtraPackageLoaderController::curr_down_size; });

}  // namespace
}  // namespace luaBridge::engine_maps
