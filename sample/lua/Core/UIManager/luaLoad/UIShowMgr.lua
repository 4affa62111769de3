-- The client hands over to the scripts by calling InstOpenLogin. The game itself begins in Sample/Game.lua.
local StartGame = require("Sample.Game")
local UIShowFacade = luaBridge.load.UIShowFacade

UIShowMgr = {}

function UIShowMgr.InstOpenLogin()
    LuaSoundBridgeMgr.Init()
    UIShowFacade.InitRoot(LuaCallBackMgr.RegisterOnce(function()
        -- The client fits the UI to the screen once. Fitting both sides keeps all of it visible in a resized window.
        UIShowFacade.uirootComponent.fitWidth, UIShowFacade.uirootComponent.fitHeight = true, true
        StartGame()
    end))
end

-- The client asks these two when it fits the UI to the screen.
function UIShowMgr.IsStoryOut_Get()
    return false
end

function UIShowMgr.GetShieldUIDs()
    return {}
end
