-- Decides what the player sees. The client hands over to the scripts by calling InstOpenLogin.
local CommonBridge = luaBridge.EngineBridge.CommonBridge

UIShowMgr = {}

local RETRY_SECONDS = 3

function UIShowMgr.InstOpenLogin()
    CommonBridge.ShowFirstLoading("Connecting to the server...")
    LoginManager.Login()
end

LuaEventMgr.Listen("LoggedIn", function(world)
    -- Unloading the loading screen tells the client that the start-up is over. A new one then shows the greeting.
    CommonBridge.UnloadFirstLoading()
    CommonBridge.ShowFirstLoading(("Welcome, %s. You are on map %d."):format(LoginManager.playerName, world.map))
end)

LuaEventMgr.Listen("SocketError", function()
    CommonBridge.ShowFirstLoading("There is no connection to the server. Trying again...")
    CallTimer.After(RETRY_SECONDS, LoginManager.Login)
end)

function UIShowMgr.IsStoryOut_Get()
    return false
end

function UIShowMgr.GetShieldUIDs()
    return {}
end
