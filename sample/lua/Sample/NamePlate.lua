-- A label that follows the head of an actor while the actor is shown.
local View = require("Sample.View")
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local EngineBridgeManager = luaBridge.EngineBridge.EngineBridgeManager
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

local NamePlate = {}

local OFF_SCREEN = -10000
local SEAT_HEIGHT = 0.6  -- how much higher the head of a rider is
-- Maps each actor with a plate to {text, requested, view}. Most actors of a crowd are hidden, so the view is not loaded
-- before its actor is first shown.
local plates = {}

-- The text may have markup.
function NamePlate.Add(actor, text)
    plates[actor] = {text = text}
end

function NamePlate.Remove(actor)
    if plates[actor] and plates[actor].view then
        plates[actor].view:Close()
    end
    plates[actor] = nil
end

local function Load(actor, plate)
    plate.requested = true
    View.Open("nameplate", luaBridge.load.UIShowFacade.Head, function(view)
        if plates[actor] == plate then
            plate.view = view
            luaBridge.UIBridge.UILabelBridge.textSet(view.id, view.parts.name, plate.text)
        else
            view:Close()
        end
    end)
end

local function Follow(actor, view, shown)
    local feet, height = actor:Position(), DisplayBridgeManager.GetHeadNameHeight(actor.handle)
    height = height + (actor.mount and SEAT_HEIGHT or 0)
    local head = UICameraBridgeManager.WorldToScreenPoint2(feet.x, feet.y + height, feet.z)
    local point = UICameraBridgeManager.ScreenToWorldPoint(head.x, shown and head.z > 0 and head.y or OFF_SCREEN, 0)
    TransformBridge.SetPosition(view.id, view.parts.name, point.x, point.y, 0)
end

LuaEventMgr.Listen("PrepareRender", function()
    for actor, plate in pairs(plates) do
        local shown = actor.ready and EngineBridgeManager.IsDisplayReallyShow(actor.handle, false)
        if plate.view then
            Follow(actor, plate.view, shown)
        elseif shown and not plate.requested then
            Load(actor, plate)
        end
    end
end)

return NamePlate
