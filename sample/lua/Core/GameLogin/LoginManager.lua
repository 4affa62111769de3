-- Logs in to the game server. It raises the event "LoggedIn" with the server's answer, which it also keeps in `world`.
local CLog = ZUroz.Log.CLogLib.CLog
local Messages = require("Sample.Messages")
require("Core.GlobalEvent.Manager.LuaEventMgr")
require("Core.Net.Sockets.SocketManager")

LoginManager = {playerName = "Traveller", started = false, world = nil}

function LoginManager.Login()
    LoginManager.started, LoginManager.world = true, nil
    SocketManager.Connect(ZUroz.Config.BuildConfig.serversUrl)
end

function LoginManager.Logout()
    LoginManager.started, LoginManager.world = false, nil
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
    LoginManager.world = world
    CLog.InfoU(("Logged in as %s: map %d at (%g, %g)."):format(LoginManager.playerName, world.map, world.x, world.z))
    LuaEventMgr.InstRaiseEvent("LoggedIn", world)
end)
