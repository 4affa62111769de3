-- A tab's script returns the function that is called with its view once that is open.
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UILabelBridge = luaBridge.UIBridge.UILabelBridge

return function(view)
    local angle = 0
    view:OnClick("turn", function()
        angle = (angle + 15) % 360
        TransformBridge.SetLocalEulerAngles(view.id, view.parts.square, 0, 0, angle)
        UILabelBridge.textSet(view.id, view.parts.angle, angle .. " degrees")
    end)
end
