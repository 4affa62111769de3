-- Three sliders mix a colour. A change event carries no value: the handler reads the control itself.
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UIProgressBarBridge = luaBridge.UIBridge.UIProgressBarBridge
local UIToggleBridge = luaBridge.UIBridge.UIToggleBridge

local channels = {"red", "green", "blue"}

return function(view)
    local id, parts = view.id, view.parts

    local function Mix()
        local color, hex = {}, ""
        for i, name in ipairs(channels) do
            color[i] = UIProgressBarBridge.GetValue(id, parts[name])
            local byte = math.floor(color[i] * 255 + 0.5)
            hex = hex .. ("%02X"):format(byte)
            UILabelBridge.textSet(id, parts[name .. "Value"], tostring(byte))
        end
        UILabelBridge.textSet(id, parts.swatch, ("[%s][b]#%s[/b][-]"):format(hex, hex))
        UIProgressBarBridge.SetValue(id, parts.brightness, 0.3 * color[1] + 0.59 * color[2] + 0.11 * color[3])
    end

    for _, name in ipairs(channels) do
        UIProgressBarBridge.AddEventHandler(id, parts[name], view:Callback(Mix))
        UIProgressBarBridge.RegistonDragFinished(id, parts[name], view:Callback(function()
            UILabelBridge.textSet(id, parts.status, "You released the " .. name .. " slider.")
        end))
    end

    -- A radio button also reports when another one of its group switches it off.
    UIToggleBridge.AddEventHandler(id, parts.coarse, view:Callback(function()
        local steps = UIToggleBridge.GetValue(id, parts.coarse) and 5 or 0
        for _, name in ipairs(channels) do
            UIProgressBarBridge.SetNumberOfSteps(id, parts[name], steps)
            UIProgressBarBridge.ForceUpdate(id, parts[name])
        end
        Mix()
    end))

    UIToggleBridge.AddEventHandler(id, parts.meter, view:Callback(function()
        UIProgressBarBridge.SetAlpha(id, parts.brightness, UIToggleBridge.GetValue(id, parts.meter) and 1 or 0)
    end))

    Mix()
end
