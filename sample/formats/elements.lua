-- Encodes the element data in version 38: combines, each a list of tracks. world/kit/combines.lua lists the settings.
local bytes = require("formats.bytes")

local bool, float, floats, int, ints = bytes.bool, bytes.float, bytes.floats, bytes.int, bytes.ints

local VERSION, FRAMES_PER_SECOND = 38, 30
local bones = {hand = 6, chest = 8}
local zero, SOURCE_TO_DESTINATION = {0, 0, 0}, 3

-- The parts that several kinds of tracks share. Each includes those before it.

local function resource(track)
    local takesModelScale, replaceable = true, false
    return int(track.resource.id) .. bytes.string(track.resource.name) .. bool(takesModelScale) .. bool(replaceable)
end

local function onBone(track)
    local takesDisplaySize, innerRotation, sortingOrder, turnsWithBone = false, true, 0, false
    local followsSize, scaleDelta, scalesOffset = false, 0, false
    return resource(track) .. floats(zero) .. bool(takesDisplaySize) .. int(bones[track.bone or "chest"]) ..
        bool(innerRotation) .. int(sortingOrder) .. bool(turnsWithBone) .. bool(followsSize) .. float(scaleDelta) ..
        bool(scalesOffset)
end

local function betweenBones(track)
    return onBone(track) .. int(bones.chest)
end

local function flight(track)
    local stayAfterArrival = 0
    return betweenBones(track) .. float(stayAfterArrival)
end

local noRandomOffset = bool(false) .. floats(zero) .. floats(zero)

-- The type number of each kind, and the function that encodes what follows the head of its record.
local kinds = {
    attached = {1, onBone},
    placed = {2, function(track)
        local takesDisplaySize, turnsWithSource = false, true
        return resource(track) .. floats(zero) .. bool(takesDisplaySize) .. bool(turnsWithSource) .. noRandomOffset
    end},
    sound = {3, function(track)
        local atPosition, is3D = 0, track.onTarget
        return onBone(track) .. int(atPosition) .. bool(is3D)
    end},
    animation = {7, function(track)
        local skillEvent, speed, endFrame = 10, 1, 0
        return ints{track.animation, skillEvent} .. float(speed) .. int(endFrame)
    end},
    flash = {9, function(track) return bool(true) .. float(track.level) end},
    shake = {12, function(track)
        local strength, decay, shakesFocus = track.strength, track.strength / track.seconds, false
        return floats{strength, strength, strength, decay, decay, decay} .. bool(shakesFocus)
    end},
    straight = {22, function(track)
        local acceleration, facesTarget, hasFixedRotation = 0, true, false
        return flight(track) .. floats{track.speed, acceleration} .. bool(facesTarget) .. floats(zero) ..
            floats(zero) .. noRandomOffset .. noRandomOffset .. bool(hasFixedRotation) .. floats(zero) ..
            int(SOURCE_TO_DESTINATION)
    end},
    bolt = {28, function(track) return betweenBones(track) .. int(SOURCE_TO_DESTINATION) end},
    fade = {29, function(track)
        local down, finalAlpha = {0, -1, 0}, 0
        return floats(down) .. floats{track.speed, finalAlpha}
    end},
    arc = {44, function(track)
        local interpolation, facesAhead, onlyYaw, follows = 0, true, false, true
        return flight(track) .. floats(zero) .. floats(zero) .. ints{SOURCE_TO_DESTINATION, interpolation} ..
            float(track.speed) .. bool(facesAhead) .. bool(onlyYaw) .. float(-track.gravity) .. floats(zero) ..
            bool(follows)
    end},
}

local function encodeTrack(track, index, parentIndex)
    local kind, begin = kinds[track.kind], track.at or 0
    local afterParent, noLink, enabled, clamp, scaledTime = 0, -1, true, true, true
    local hitFrame = track.hitAt and track.hitAt * FRAMES_PER_SECOND or -1
    return bytes.string("FLAG_LOCUS") .. int(kind[1]) .. floats{begin, begin + (track.seconds or 0)} ..
        bool(not track.onTarget) .. ints{parentIndex or -1, index, parentIndex and afterParent or noLink, hitFrame} ..
        bool(enabled) .. bool(clamp) .. bool(not track.onTarget) .. bool(scaledTime) .. kind[2](track)
end

local function encodeCombine(combine)
    local records, keys, animated = {}, {}, false
    local function add(track, parentIndex)
        local index = #records
        records[index + 1] = encodeTrack(track, index, parentIndex)
        keys[index + 1] = bytes.string("FLAG_KEYS") .. bool(false)
        animated = animated or track.kind == "animation"
        for _, child in ipairs(track.afterwards or {}) do
            add(child, index)
        end
    end
    for _, track in ipairs(combine) do
        add(track)
    end
    local class, lifeTime, forever, weight, repeats, minBlankTime = "", 15, false, 1, false, 0
    local needs = bool(animated) .. bool(true) .. bool(false) .. bool(true) .. float(minBlankTime)
    return bytes.string("FLAG_COMBINE") .. int(combine.id) .. bytes.string(combine.name) .. bytes.string(class) ..
        float(lifeTime) .. bool(forever) .. int(weight) .. bool(repeats) .. bool(animated) .. needs ..
        int(#records) .. table.concat(records) .. int(#keys) .. table.concat(keys)
end

return function(combines)
    return int(VERSION) .. bytes.string("") .. bytes.list(combines, encodeCombine)
end
