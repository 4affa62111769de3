-- Decides which screen the player sees. It returns the function that shows the first one.
require("Sample.GalleryView")
require("Sample.HudView")
require("Sample.LoadingView")
require("Sample.LoginView")
require("Sample.Opening")
require("Sample.Roles")
require("Sample.World")

local GREETING_SECONDS = 0.6
local RETRY_SECONDS = 3

local OpenHud

local function OpenGallery()
    HudView.Close()
    World.hero:Stop()
    GalleryView.Open("hero", function()
        GalleryView.Close()
        local outfit = require("Sample.Outfit")
        World.hero:Wear(outfit)
        World.SetMount(outfit.mount)
        OpenHud()
    end)
end

local function LogOut()
    HudView.Close()
    LuaSoundBridgeMgr.SetAmbience(nil)
    LoginManager.Logout()
    LoginView.Open(World.Leave)
end

local function EnterWorld(place)
    LoadingView.Open(function()
        LoginView.Close()
        Roles.Close()
        World.Enter(place)
    end)
end

local function ShowWorld()
    LoadingView.Close()
    LuaSoundBridgeMgr.SetMusic("dusk")
    LuaSoundBridgeMgr.SetAmbience("shore")
end

function OpenHud()
    HudView.Open({widgets = OpenGallery, leave = LogOut}, ShowWorld)
end

-- After a lost connection the world goes on, but nobody may run through the picture of the opening.
LuaEventMgr.Listen("LoggedIn", function(place)
    LoginView.SetStatus(("Welcome, [ffcc73]%s[-]. You are on map %d."):format(LoginManager.playerName, place.map))
    CallTimer.After(GREETING_SECONDS, function()
        if LoginManager.world ~= place then
            return  -- The player has logged out meanwhile, or the connection is lost.
        elseif not World.hero then
            Roles.Choose(LoginView.Close, function() EnterWorld(place) end)
        elseif World.entered and not Opening.playing then
            World.LookAround()
        end
    end)
end)

LuaEventMgr.Listen("WorldEntered", function()
    Opening.Play(ShowWorld, function()
        World.LookAround()
        OpenHud()
    end)
end)

LuaEventMgr.Listen("SocketError", function()
    LoginView.SetStatus("The server does not answer. Trying again...")
    CallTimer.After(RETRY_SECONDS, function()
        if LoginManager.started then
            LoginManager.Login()
        end
    end)
end)

-- After a reload the login screen is still loading, and removes the loading screen itself.
LuaEventMgr.Listen("CheckFinished", function()
    if LoginView.view then
        luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading()
    end
end)

LuaEventMgr.Listen("Quit", function()
    LoginView.Close()
    Roles.Close()
    LoadingView.Close()
    GalleryView.Close()
    HudView.Close()
    World.Leave()
end)

return function()
    -- Unloading the loading screen also tells the client that the start-up is over.
    LoginView.Open(luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading)
end
