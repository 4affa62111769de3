-- Logs in to the game server. It raises the event "LoggedIn" with the server's answer, which it also keeps in `world`.
local CLog = ZUroz.Log.CLogLib.CLog
local Messages = require("Sample.Messages")
require("Core.GlobalEvent.Manager.LuaEventMgr")
require("Core.Net.Sockets.SocketManager")

-- `attempt` is nil unless the server has yet to answer. `started` lasts from the first attempt until `Logout`.
LoginManager = {playerName = "Traveller", started = false, attempt = nil, world = nil}

local ANSWER_SECONDS = 10

-- Returns false if the player is logged in, or soon will be. If the server does not answer in time, the event
-- "SocketError" follows, as after any other failure.
function LoginManager.Login()
    if LoginManager.attempt or LoginManager.world then
        return false
    end
    local attempt = {}
    LoginManager.started, LoginManager.attempt = true, attempt
    SocketManager.Connect(ZUroz.Config.BuildConfig.serversUrl)
    CallTimer.After(ANSWER_SECONDS, function()
        if LoginManager.attempt == attempt then
            SocketManager.InstF_CloseSocketCon(true)
        end
    end)
    return true
end

function LoginManager.Logout()
    LoginManager.started, LoginManager.attempt, LoginManager.world = false, nil, nil
    SocketManager.InstF_CloseSocketCon(false)
end

-- The client calls it once the server has sent its message schema.
function LoginManager.SendLogin()
    SocketManager.Send(Messages.Login, {name = LoginManager.playerName})
end

-- The client calls it at the end of a check of the versions and of a reload. The loading screen is then shown.
function LoginManager.CheckFinishOnLogin()
    LuaEventMgr.InstRaiseEvent("CheckFinished")
end

SocketManager.Listen(Messages.EnterWorld, function(world)
    LoginManager.attempt, LoginManager.world = nil, world
    CLog.InfoU(("Logged in as %s: map %d at (%g, %g)."):format(LoginManager.playerName, world.map, world.x, world.z))
    LuaEventMgr.InstRaiseEvent("LoggedIn", world)
end)

LuaEventMgr.Listen("SocketError", function() LoginManager.attempt, LoginManager.world = nil, nil end)
