-- The joystick reads no input itself, so this passes the pointer on to it in every frame of a press.
local JoystickBridge = luaBridge.joystick.JoystickBridge
local UICameraBridge = luaBridge.UIBridge.UICameraBridge
local UIEventListenerBridge = luaBridge.UIBridge.UIEventListenerBridge

local FINGER = 0

-- A press on the part of the view shows the joystick. `onSteer` is then called again and again with its direction on
-- the screen and its deflection from 0 to 1. `onRelease` is optional.
return function(view, part, onSteer, onRelease)
    local function Steer()
        if not view.closed and JoystickBridge.IsDraging() then
            local point = UICameraBridge.lastEventPosition()
            JoystickBridge.TouchDragProcess(point.x, point.y, 0, FINGER)
            onSteer(JoystickBridge.GetDirXY(), JoystickBridge.GetMoveRate())
            CallTimer.After(0, Steer)
        end
    end
    UIEventListenerBridge.RegistOnPress(view.id, view.parts[part], view:Callback(function(_, pressed)
        if pressed then
            local point = UICameraBridge.lastEventPosition()
            JoystickBridge.ClickBegin(point.x, point.y, 0, FINGER)
            JoystickBridge.SetPos()
            Steer()
        else
            JoystickBridge.ResetIfRelease(FINGER)
            if onRelease then
                onRelease()
            end
        end
    end))
end
