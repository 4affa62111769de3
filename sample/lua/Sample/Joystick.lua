-- The joystick reads no input itself, so this passes the touches of one finger on to it. Other fingers can press other
-- widgets meanwhile.
local JoystickBridge = luaBridge.joystick.JoystickBridge
local TouchStateBridgeManager = luaBridge.manager.TouchStateBridgeManager
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

local BEGAN, ENDED, ANY_FINGER = 1, 2, -1

-- A touch within `radius` of the part shows the joystick. `onSteer` is then called in every logic frame with its
-- direction on the screen and its deflection from 0 to 1. `onRelease` is optional.
return function(view, part, radius, onSteer, onRelease)
    local holder = nil  -- the finger that holds the joystick

    local function Release()
        if holder then
            JoystickBridge.ResetIfRelease(holder)
            holder = nil
            if onRelease then
                onRelease()
            end
        end
    end
    local function Steer(finger)
        if holder == finger then
            onSteer(JoystickBridge.GetDirXY(), JoystickBridge.GetMoveRate())
            CallTimer.After(0, function() Steer(finger) end)
        end
    end
    local function IsOnPart(position)
        local point = UICameraBridgeManager.ScreenToWorldPoint(position.x, position.y, 0)
        local place = TransformBridge.InverseTransformPoint(view.id, view.parts[part], point.x, point.y, 0)
        return place.x ^ 2 + place.y ^ 2 < radius ^ 2
    end

    local handlers = {}
    local function Listen(kind, handler)
        table.insert(handlers, TouchStateBridgeManager.AutoRegTouchState(view:Callback(handler), kind, "joystick",
                                                                         ANY_FINGER))
    end
    Listen(BEGAN, function(finger, position)
        if not holder and IsOnPart(position) then
            holder = finger
            JoystickBridge.ClickBegin(position.x, position.y, 0, finger)
            JoystickBridge.SetPos()
            JoystickBridge.TouchDragProcess(position.x, position.y, 0, finger)  -- The stick keeps its last deflection.
            Steer(finger)
        end
    end)
    for _, kind in ipairs{4, 5} do  -- A finger moves, or rests.
        Listen(kind, function(finger, position)
            if finger == holder then
                JoystickBridge.TouchDragProcess(position.x, position.y, 0, finger)
            end
        end)
    end
    Listen(ENDED, function(finger)
        if finger == holder then
            Release()
        end
    end)
    view:OnClose(function()
        for _, handler in ipairs(handlers) do
            TouchStateBridgeManager.UnRegTouchState(handler)
        end
        Release()
    end)
end
