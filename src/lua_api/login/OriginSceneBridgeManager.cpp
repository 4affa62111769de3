// The Lua module through which scripts drive the login scene.

#include <string>

#include "lua_api/engine/Engine.h"
#include "lua_api/login/OriginSceneManager.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"

namespace luaBridge {
namespace {

using OriginLoad::OriginSceneManager;

/// The login scene has cameras of its own, so the main camera draws no world while it is shown.
void OnLoginSceneLoaded(int32_t callbackID) {
    Engine().CloseRender();
    CallBackManager::CallOnFinished(callbackID);
}

void LoadLoginScene(const std::string& sceneName, int32_t loadEnd) {
    Engine().OpenRender();
    OriginSceneManager::GetIns().LoadScene(sceneName, &OnLoginSceneLoaded, loadEnd);
}

void UnloadLoginScene() {
    Engine().OpenRender();
    OriginSceneManager::GetIns().UnloadScene();
}

void InitShowCreateRole(int32_t enterCallback, int32_t exitCallback) {
    OriginSceneManager::GetIns().InitShowCreateRole(
        {&CallBackManager::CallStringDelegate, enterCallback, &CallBackManager::CallStringDelegate, exitCallback});
}

const runtime::lua::Module kOriginSceneBridgeManagerModule =
    runtime::lua::Module("luaBridge.manager.OriginSceneBridgeManager")
        .Function("LoadScene", &LoadLoginScene)
        .Function("UnloadScene", &UnloadLoginScene)
        .Function("InitShowCreateRole", &InitShowCreateRole)
        .Function("SetChosePlayerShow", [] { OriginSceneManager::GetIns().SetChosePlayerShow(); })
        .Function("Select", [](int32_t key) { OriginSceneManager::GetIns().Select(key); })
        .Function("PlayCameraAnima",
                  [](const std::string& name) { OriginSceneManager::GetIns().PlayCameraAnima(name); })
        .Function("GetCanchangeRole", [] { return OriginSceneManager::GetIns().GetCanChangeRole(); });

}  // namespace
}  // namespace luaBridge
