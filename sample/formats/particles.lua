-- Encodes the record of a particle system that emits billboards. vocabulary.lua lists the settings.
local bytes = require("formats.bytes")

local floats, short, bool = bytes.floats, bytes.short, bytes.bool
local yes, no = bool(true), bool(false)

-- A number is a constant, and {min, max} a random value for each particle.
local function curve(value)
    if type(value) == "number" then
        return short(0) .. bytes.float(value)
    end
    return short(3) .. floats{value[2], value[1]}
end

-- A curve that goes from one value to the other, fast at first and then more slowly.
local function easing(from, to)
    local keyed, multiplier, clamp = 1, 1, 8
    local function key(time, value, slope)
        return floats{slope, slope, 0, 0} .. short(0) .. floats{time, value}
    end
    return short(keyed) .. bytes.float(multiplier) .. short(2) .. key(0, from, 2.5 * (to - from)) .. key(1, to, 0) ..
        short(clamp) .. short(clamp)
end

-- Each key is {time, red, green, blue, alpha}.
local function gradient(keys)
    local alphas, colors = {short(#keys)}, {short(#keys)}
    for i, key in ipairs(keys) do
        alphas[i + 1] = floats{key[1], key[5]}
        colors[i + 1] = floats{key[1], key[2], key[3], key[4]}
    end
    local gradientMode, fixed = 1, false
    return short(gradientMode) .. bool(fixed) .. table.concat(alphas) .. table.concat(colors)
end

local LOCAL_SPACE, WORLD_SPACE = 0, 1

local function mainModule(spec)
    local duration, loop, prewarm, delay = 5, not spec.burst, not (spec.burst or spec.trailing), 0
    local rotation = spec.tumbled and {0, 2 * math.pi} or 0
    local white = short(0) .. floats{1, 1, 1, 1}
    local scaleWithHierarchy, unscaledTime, playOnAwake, velocityMode, maxParticles, randomSeed =
        0, no, yes, 0, 1000, yes
    return bytes.float(duration) .. bool(loop) .. bool(prewarm) .. curve(delay) .. curve(spec.lifetime) ..
        curve(spec.speed or 0) .. no .. curve(spec.size) .. no .. curve(rotation) .. white ..
        curve(spec.gravity or 0) .. short(spec.trailing and WORLD_SPACE or LOCAL_SPACE) .. bytes.float(1) ..
        unscaledTime .. short(scaleWithHierarchy) .. playOnAwake .. short(velocityMode) .. short(maxParticles) ..
        randomSeed
end

local function emissionModule(spec)
    local time, cycles, interval = 0, 1, 0.01
    local bursts = spec.burst and short(1) .. bytes.float(time) .. short(spec.burst) .. short(spec.burst) ..
        bytes.int(cycles) .. bytes.float(interval)
    return curve(spec.rate or 0) .. curve(spec.trailing or 0) .. (bursts or short(0))
end

local function shapeModule(spec)
    local sphere, box, filled, alignToDirection, randomDirection, sphericalDirection = 0, 5, 1, no, 0, 0
    local shape = spec.box and short(box) .. floats(spec.box) or short(sphere) .. floats{spec.radius or 0.001, filled}
    return yes .. shape .. alignToDirection .. floats{randomDirection, sphericalDirection}
end

local function lifetimeModules(spec)
    local velocity, limit, growth, spin, sheet = spec.velocity, 0, spec.growth, no, no
    return (velocity and yes .. short(LOCAL_SPACE) .. curve(velocity.x) .. curve(velocity.y) .. curve(0) or no) ..
        (spec.drag and yes .. no .. curve(limit) .. bytes.float(spec.drag) or no) .. yes .. gradient(spec.colors) ..
        (growth and yes .. no .. easing(growth[1], growth[2]) or no) .. spin .. sheet
end

local function renderer(spec)
    local billboard, stretched, flat, normalDirection, minSize, maxSize = 0, 1, 2, 1, 0, 1
    local alignment, cameraVelocityScale, lengthScale, sortMode, fudge, pivot = 0, 0, 1, 0, 0, {0, 0, 0}
    local mode = spec.stretch and stretched or spec.flat and flat or billboard
    local details = {[billboard] = short(alignment), [flat] = "",
                     [stretched] = floats{cameraVelocityScale, lengthScale, spec.stretch or 0}}
    return yes .. short(mode) .. floats{normalDirection, minSize, maxSize} .. details[mode] .. short(sortMode) ..
        bytes.float(fudge) .. floats(pivot)
end

local function material(spec)
    local offsetAndScale, tint, multiplier = {0, 0, 1, 1}, {0.5, 0.5, 0.5, 0.5}, 1
    return bytes.string(spec.texture.name) .. bytes.string(spec.shader.name) .. bytes.int(spec.shader.id) ..
        yes .. bytes.string(spec.texture.name) .. bytes.int(spec.texture.id) .. floats(offsetAndScale) ..
        floats(tint) .. bytes.float(multiplier)
end

return function(spec)
    return mainModule(spec) .. emissionModule(spec) .. shapeModule(spec) .. lifetimeModules(spec) .. renderer(spec) ..
        material(spec)
end
