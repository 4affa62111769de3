-- Change and submit callbacks carry no value: the script asks the widget for it.
local UIInputBridge = luaBridge.UIBridge.UIInputBridge
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UIPopupListBridge = luaBridge.UIBridge.UIPopupListBridge

return function(view)
    local id, parts = view.id, view.parts

    local function valueOf(field, default)
        local value = UIInputBridge.GetValue(id, parts[field])
        return value ~= "" and value or default
    end
    local function showSummary()
        local class = UIPopupListBridge.GetValue(id, parts.class) or "Traveller"
        local text = ("%s, level %s %s"):format(valueOf("name", "Nobody"), valueOf("level", "1"), class)
        UILabelBridge.textSet(id, parts.summary, text)
    end

    for _, field in ipairs{"name", "level", "password", "motto"} do
        UIInputBridge.AddChangeEventHandler(id, parts[field], view:Callback(showSummary))
        UIInputBridge.AddSubmitEventHandler(id, parts[field], view:Callback(function()
            UILabelBridge.textSet(id, parts.status, "You submitted the " .. field .. ".")
        end))
    end
    UIPopupListBridge.SetItems(id, parts.class, {"Warrior", "Mage", "Ranger", "剑客"})
    UIPopupListBridge.AddEventHandler(id, parts.class, view:Callback(showSummary))
    showSummary()
end
