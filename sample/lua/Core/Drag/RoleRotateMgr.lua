-- Turns a figure while the player drags across a widget. The client follows the pointer and reports an angle.
local RoleRotateBridgeManager = luaBridge.manager.RoleRotateBridgeManager
local UIEventListenerBridge = luaBridge.UIBridge.UIEventListenerBridge

RoleRotateMgr = {}

local turntables = {}

-- `onTurn` receives the change of the angle in degrees. Returns the index for `Remove`.
function RoleRotateMgr.Add(view, part, onTurn)
    -- The client follows the pointer until a script ends the drag.
    local press = {view.id, view.parts[part], view:Callback(function(_, pressed)
        if not pressed then
            RoleRotateBridgeManager.DoEndDragHandler()
        end
    end)}
    UIEventListenerBridge.RegistOnPress(unpack(press))
    local index = RoleRotateBridgeManager.RegDrag(view.id, view.parts[part], 0)
    turntables[index] = {angle = 0, onTurn = onTurn, press = press}
    return index
end

function RoleRotateMgr.Remove(index)
    UIEventListenerBridge.RemoveOnPress(unpack(turntables[index].press))
    RoleRotateBridgeManager.UnregDrag(index)
    turntables[index] = nil
end

-- The client calls it when a drag begins.
function RoleRotateMgr.GetDirection(index)
    return turntables[index].angle
end

-- The client calls it in every frame of a drag.
function RoleRotateMgr.InstRotate(index, angle)
    local turntable = turntables[index]
    turntable.onTurn(angle - turntable.angle)
    turntable.angle = angle
end
