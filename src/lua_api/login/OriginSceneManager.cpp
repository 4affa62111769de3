/*
 * Stands between Lua, the loader and the controller of the loaded scene, and keeps what must
 * outlast a single call: the address for updates, the callbacks and the requested view. `Init` has
 * to come first, because loading, unloading and updating throw without a loader. Calls meant for
 * the controller are dropped while there is none, except that a requested view is remembered.
 * Reports from the animator states come back through the same object.
 */
#include "lua_api/login/OriginSceneManager.h"

#include <utility>

#include "host/util/CLog.h"
#include "lua_api/login/ActionController.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"

namespace OriginLoad {

using ZUroz::CLog;

OriginSceneManager& OriginSceneManager::GetIns() {
    // The object is never freed, so the load callback can hold `this`, and `Reset` assigns over it
    // in place, which keeps earlier references valid.
    static auto& manager = *new OriginSceneManager;
    return manager;
}

void OriginSceneManager::Init(runtime::Node* node) {
    if (_loader) {
        runtime::Log::Warning("已经初始化过了。");
        return;
    }
    if (node == nullptr) {
        throw runtime::ApplicationError("Origin SceneNode Can not null!");
    }
    _loader = node->Add<OriginLoader>();
}

OriginLoader& OriginSceneManager::checkLoaderNull() const {
    if (!_loader) {
        throw runtime::ApplicationError("Not Inited");
    }
    return *_loader;
}

void OriginSceneManager::LoadScene(const std::string& name, LuaLoadSceneCallback handler,
                                   luaBridge::CallbackId callbackID) {
    // With A loading, a refused request for B still replaces both fields, so the end of A is
    // reported to B's handler with B's id.
    loadEndCallBackID = callbackID;
    loadEnd = std::move(handler);
    CLog::Info("KeyLog!  LoadScene:" + name);
    OriginLoader& loader = checkLoaderNull();
    StartRoutine(&loader, loader.LoadScene(name, [this] { LoadSceneComplete(); }));
}

void OriginSceneManager::LoadSceneComplete() const {
    CLog::Info("KeyLog!  LoadSceneComplete:");
    if (const LuaLoadSceneCallback handler = loadEnd) {  // The handler may request the next load.
        handler(loadEndCallBackID);
    }
}

void OriginSceneManager::UnloadScene() {
    OriginLoader& loader = checkLoaderNull();
    CLog::Info("KeyLog OriginScene.UnloadScene");
    StartRoutine(&loader, loader.UnloadScene());
}

void OriginSceneManager::UpdateScene(const std::string& name, LoadSceneCallback completed) {
    OriginLoader& loader = checkLoaderNull();
    if (_cdnUrl.empty()) {
        runtime::Log::Warning("没有设置场景更新路径, 跳过场景更新。");
        return;
    }
    StartRoutine(&loader, loader.UpdateScene(_cdnUrl, name, std::move(completed)));
}

ActionController* OriginSceneManager::GetActionController() const {
    return _ac.Get();
}

void OriginSceneManager::SetActionController(ActionController* controller) {
    _ac = controller;
}

void OriginSceneManager::DestoryActionController() {
    if (_ac) {
        _ac->Destory();
        Destroy(_ac.Get());
    }
    _ac = nullptr;
}

void OriginSceneManager::InitShowCreateRole(OriginSceneCreateRoleData data) {
    // Stored before the view is shown, so that a state entered because of it already reports to
    // the new callbacks.
    _createRoleData = std::move(data);
    ShowView(OriginSceneConst::CreateRole);
}

void OriginSceneManager::SetChosePlayerShow() {
    ShowView(OriginSceneConst::ChoseRole);
}

void OriginSceneManager::ShowView(int32_t type) {
    needChangeRootType = type;
    if (_ac) {
        _ac->ChangeRoot(type);
    }
}

void OriginSceneManager::Select(int32_t key) {
    if (_ac) {
        _ac->Select(key);
    }
}

void OriginSceneManager::PlayCameraAnima(std::string_view name) {
    if (_ac) {
        _ac->PlayCameraAnim(name);
    }
}

bool OriginSceneManager::GetCanChangeRole() const {
    return _ac && _ac->GetCanChangeRole();
}

void OriginSceneManager::StateEnter() const {
    if (_createRoleData.StateEnterCallback) {
        _createRoleData.StateEnterCallback(_createRoleData.StateEnterCallbackID, "");
    }
}

void OriginSceneManager::StateExit() {
    if (_createRoleData.StateExitCallback) {
        _createRoleData.StateExitCallback(_createRoleData.StateExitCallbackID, "");
    }
    // The controller is tested after the callback, which may have removed it. Until
    // `AttackStateExit` runs, a script that asks whether another role can be chosen gets the old
    // answer.
    if (_ac) {
        _ac->AttackStateExit();
    }
}

void OriginSceneManager::BackStateExit() {
    if (_ac) {
        _ac->BackStateExit();
    }
}

}  // namespace OriginLoad
