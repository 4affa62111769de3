-- What the scene files of 2D and 3D maps have in common.
local bytes = require("formats.bytes")

local sceneFile = {}

local no, yes = bytes.bool(false), bytes.bool(true)

-- Encodes a placed object {resource, kinds, at, scale, min, max}. The two kinds are the type of the resource and that
-- of the engine object, and `min` and `max` are its visible bounds.
function sceneFile.objectRecord(object)
    local resource, scale = object.resource, object.scale
    local version, rotation, canPick, ownShader, autoStart, castsShadow, visible = 1, {0, 0, 0}, no, 0, yes, no, yes
    local sceneLayer, sceneModels, trueWorld = 0, 8, 0
    local shown, delayed, delays, noLightMaps = yes, no, {0, 0}, {-1, -1, 0}
    return bytes.int(version) .. bytes.floats(object.at) .. bytes.floats{scale, scale, scale} ..
        bytes.floats(rotation) .. bytes.floats(object.min) .. bytes.floats(object.max) .. canPick ..
        bytes.byte(ownShader) .. autoStart .. castsShadow .. visible .. bytes.int(resource.id) ..
        bytes.string(resource.name) .. bytes.ints{0, 0} .. bytes.string(resource.name) .. bytes.ints(object.kinds) ..
        bytes.ints{sceneLayer, sceneModels, trueWorld} .. shown .. delayed .. bytes.ints(delays) ..
        bytes.ints(noLightMaps)
end

-- Each block is {name, version, body}, in the slot of its type.
function sceneFile.encode(name, slotCount, blocks)
    local fileType, fileVersion, flags = 1001, 2, 0
    local parts = {bytes.int(fileType), bytes.string(name), bytes.ints{fileVersion, slotCount, flags}}
    for slot = 0, slotCount - 1 do
        local block = blocks[slot]
        parts[#parts + 1] = block and
            yes .. bytes.int(slot) .. bytes.string(block[1]) .. bytes.int(block[2]) .. bytes.blob(block[3]) or no
    end
    return table.concat(parts)
end

return sceneFile
