local Joystick = require("Sample.Joystick")
local ChatFaceLabelBridge = luaBridge.UIBridge.ChatFaceLabelBridge
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UIDragDropItemBridge = luaBridge.UIBridge.UIDragDropItemBridge
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UIResFacade = luaBridge.load.UIResFacade
local UIWidgetBridge = luaBridge.UIBridge.UIWidgetBridge

-- Each slot is both a source and a target. The player drags a copy of its gem, and the script swaps the contents.
local function SetUpSlots(view)
    local gems = {{1, 0.4, 0.42, 1}, {0.45, 0.9, 0.55, 1}, nil, nil, {0.45, 0.7, 1, 1}, nil, {0.85, 0.55, 1, 1}}
    local function Show(slot)
        UIWidgetBridge.SetColor(view.id, view.parts["gem" .. slot], unpack(gems[slot] or {1, 1, 1, 0}))
        UIDragDropItemBridge.SetInteractable(view.id, view.parts["slot" .. slot], gems[slot] and 1 or 0)
    end
    local missed = view:Callback(function()
        UILabelBridge.textSet(view.id, view.parts.dropStatus, "That is not a slot.")
    end)
    for slot = 1, 9 do
        local dropped = view:Callback(function(from)
            gems[from], gems[slot] = gems[slot], gems[from]
            Show(from)
            Show(slot)
            UILabelBridge.textSet(view.id, view.parts.dropStatus, ("Moved from slot %d to %d."):format(from, slot))
        end)
        UIDragDropItemBridge.AddComponent(view.id, view.parts["slot" .. slot], view.id, view.parts["gem" .. slot],
                                          slot, dropped, missed)
        Show(slot)
    end
end

local function SetUpJoystick(view)
    Joystick(view, "pad", 120, function(direction, deflection)
        local degrees = math.deg(math.atan2(direction.x, direction.y)) % 360
        local text = ("%.0f degrees at %.0f%%"):format(degrees, deflection * 100)
        UILabelBridge.textSet(view.id, view.parts.stickStatus, text)
    end)
end

local messages = {
    "[ffcc73]Mira:[-] Good morning! #f12",
    "[8cc8ff]Tarn:[-] I lost my sword in the lake,\nagain! #f29#f29",
    "[ffcc73]Mira:[-] Meet me here: &PS*Old Pier",
    "[9be6a0]小雨:[-] 我马上就来 #f12 等等我",
    "[8cc8ff]Tarn:[-] Found it! #f12#f12#f12",
}

local LEFT, TOP, GAP = -144, 170, 22  -- of the messages, which lie below each other

local function SetUpChat(view)
    local first = 0
    local function Show()
        local y = TOP
        for line = 1, 5 do
            local part = view.parts["line" .. line]
            ChatFaceLabelBridge.Clear(view.id, part)
            ChatFaceLabelBridge.SetTxt(view.id, part, messages[(first + line - 1) % #messages + 1])
            TransformBridge.SetLocalPosition(view.id, part, LEFT, y, 0)
            y = y - ChatFaceLabelBridge.GetSize(view.id, part).y - GAP
        end
    end
    -- The labels make their faces from this template. A load group keeps it loaded while the tab is open.
    local group = UIResFacade.inst:LoadByPathWithAutoUid(0, view:Callback(function(findId)
        UIResFacade.DestroyObject(findId)
        Show()
    end), false, {"ui_chat_face"}, false)
    view:OnClose(function() UIResFacade.inst:ExeDestroyResourcesByUid(group, true) end)
    view:OnClick("say", function()
        first = first + 1
        Show()
    end)
end

return function(view)
    SetUpSlots(view)
    SetUpJoystick(view)
    SetUpChat(view)
end
