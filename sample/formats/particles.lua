-- Encodes the record of a looping particle system that emits billboards from a box. vocabulary.lua lists the settings.
local bytes = require("formats.bytes")

local floats = bytes.floats

-- A number is a constant, and {min, max} a random value for each particle.
local function curve(value)
    if type(value) == "number" then
        return bytes.short(0) .. bytes.float(value)
    end
    return bytes.short(3) .. floats{value[2], value[1]}
end

-- Each key is {time, red, green, blue, alpha}.
local function gradient(keys)
    local alphas, colors = {bytes.short(#keys)}, {bytes.short(#keys)}
    for i, key in ipairs(keys) do
        alphas[i + 1] = floats{key[1], key[5]}
        colors[i + 1] = floats{key[1], key[2], key[3], key[4]}
    end
    local gradientMode, fixed = 1, false
    return bytes.short(gradientMode) .. bytes.bool(fixed) .. table.concat(alphas) .. table.concat(colors)
end

local yes, no = bytes.bool(true), bytes.bool(false)

return function(spec)
    local duration, loop, prewarm, delay, rotation, gravity, speed = 5, yes, yes, 0, 0, 0, 0
    local white = bytes.short(0) .. floats{1, 1, 1, 1}
    local localSpace, scaleWithHierarchy, unscaledTime, playOnAwake, velocityMode = 0, 0, no, yes, 0
    local maxParticles, randomSeed = 1000, yes
    local main = bytes.float(duration) .. loop .. prewarm .. curve(delay) .. curve(spec.lifetime) .. curve(speed) ..
        no .. curve(spec.size) .. no .. curve(rotation) .. white .. curve(gravity) .. bytes.short(localSpace) ..
        bytes.float(1) .. unscaledTime .. bytes.short(scaleWithHierarchy) .. playOnAwake .. bytes.short(velocityMode) ..
        bytes.short(maxParticles) .. randomSeed

    local rateOverDistance, burstCount = 0, 0
    local emission = curve(spec.rate) .. curve(rateOverDistance) .. bytes.short(burstCount)

    local box, alignToDirection, randomDirection, sphericalDirection = 5, no, 0, 0
    local shape = yes .. bytes.short(box) .. floats(spec.box) .. alignToDirection ..
        floats{randomDirection, sphericalDirection}

    local velocity = yes .. bytes.short(localSpace) .. curve(spec.velocity.x) .. curve(spec.velocity.y) .. curve(0)
    local limit, size, spin, sheet = no, no, no, no
    local overLifetime = velocity .. limit .. yes .. gradient(spec.colors) .. size .. spin .. sheet

    local billboard, normalDirection, minSize, maxSize, alignment, sortMode, fudge = 0, 1, 0, 0.5, 0, 0, 0
    local renderer = yes .. bytes.short(billboard) .. floats{normalDirection, minSize, maxSize} ..
        bytes.short(alignment) .. bytes.short(sortMode) .. bytes.float(fudge) .. floats{0, 0, 0}

    local offsetAndScale, tint, multiplier = {0, 0, 1, 1}, {0.5, 0.5, 0.5, 0.5}, 1
    local material = bytes.string(spec.texture.name) .. bytes.string(spec.shader.name) .. bytes.int(spec.shader.id) ..
        yes .. bytes.string(spec.texture.name) .. bytes.int(spec.texture.id) .. floats(offsetAndScale) ..
        floats(tint) .. bytes.float(multiplier)

    return main .. emission .. shape .. overLifetime .. renderer .. material
end
