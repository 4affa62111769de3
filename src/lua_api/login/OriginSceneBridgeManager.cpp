// The Lua module through which scripts drive the login scene.

#include <string>

#include "lua_api/engine/Engine.h"
#include "lua_api/login/OriginSceneManager.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"

namespace luaBridge {
namespace {

using OriginLoad::OriginSceneManager;

void LoadLoginScene(const std::string& sceneName, CallbackId loadEnd) {
    Engine().OpenRender();
    const auto onLoaded = [](CallbackId callbackID) {
        Engine().CloseRender();  // The scene has cameras of its own, so the main camera draws no world meanwhile.
        CallBackManager::CallOnFinished(callbackID);
    };
    OriginSceneManager::GetIns().LoadScene(sceneName, onLoaded, loadEnd);
}

void UnloadLoginScene() {
    Engine().OpenRender();
    OriginSceneManager::GetIns().UnloadScene();
}

void InitShowCreateRole(CallbackId enterCallback, CallbackId exitCallback) {
    constexpr auto answer = &CallBackManager::CallStringDelegate;
    OriginSceneManager::GetIns().InitShowCreateRole({answer, enterCallback, answer, exitCallback});
}

const runtime::lua::Module kOriginSceneBridgeManagerModule =
    runtime::lua::Module("luaBridge.manager.OriginSceneBridgeManager")
        // `loadEnd` is called when the load has ended, also without success. A load that is requested while a scene is
        // being loaded or unloaded is refused without an answer.
        .Function("LoadScene", &LoadLoginScene)
        .Function("UnloadScene", &UnloadLoginScene)
        // Shows all figures. The callbacks receive a text when a chosen figure begins and ends its step forward.
        .Function("InitShowCreateRole", &InitShowCreateRole)
        // Shows the view for a player who has figures already.
        .Function("SetChosePlayerShow", [] { OriginSceneManager::GetIns().SetChosePlayerShow(); })
        // Takes the number of a figure in the scene, which then steps forward.
        .Function("Select", [](int32_t key) { OriginSceneManager::GetIns().Select(key); })
        // Takes the name of an animation of the scene's camera.
        .Function("PlayCameraAnima",
                  [](const std::string& name) { OriginSceneManager::GetIns().PlayCameraAnima(name); })
        // Whether another figure can be chosen now.
        .Function("GetCanchangeRole", [] { return OriginSceneManager::GetIns().GetCanChangeRole(); });

}  // namespace
}  // namespace luaBridge
