#pragma once

#include <string_view>

namespace runtime::lua {
class State;
}

namespace LightQz {

/// The Lua modules that LuaSingleton loads at every boot. Each defines the global table named like its last part, which
/// CsCallLuaMgr and CallBackManager call into.
class LuaClassPreload {
public:
    static constexpr std::string_view kModules[] = {
        "Core.Timer.CallTimer",
        "Core.Character.Control.CharacterMgr",
        "GameSystem.Chat.model.ChatCacheMgr",
        "GameSystem.ClickStream.ClickStreamMgr",
        "Core.Map.GameMapManager",
        "Core.GameLogin.LoginManager",
        "Core.LuaCallBackManager.LuaCallBackMgr",
        "Core.Display.Manager.LuaDisplayBridgeManager",
        "Core.GlobalEvent.Manager.LuaEventMgr",
        "GameSystem.ExtraPackage.LuaExtraPackageLoaderController",
        "Core.Main.LuaGlobal",
        "GameSystem.Data.LuaGlobalData",
        "Core.Lua.http.LuaHttpManager",
        "Core.OffLineReconnect.LuaOffLineReconnect",
        "Core.LuaPhone.LuaPhoneReceive",
        "Core.LuaPhone.LuaSefraReceive",
        "Core.Sound.Manager.LuaSoundBridgeMgr",
        "Core.Drag.RoleRotateMgr",
        "Core.Net.Sockets.SocketManager",
        "GameSystem.StorySystem.view.StoryViewMgr",
        "Core.UIManager.luaLoad.UIShowMgr",
        "Core.Net.Sockets.SocketPoolData",
        "Core.UI.LuaUrlLoadTexture",
        "GameSystem.mainView.control.MainViewMgr",
        "Core.Character.LostHp.LostHpManager",
        "GameSystem.UpLoadLog.Control.UpLoadLogControl",
        "Core.CustomResourceMgr.LuaCustomResourceMgr",
    };

    /// Requires the modules in this order. The first one that fails throws LuaError.
    static void LuaPreload(runtime::lua::State& state);
};

}  // namespace LightQz
