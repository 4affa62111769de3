-- Encodes an animation clip {name, loop, curves}. A curve is {path, property, keys} and animates the transform of the
-- node at `path`. A key is {time, value, slope}; the slope is optional.
local bytes = require("formats.bytes")

local function encodeKey(key)
    local slope, weight, unweighted = key[3] or 0, 1 / 3, 0
    return bytes.floats{key[1], key[2], slope, slope, weight, weight} .. bytes.int(unweighted)
end

local function encodeCurve(curve)
    local transform, noAxis, clampForever, hasInsertedKeys, insertedKeys = 1, 0, 8, false, 0
    return bytes.string(curve.path) .. bytes.string("NativeEngine.Transform") .. bytes.int(transform) ..
        bytes.string(curve.property) .. bytes.ints{noAxis, clampForever, clampForever} ..
        bytes.list(curve.keys, encodeKey) .. bytes.bool(hasInsertedKeys) .. bytes.int(insertedKeys)
end

return function(clip)
    local version, extension, frameRate, legacy, wrapMode = 2, "", 30, true, clip.loop and 2 or 8
    return bytes.int(version) .. bytes.string(extension) .. bytes.string(clip.name) .. bytes.float(frameRate) ..
        bytes.bool(legacy) .. bytes.int(wrapMode) .. bytes.list(clip.curves, encodeCurve) .. bytes.bool(clip.loop)
end
