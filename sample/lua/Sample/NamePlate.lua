-- A label that follows the head of an actor.
local View = require("Sample.View")
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

local NamePlate = {}

local OFF_SCREEN = -10000
-- Maps each actor with a plate to its view, or to false while that is loading.
local views = {}

-- The text may have markup.
function NamePlate.Add(actor, text)
    views[actor] = false
    View.Open("nameplate", luaBridge.load.UIShowFacade.Head, function(view)
        if views[actor] == false then
            views[actor] = view
            luaBridge.UIBridge.UILabelBridge.textSet(view.id, view.parts.name, text)
        else
            view:Close()
        end
    end)
end

function NamePlate.Remove(actor)
    if views[actor] then
        views[actor]:Close()
    end
    views[actor] = nil
end

LuaEventMgr.Listen("PrepareRender", function()
    for actor, view in pairs(views) do
        if view then
            local feet, height = actor:Position(), DisplayBridgeManager.GetHeadNameHeight(actor.handle)
            local head = UICameraBridgeManager.WorldToScreenPoint2(feet.x, feet.y + height, feet.z)
            local isInFront = actor.ready and head.z > 0
            local point = UICameraBridgeManager.ScreenToWorldPoint(head.x, isInFront and head.y or OFF_SCREEN, 0)
            TransformBridge.SetPosition(view.id, view.parts.name, point.x, point.y, 0)
        end
    end
end)

return NamePlate
