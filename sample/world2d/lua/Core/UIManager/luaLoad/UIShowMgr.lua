-- The 2D game has no login: the loading screen stays until the map is there.
require("Sample.Grove")

UIShowMgr = {}

function UIShowMgr.InstOpenLogin()
    luaBridge.load.UIShowFacade.InitRoot(LuaCallBackMgr.RegisterOnce(function()
        local root = luaBridge.load.UIShowFacade.uirootComponent
        root.fitWidth, root.fitHeight = true, true
        Grove.Enter(luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading)
    end))
end

function UIShowMgr.IsStoryOut_Get()
    return false
end

function UIShowMgr.GetShieldUIDs()
    return {}
end
