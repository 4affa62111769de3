-- Turns a figure while the player drags across a widget. The client follows the pointer and reports an angle.
RoleRotateMgr = {}

local turntables = {}

-- `onTurn` receives the change of the angle in degrees. Returns the index for `Remove`.
function RoleRotateMgr.Add(view, part, onTurn)
    local index = luaBridge.manager.RoleRotateBridgeManager.RegDrag(view.id, view.parts[part], 0)
    turntables[index] = {angle = 0, onTurn = onTurn}
    return index
end

function RoleRotateMgr.Remove(index)
    luaBridge.manager.RoleRotateBridgeManager.DoEndDragHandler()
    luaBridge.manager.RoleRotateBridgeManager.UnregDrag(index)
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
