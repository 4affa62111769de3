-- The 2D map with its hero, who walks to where the player taps. The map lies in the plane of x and y.
local Animations = require("Sample.AnimationEvents")  -- Each event has the number of its animation.
local NamePlate = require("Sample.NamePlate")
local View = require("Sample.View")
local CLog = ZUroz.Log.CLogLib.CLog
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local EngineBridgeManager = luaBridge.EngineBridge.EngineBridgeManager
local SceneBridgeManager = luaBridge.manager.SceneBridgeManager
local TouchStateBridgeManager = luaBridge.manager.TouchStateBridgeManager
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

-- `hero` is the handle of the hero's display object.
Grove = {hero = nil, entered = false}

local MAP, START_X, START_Y = 2, 16, 9.6
local HERO_DISPLAY, SPEED, FACING_DOWN = 100, 3.6, 180
local CLICK, ANY_FINGER = 3, -1

local function Position()
    return DisplayBridgeManager.GetPosValue(Grove.hero, 0, 0, 0)
end

local function Play(animation)
    local fadeTime, force = 0, false
    DisplayBridgeManager.PlayAnim(Grove.hero, Animations[animation], fadeTime, force)
end

function Grove.WalkTo(x, y)
    EngineBridgeManager.Go(Grove.hero, x, y, 0, SPEED, 0)
    if DisplayBridgeManager.IsInPathing(Grove.hero) then
        Play("run")
    end
end

local function OnArrived()
    Play("stand")
    local position = Position()
    CLog.InfoU(("The hero stands at (%.1f, %.1f)."):format(position.x, position.y))
end

-- Figures in one sorting layer are drawn in the order of their z, the farthest first, and the client leaves that to the
-- game. Here, what stands further up is farther away.
LuaEventMgr.Listen("PrepareRender", function()
    if Grove.entered then
        local position = Position()
        DisplayBridgeManager.SetPosXYZ(Grove.hero, position.x, position.y, position.y / 10)
    end
end)

LuaEventMgr.Listen("Quit", function()
    if Grove.entered then
        Grove.entered = false
        NamePlate.Remove(Grove)
        DisplayBridgeManager.DeleteDisplayObject(Grove.hero)
        EngineBridgeManager.UnloadCurrentScene()
    end
end)

local function OnTap(finger, position)
    if UICameraBridgeManager.IsOverUIFinger(finger) then
        return
    end
    local ray = SceneBridgeManager.RayMap(position.x, position.y, {0, 0, 0})
    local hit, x, y = ray.x == 1, ray.y, ray.z
    if hit then
        Grove.WalkTo(x, y)
    end
end

-- A 2D map begins to create its objects in the second frame after its ground has loaded, and its progress is 1 until
-- then. Paths are found from the moment when the ground has loaded.
local function WaitForTheMap(onLoaded, framesWithPaths)
    if framesWithPaths > 2 and EngineBridgeManager.GetLoadProgress(true) >= 1 then
        return onLoaded()
    end
    local hasPaths = #EngineBridgeManager.GetPath(START_X, START_Y, START_X + 1, START_Y) > 0
    CallTimer.After(0, function() WaitForTheMap(onLoaded, hasPaths and framesWithPaths + 1 or 0) end)
end

-- Calls `onEntered` once the map, the hero and the labels have loaded.
function Grove.Enter(onEntered)
    local waitingFor = 3
    local function OnLoaded()
        waitingFor = waitingFor - 1
        if waitingFor == 0 then
            TouchStateBridgeManager.AutoRegTouchState(LuaCallBackMgr.Register(OnTap), CLICK, "walk", ANY_FINGER)
            Grove.entered = true
            -- The name is drawn over the trees, and so shows where the hero is behind them.
            NamePlate.Add({handle = Grove.hero, ready = true, Position = Position}, "[ffd98a]Traveller")
            LuaSoundBridgeMgr.SetMusic("blossom")
            LuaSoundBridgeMgr.SetAmbience("birds")
            onEntered()
            CLog.InfoU("The grove is shown.")
        end
    end

    EngineBridgeManager.GoToMap(MAP, START_X, START_Y, 0)
    WaitForTheMap(OnLoaded, 0)

    local size, important, shown, noCallback, kind, trueWorld, waitsForAnimation = 1, true, true, 0, 1, 0, true
    Grove.hero = DisplayBridgeManager.CreateDisplayObject(
        HERO_DISPLAY, START_X, START_Y, FACING_DOWN, size, important, shown, LuaCallBackMgr.RegisterOnce(OnLoaded),
        noCallback, LuaCallBackMgr.Register(OnArrived), kind, trueWorld, waitsForAnimation)
    EngineBridgeManager.SetVIPObject(Grove.hero)  -- The camera follows this display.

    View.Open("grovehud", luaBridge.load.UIShowFacade.MainUI, LuaSoundBridgeMgr.BindSlider, OnLoaded)
end
