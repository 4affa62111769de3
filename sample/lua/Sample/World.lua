-- The map with the hero and the other players. It raises the event "WorldEntered" once the map, the hero and his mount
-- have loaded, and "WorldLeft" before they go.
local Actor = require("Sample.Actor")
local Messages = require("Sample.Messages")
local NamePlate = require("Sample.NamePlate")
local Outfit = require("Sample.Outfit")
local CLog = ZUroz.Log.CLogLib.CLog
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local EngineBridgeManager = luaBridge.EngineBridge.EngineBridgeManager

-- `players` maps the server's ids to the actors of the other players.
World = {hero = nil, players = {}, entered = false}

local CAMERA_BIAS = {0, 2.1, 0}  -- The camera looks at a point above the hero, so that the sky is in view.
local ROLL_CALL_SECONDS = 1
local STAG = 10
local stag  -- the hero's mount, which may still be loading

-- The client hides the players that exceed the quality level's limit of shown figures. It leaves it to the game to show
-- them when others have gone. A player whom the game itself has hidden stays so.
local function RevealPlayers(hero)
    if World.hero ~= hero then
        return
    end
    local hidden, shown = {}, EngineBridgeManager.DisplayObjectQzNums()
    for _, player in pairs(World.players) do
        if not EngineBridgeManager.IsDisplayReallyShow(player.handle, false) then
            shown = shown - 1
            hidden[#hidden + 1] = player.ready and DisplayBridgeManager.IsShow(player.handle) and player or nil
        end
    end
    for i = 1, math.min(#hidden, EngineBridgeManager.MaxShowComplexObjectNums() - shown) do
        EngineBridgeManager.ForceShowDisplay(hidden[i].handle)
    end
    CallTimer.After(ROLL_CALL_SECONDS, function() RevealPlayers(hero) end)
end

local function WaitForTheMap(hero)
    if World.hero ~= hero then
        return
    elseif hero.ready and (hero.mount or Outfit.mount == "foot") and EngineBridgeManager.GetLoadProgress(true) >= 1 then
        World.entered = true
        LuaEventMgr.InstRaiseEvent("WorldEntered")
        RevealPlayers(hero)
    else
        CallTimer.After(0, function() WaitForTheMap(hero) end)
    end
end

-- `place` is the server's answer to the login.
function World.Enter(place)
    EngineBridgeManager.GoToMap(place.map, place.x, 0, place.z)
    EngineBridgeManager.SetCameraBias(CAMERA_BIAS)
    LostHpManager.Load()

    World.hero = Actor.New{display = place.display, x = place.x, z = place.z, direction = 200,
                           onReady = function(hero)
        hero:Wear(Outfit)
        World.SetMount(Outfit.mount)
    end}
    EngineBridgeManager.SetVIPObject(World.hero.handle)  -- The camera follows this display.
    WaitForTheMap(World.hero)
end

-- Lets the hero mount a stag as soon as that has loaded, or dismount.
function World.SetMount(mount)
    local hero = World.hero
    if mount == "stag" and not stag then
        local place = hero:Position()
        stag = Actor.New{display = STAG, x = place.x, z = place.z, direction = 200, speed = 6.5,
                         onReady = function(actor) actor:Carry(hero) end}
    elseif mount == "foot" and stag then
        if stag.rider then
            stag:Stop()
            stag:SetDown()
        end
        stag:Delete()
        stag = nil
    end
end

local function Remove(actor)
    NamePlate.Remove(actor)
    actor:Delete()
end

local function RemovePlayers()
    for _, player in pairs(World.players) do
        Remove(player)
    end
    World.players = {}
end

function World.Leave()
    if World.entered then
        World.entered = false
        LuaEventMgr.InstRaiseEvent("WorldLeft")
    end
    if World.hero then
        RemovePlayers()
        World.SetMount("foot")
        Remove(World.hero)
        World.hero = nil
        EngineBridgeManager.UnloadCurrentScene()
    end
end

-- Asks the server for the other players. It then reports their movements for as long as the connection lasts. Those of
-- an earlier connection may have left since.
function World.LookAround()
    RemovePlayers()
    SocketManager.Send(Messages.LookAround, {})
end

LuaEventMgr.Listen("WorldEntered", function()
    NamePlate.Add(World.hero, "[ffd98a]" .. LoginManager.playerName)
end)

LuaEventMgr.Listen("ActorArrived", function(actor)
    if actor == World.hero then
        local position = actor:Position()
        CLog.InfoU(("The hero stands at (%.1f, %.1f)."):format(position.x, position.z))
    end
end)

SocketManager.Listen(Messages.PlayerAppears, function(message)
    if World.entered and not World.players[message.id] then
        local player = Actor.New{display = message.display, x = message.x, z = message.z, direction = 180, speed = 3,
                                 inCrowd = true, onReady = function(player)
            if player.target then
                player:WalkTo(player.target.x, player.target.z)
            end
        end}
        World.players[message.id] = player
        NamePlate.Add(player, message.name)
    end
end)

SocketManager.Listen(Messages.PlayerLeaves, function(message)
    local player = World.players[message.id]
    if player then
        World.players[message.id] = nil
        Remove(player)
    end
end)

SocketManager.Listen(Messages.PlayerWalks, function(message)
    local player = World.players[message.id]
    if player and player.ready then
        player:WalkTo(message.x, message.z)
    elseif player then
        player.target = message
    end
end)
