-- Decides which screen the player sees. The client hands over to the scripts by calling InstOpenLogin.
require("Sample.GalleryView")
require("Sample.LoginView")

UIShowMgr = {}

local GREETING_SECONDS = 1.5
local RETRY_SECONDS = 3

function UIShowMgr.InstOpenLogin()
    LuaSoundBridgeMgr.Init()
    luaBridge.load.UIShowFacade.InitRoot(LuaCallBackMgr.RegisterOnce(function()
        -- The client fits the UI to the screen once. Fitting both sides keeps all of it visible in a resized window.
        local root = luaBridge.load.UIShowFacade.uirootComponent
        root.fitWidth, root.fitHeight = true, true
        -- Unloading the loading screen also tells the client that the start-up is over.
        LoginView.Open(luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading)
    end))
end

local entered = false

LuaEventMgr.Listen("LoggedIn", function(world)
    LoginView.SetStatus(("Welcome, [ffcc73]%s[-]. You are on map %d."):format(LoginManager.playerName, world.map))
    if not entered then
        entered = true
        CallTimer.After(GREETING_SECONDS, function() GalleryView.Open(LoginView.Close) end)
    end
end)

LuaEventMgr.Listen("SocketError", function()
    LoginView.SetStatus("There is no connection. Trying again...")
    CallTimer.After(RETRY_SECONDS, LoginManager.Login)
end)

function UIShowMgr.IsStoryOut_Get()
    return false
end

function UIShowMgr.GetShieldUIDs()
    return {}
end
