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

    -- The limit of the motto is what its label can show, which depends on the characters and the line breaks. The field
    -- has a higher limit, without which a long paste would take seconds here.
    local function CutMotto()
        local motto, unused = UIInputBridge.GetValue(id, parts.motto), ""
        local height = luaBridge.UIBridge.UIWidgetBridge.height(id, parts.mottoText)
        local fitting = motto
        while not UILabelBridge.Wrap(id, parts.mottoText, fitting, unused, height) do
            fitting = fitting:gsub("[^\128-\191][\128-\191]*$", "")  -- without the last character
        end
        if fitting ~= motto then
            UIInputBridge.SetValue(id, parts.motto, fitting)
        end
    end
    UIInputBridge.AddChangeEventHandler(id, parts.motto, view:Callback(CutMotto))

    for _, field in ipairs{"name", "level", "password", "motto"} do
        UIInputBridge.AddChangeEventHandler(id, parts[field], view:Callback(showSummary))
        UIInputBridge.AddSubmitEventHandler(id, parts[field], view:Callback(function()
            UILabelBridge.textSet(id, parts.status, "You submitted the " .. field .. ".")
        end))
        view:OnClose(function() UIInputBridge.SaveValue(id, parts[field]) end)  -- A password is never stored.
    end
    UIPopupListBridge.SetItems(id, parts.class, {"Warrior", "Mage", "Ranger", "剑客"})
    UIPopupListBridge.AddEventHandler(id, parts.class, view:Callback(showSummary))
    showSummary()
end
