-- Plays element combines. world/skills.lua describes them.
local Combines = require("Sample.Combines")
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local ElementBridgeManager = luaBridge.manager.ElementBridgeManager

local Combine = {}

local TRUE_WORLD = 0
local playing = {}  -- maps the handles to their callback ids

local function Forget(handle)
    for _, id in ipairs(playing[handle]) do
        LuaCallBackMgr.Remove(id)
    end
    playing[handle] = nil
end

-- `GetDirection` returns the direction of the figure's right side.
local function Rotation(actor)
    return DisplayBridgeManager.GetDirection(actor.handle) - 90
end

-- Loads the effects of all combines, so that the first skill plays without a delay.
function Combine.PreloadAll()
    local ids = {}
    for _, id in pairs(Combines) do
        table.insert(ids, id)
    end
    local locked, noCallback = false, 0
    luaBridge.EngineBridge.EngineBridgeManager.PreLoadElementsResource(ids, locked, noCallback)
end

-- Combine.Play("ember", {caster = actor, target = actor, onHit = function, onEnd = function}). The functions are
-- optional.
function Combine.Play(name, spec)
    local caster, target, handle = spec.caster, spec.target, nil
    local from, to = caster:Position(), target:Position()
    local hitId = LuaCallBackMgr.Register(spec.onHit)
    local endId = LuaCallBackMgr.Register(function()
        Forget(handle)
        if spec.onEnd then
            spec.onEnd()
        end
    end)
    local important, rate, offsetStage, sameResource, preload = true, 1, false, "", false
    local noItem, noCallback, deletesItself, scale, skippedSeconds = 0, 0, true, 1, 0
    handle = ElementBridgeManager.CreateElementCombine(
        Combines[name], caster.handle, target.handle, from.x, from.y, from.z, to.x, to.y, to.z,
        Rotation(caster), Rotation(target), important,
        noCallback, endId, hitId, rate, rate, rate, offsetStage, TRUE_WORLD,
        sameResource, sameResource, sameResource, sameResource, preload, sameResource, 0, 0, 0, noItem,
        hitId, deletesItself, scale, skippedSeconds)
    playing[handle] = {hitId, endId}
end

LuaEventMgr.Listen("WorldLeft", function()
    for handle in pairs(playing) do
        ElementBridgeManager.DeleteElementCombine(handle, true)
        Forget(handle)
    end
end)

return Combine
