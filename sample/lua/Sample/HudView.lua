-- The controls over the world: a tap or the joystick makes the hero walk. It raises "HudOpened" with its view, so that
-- other scripts can drive their parts of it.
require("Sample.Skills")
local Joystick = require("Sample.Joystick")
local View = require("Sample.View")
local CLog = ZUroz.Log.CLogLib.CLog
local SceneBridgeManager = luaBridge.manager.SceneBridgeManager
local SceneNodeBridge = luaBridge.UIBridge.SceneNodeBridge
local TouchStateBridgeManager = luaBridge.manager.TouchStateBridgeManager
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

HudView = {view = nil}

local CLICK, ANY_FINGER = 3, -1
local PAD_RADIUS, DEAD_ZONE, STEP = 120, 0.2, 0.7

local function OnTap(finger, position)
    if UICameraBridgeManager.IsOverUIFinger(finger) then
        return
    end
    local ray = SceneBridgeManager.RayMap(position.x, position.y, {0, 0, 0})
    local hit, x, y, z = ray.x == 1, ray.y, ray.z, ray.w
    -- A ray into the sky meets the ground behind the camera.
    if hit and UICameraBridgeManager.WorldToScreenPoint2(x, y, z).z > 0 then
        Skills.AfterCast(function() World.hero:WalkTo(x, z) end)
    end
end

-- Walks a short step in the joystick's direction. If that is blocked, the hero slides along the obstacle.
local function Steer(direction, deflection)
    if Skills.IsCasting() then
        return
    elseif deflection > DEAD_ZONE then
        local from = World.hero:Position()
        for _, turn in ipairs{0, 0.5, -0.5, 1, -1} do
            local angle = math.atan2(direction.x, direction.y) + turn
            local x, z = from.x + math.sin(angle) * STEP, from.z + math.cos(angle) * STEP
            if SceneBridgeManager.CanArrive(x, z) then
                return World.hero:WalkTo(x, z)
            end
        end
    end
    World.hero:Stop()
end

-- `actions` has the functions `widgets` and `leave` for the two buttons.
function HudView.Open(actions, onShown)
    View.Open("hud", luaBridge.load.UIShowFacade.MainUI, function(view)
        HudView.view = view
        view:OnClick("widgets", actions.widgets)
        view:OnClick("leave", actions.leave)

        Joystick(view, "pad", PAD_RADIUS, function(direction, deflection)
            SceneNodeBridge.SetActive(view.id, view.parts.restingStick, false)
            Steer(direction, deflection)
        end, function()
            SceneNodeBridge.SetActive(view.id, view.parts.restingStick, true)
            World.hero:Stop()
        end)
        local taps = TouchStateBridgeManager.AutoRegTouchState(view:Callback(OnTap), CLICK, "walk", ANY_FINGER)
        view:OnClose(function() TouchStateBridgeManager.UnRegTouchState(taps) end)

        LuaEventMgr.InstRaiseEvent("HudOpened", view)
        CLog.InfoU("The controls are shown.")
    end, onShown)
end

function HudView.Close()
    if HudView.view then
        HudView.view:Close()
        HudView.view = nil
    end
end
