-- An open UI template. Bridges address a widget by two numbers: `view.id` and the widget's index in `view.parts`.
local protected = require("Core.Main.Protected")
local SceneNodeBridge = luaBridge.UIBridge.SceneNodeBridge
local UIEventListenerBridge = luaBridge.UIBridge.UIEventListenerBridge
local UIResFacade = luaBridge.load.UIResFacade
local UIShowFacade = luaBridge.load.UIShowFacade
local UIUtilBridge = luaBridge.utils.UIUtilBridge

local View = {}
View.__index = View

-- Loads the template and then calls `onLoad` with the view, which is not on a layer of the UI yet.
function View.Load(name, onLoad)
    local parts = require("Sample.Parts." .. name)  -- An unknown name fails here, where the traceback shows the caller.
    UIResFacade.LoadByPath(0, LuaCallBackMgr.RegisterOnce(function(findId)
        assert(findId ~= -1, "The screen " .. name .. " cannot be loaded, as the log says.")
        onLoad(setmetatable({id = findId, parts = parts, callbackIds = {},
                             clickedParts = {}, effectIds = {}, closing = {}}, View))
    end), false, {name}, false, 0)
end

-- Loads the template, opens it on a layer and then calls `onOpen` with the view. The client shows it one frame later.
-- The optional `onShown` is called then, and may remove what the view replaces.
function View.Open(name, layer, onOpen, onShown)
    View.Load(name, function(view)
        local uid, custom, x, y, isLocal, hasMask, direction = view.id, 0, 0, 0, true, false, "Default"
        local ownTween, hidesWorld, active, closesByDeactivating, slidesBands = false, false, true, true, false
        local maskAlpha, keptBand, tapCallback, hasGuide = 0.5, -1, 0, false
        UIShowFacade.OpenView(uid, view.id, layer, custom, x, y, isLocal, hasMask, direction, ownTween, hidesWorld,
                              active, closesByDeactivating, slidesBands, maskAlpha, keptBand, tapCallback, hasGuide)
        onOpen(view)
        if onShown then
            CallTimer.After(0, onShown)
        end
    end)
end

-- Returns a callback id for a bridge. The callback is dropped when the view closes.
function View:Callback(callback)
    local id = LuaCallBackMgr.Register(callback)
    table.insert(self.callbackIds, id)
    return id
end

function View:OnClick(part, callback)
    local id = self:Callback(callback)
    self.clickedParts[id] = self.parts[part]
    UIEventListenerBridge.RegistonClick(self.id, self.parts[part], id)
end

-- Loads an effect and plays it on a part. An inactive part becomes active then.
function View:PlayEffect(part, name)
    local loaded = LuaCallBackMgr.RegisterOnce(function(effectId)
        if self.closed then
            UIResFacade.DestroyObject(effectId)
            return
        end
        table.insert(self.effectIds, effectId)
        UIUtilBridge.UIEffectSortOrderAddChild(self.id, self.parts[part], effectId, 0)
        SceneNodeBridge.SetActive(self.id, self.parts[part], true)
    end)
    UIResFacade.LoadByPath(0, loaded, false, {name}, false, 0)
end

-- `Close` calls the function first.
function View:OnClose(action)
    table.insert(self.closing, action)
end

function View:Close()
    for _, action in ipairs(self.closing) do
        protected(action)
    end
    -- The client keeps a registration until it is removed, even when its widget has gone.
    for id, part in pairs(self.clickedParts) do
        UIEventListenerBridge.RemoveonClick(self.id, part, id)
    end
    for _, id in ipairs(self.callbackIds) do
        LuaCallBackMgr.Remove(id)
    end
    for _, id in ipairs(self.effectIds) do
        UIResFacade.DestroyObject(id)
    end
    self.closed = true
    UIShowFacade.CloseView(self.id, false, true)
    UIResFacade.DestroyObject(self.id)
end

return View
