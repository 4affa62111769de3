-- Encodes a cut scene of version 10 that plays in the game's own world and hides the game's UI. world/kit/cutscenes.lua
-- describes its members.
local bytes = require("formats.bytes")

local SMOOTH, LAZY = 0, 2

local function transition(key)
    return bytes.short(key.hold and LAZY or SMOOTH)
end

local function encodePosition(key)
    local points, stops, totalStopTime = {}, 0, 0
    for i = 2, #key do
        points[i - 1] = bytes.floats(key[i])
    end
    return bytes.short(#points) .. table.concat(points) .. transition(key) .. bytes.short(stops) ..
        bytes.float(totalStopTime)
end

local function encodeRotation(key)
    local euler, levelTangent, target = 0, 2, 3
    local direction = key.role and bytes.short(target) .. bytes.int(key.role) .. bytes.floats(key.offset)
        or key[2] == "path" and bytes.short(levelTangent)
        or bytes.short(euler) .. bytes.floats(key[2])
    return direction .. transition(key)
end

local function encodeAnimation(key)
    local noName, fade, noMount, playLength = bytes.string(""), 0.2, bytes.ints{0, 0}, 0
    return bytes.int(key[2]) .. noName .. bytes.float(fade) .. noMount .. noName .. noName .. bytes.float(playLength)
end

local trackKinds = {{"position", 1, encodePosition}, {"rotation", 3, encodeRotation}, {"animation", 5, encodeAnimation}}

local function encodeTracks(item)
    local tracks = {}
    for _, kind in ipairs(trackKinds) do
        local keys, type, encode = item[kind[1]], kind[2], kind[3]
        if keys then
            local parts = {bytes.shorts{type, #keys}}
            for i, key in ipairs(keys) do
                local progressPerSecond = keys[i + 1] and 1 / (keys[i + 1][1] - key[1]) or 0
                parts[i + 1] = bytes.floats{key[1], progressPerSecond} .. encode(key)
            end
            tracks[#tracks + 1] = table.concat(parts)
        end
    end
    return bytes.short(#tracks) .. table.concat(tracks)
end

-- Each returns the item's type and what follows its time window.
local itemKinds = {}

function itemKinds.camera(item)
    local hasFieldOfView = 2
    return 0, encodeTracks(item) .. bytes.short(hasFieldOfView) .. bytes.float(item.fieldOfView)
end

function itemKinds.role(item)
    local usesCopy = false
    return 1, encodeTracks(item) .. bytes.ints{item.role, item.display or 0} .. bytes.string(item.name) ..
        bytes.bool(usesCopy)
end

function itemKinds.panel(item)
    return 3, encodeTracks(item) .. bytes.int(item.template) .. bytes.string(item.name) .. bytes.int(item.id)
end

function itemKinds.shake(item)
    return 6, bytes.floats{item.strength, item.strength, item.strength, item.decay, item.decay, item.decay}
end

return function(cut)
    local items, hasPanel = {}, false
    for i, item in ipairs(cut) do
        local type, body = itemKinds[item.kind](item)
        items[i] = bytes.short(type) .. bytes.floats{item.from, item.to} .. body
        hasPanel = hasPanel or item.kind == "panel"
    end
    local version, trueWorld, mutesTheGame, showsGameUI, fog, hidesTheMap = 10, true, false, false, true, false
    local sceneId, noPlacement = 0, bytes.bool(false) .. bytes.bool(false)
    return bytes.short(version) .. bytes.bool(trueWorld) .. bytes.bool(mutesTheGame) .. bytes.bool(showsGameUI) ..
        bytes.bool(fog) .. bytes.bool(hidesTheMap) .. bytes.float(cut.length) .. bytes.bool(hasPanel) ..
        bytes.int(sceneId) .. noPlacement .. bytes.short(#items) .. table.concat(items) ..
        bytes.int(cut.playerRole or 0)
end
