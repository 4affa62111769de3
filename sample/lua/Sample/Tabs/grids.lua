-- Each item of these lists is a UI instance of its own, so bridges address its widgets by the item's find id.
local UI = luaBridge.UIBridge
local UIResFacade = luaBridge.load.UIResFacade
local slotParts = require("Sample.Parts.grid_slot")
local entryParts = require("Sample.Parts.menu_entry")
local titleParts = require("Sample.Parts.tree_title")
local rowParts = require("Sample.Parts.tree_item")

local gems = {"[ffcc73]◆", "[80ccff]●", "[ff808c]▲", "[8ce699]■", "[cc99ff]★"}
local regions = {
    {name = "Lakeland", "Mirror Lake", "Reed Marsh", "Old Mill"},
    {name = "Highlands", "Copper Mine", "Eagle Pass", "North Gate", "Snow Shrine"},
    {name = "Forest", "Fox Hollow", "Elder Oak"},
    {name = "Coast", "Salt Harbour", "Lighthouse", "Gull Rock"},
}

local function FillSlot(slot, index)
    UI.UILabelBridge.textSet(slot, slotParts.number, tostring(index + 1))
    UI.UILabelBridge.textSet(slot, slotParts.gem, gems[index % #gems + 1])
end

-- A tree gets all its entries again whenever one opens or closes. It returns its title rows, -1, and its item rows.
local function StartTree(view)
    local open, chosen = {Lakeland = true}, ""
    local actions = {}  -- what a click does, by the find id of the row

    local function SetAction(row, part, action)
        if not actions[row] then
            UI.UIEventListenerBridge.RegistonClick(row, part, view:Callback(function() actions[row]() end))
        end
        actions[row] = action
    end

    local function Build()
        local offsets, ids, parents, expanded = {}, {}, {}, {}
        local function Add(id, parent)
            local i = #ids + 1
            offsets[i], ids[i], parents[i], expanded[i] = 0, id, parent, open[id] == true
        end
        for _, region in ipairs(regions) do
            Add(region.name, "0")
            for _, place in ipairs(region) do
                Add(place, region.name)
            end
        end
        local rows = UI.MyTreeBridge.SetData(view.id, view.parts.tree, offsets, ids, parents, ids, expanded)

        local nextRow = #regions + 2
        for i, region in ipairs(regions) do
            local name, isOpen = region.name, open[region.name] == true
            UI.MyTreeTitleItemBridge.SetData(rows[i], 0, 0, name, "0", name, isOpen, "", "", true, false)
            SetAction(rows[i], titleParts.body, function()
                open[name] = not isOpen
                Build()
                UI.MyTreeBridge.ResetScrollViewPos(view.id, view.parts.tree)
            end)
            for _, place in ipairs(isOpen and region or {}) do
                UI.MyTreeItemBridge.SetMyTreeData(rows[nextRow], 0, 0, place, name, 1, place, false)
                UI.MyTreeItemBridge.SetSelected(rows[nextRow], 0, place == chosen)
                SetAction(rows[nextRow], rowParts.body, function()
                    chosen = place
                    UI.UILabelBridge.textSet(view.id, view.parts.chosen, place .. ", " .. name)
                    Build()
                end)
                nextRow = nextRow + 1
            end
        end
    end

    -- Unlike the grids, a tree does not load its templates. The load group keeps them until the view closes.
    local loaded = LuaCallBackMgr.RegisterOnce(function(unusedInstance)
        UIResFacade.DestroyObject(unusedInstance)
        if not view.closed then
            UI.MyTreeBridge.SetTitleAndItemName(view.id, view.parts.tree, "tree_title", "tree_item")
            Build()
        end
    end)
    UIResFacade.LoadByPath(0, loaded, false, {"tree_title", "tree_item"}, false, view.id)
    view:OnClose(function() UIResFacade.DestroyResourcesByUid(view.id) end)
end

-- A template grid reports the find ids of all its items after each SetData. The menu's entries are such a grid too.
local function StartBag(view)
    local onFilled = view:Callback(function(slots, last)
        for i = 0, last do
            FillSlot(slots[i], i)
        end
    end)
    UI.MyUIGridBridge.SetItemLoadPath(view.id, view.parts.bag, "grid_slot")
    UI.MyUIGridBridge.SetData(view.id, view.parts.bag, onFilled, 12)

    local amounts = {6, 12, 16}
    UI.MyUIGridBridge.SetItemLoadPath(view.id, view.parts.entries, "menu_entry")
    UI.MyUIGridBridge.SetData(view.id, view.parts.entries, view:Callback(function(entries)
        for i, amount in ipairs(amounts) do
            UI.UILabelBridge.textSet(entries[i - 1], entryParts.text, amount .. " items")
            UI.UIEventListenerBridge.RegistonClick(entries[i - 1], entryParts.body, view:Callback(function()
                UI.MyUIGridBridge.SetData(view.id, view.parts.bag, onFilled, amount)
                UI.MyMenuListBridge.DoMenuActive(view.id, view.parts.menu, false)
            end))
        end
    end), #amounts)
    view:OnClick("amount", function() UI.MyMenuListBridge.DoMenuActive(view.id, view.parts.menu, true) end)
end

-- A reusable grid reports only indexes. Its spare items form a queue, of which the script keeps a copy.
local function StartVault(view)
    local count, spare, shown = 100000, {}, {}
    local onMade = view:Callback(function(slots)
        for i = 0, slots.Count - 1 do
            table.insert(spare, slots[i])
        end
    end)
    local onShow = view:Callback(function(_, index)
        shown[index] = table.remove(spare, 1)
        FillSlot(shown[index], index)
    end)
    local onHide = view:Callback(function(_, index)
        table.insert(spare, shown[index])
        shown[index] = nil
    end)
    UI.MyReusableGridBridge.SetItemLoadPath(view.id, view.parts.vault, "grid_slot")
    UI.MyReusableGridBridge.SetData(view.id, view.parts.vault, count, onMade, onShow, onHide)
    view:OnClick("last", function() UI.MyReusableGridBridge.ScrollTo(view.id, view.parts.vault, count - 1) end)
end

return function(view)
    StartTree(view)
    StartBag(view)
    StartVault(view)
end
