#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "lua_api/login/OriginLoader.h"
#include "script/callbacks/CallbackId.h"

namespace OriginLoad {

class ActionController;

using LuaLoadSceneCallback = std::function<void(luaBridge::CallbackId callbackID)>;
using RoleAnimatorStateEnter = std::function<void(luaBridge::CallbackId callbackID, const std::string& stateName)>;
using RoleAnimatorStateExit = RoleAnimatorStateEnter;

/// The callbacks that report the beginning and the end of a role's step forward.
struct OriginSceneCreateRoleData {
    RoleAnimatorStateEnter StateEnterCallback;
    luaBridge::CallbackId StateEnterCallbackID;
    RoleAnimatorStateExit StateExitCallback;
    luaBridge::CallbackId StateExitCallbackID;
};

/// Owns the login scene, the 3D scene behind the screens for logging in and creating a role. That is a scene of the
/// runtime and not a map. Lua drives it through the module `OriginSceneBridgeManager`.
class OriginSceneManager {
public:
    static OriginSceneManager& GetIns();
    /// Forgets everything. The loader calls it when the application's root node is destroyed.
    static void Reset() { GetIns() = {}; }

    /// Adds the loader to the node. Loading, unloading and updating throw until then.
    void Init(runtime::Node* node);

    /// Calls `handler` when the load has ended, also without success. Only the last request's handler is kept, even if
    /// the loader refuses that request.
    void LoadScene(const std::string& name, LuaLoadSceneCallback handler, luaBridge::CallbackId callbackID);
    void UnloadScene();
    void SetCdnUrl(std::string_view url) { _cdnUrl = url; }
    /// Without an address, it logs a warning and never calls `completed`.
    void UpdateScene(const std::string& name, LoadSceneCallback completed);

    // The controller of the loaded scene, which registers itself.
    ActionController* GetActionController() const;
    void SetActionController(ActionController* controller);
    void DestoryActionController();

    // The two views. One that is requested before the controller exists is shown as soon as it does.
    void InitShowCreateRole(OriginSceneCreateRoleData data);
    void SetChosePlayerShow();
    /// The view that is waiting for the controller, or 0.
    int32_t needChangeRootType = 0;

    // These are passed on to the controller if there is one.
    void Select(int32_t key);
    void PlayCameraAnima(std::string_view name);
    bool GetCanChangeRole() const;

    // The behaviours on the scene's animator states call these.
    void StateEnter() const;
    void StateExit();
    void BackStateExit();

private:
    OriginLoader& checkLoaderNull() const;
    void LoadSceneComplete() const;
    void ShowView(int32_t type);

    runtime::Ref<OriginLoader> _loader;
    std::string _cdnUrl;
    runtime::Ref<ActionController> _ac;
    luaBridge::CallbackId loadEndCallBackID;
    LuaLoadSceneCallback loadEnd;
    OriginSceneCreateRoleData _createRoleData;
};

}  // namespace OriginLoad
