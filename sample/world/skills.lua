-- The hero's three skills and the end of a monster: their effects, sounds and combines. lua/Sample/Skills.lua plays
-- them.
local encodeBolt = require("formats.bolt")
local material = require("formats.material")
local abs, exp, sin, pi = math.abs, math.exp, math.sin, math.pi

-- Effects ------------------------------------------------------------------------------------------------------------

local ADDITIVE = "lightqz/particle/particle_add_color"

-- A white texture. `alphaAt` receives x and y from -1 to 1, and their distance from the centre.
local function mask(id, name, alphaAt)
    return texture{id = id, name = name, image = image.paint(64, 64, function(column, row)
        local x, y = column / 32 - 1, row / 32 - 1
        return 1, 1, 1, alphaAt(x, y, math.sqrt(x * x + y * y))
    end)}
end
local glow = mask(40001001, "glow", function(_, _, distance) return math.max(0, 1 - distance) ^ 2 * 1.4 end)
local cloud = mask(40001002, "cloud", function(x, y, distance)
    return math.max(0, 1 - distance) * (1.1 + 0.3 * sin(7 * x + 2 * sin(5 * y)) * sin(6 * y + 1))
end)
local star = mask(40001003, "star", function(x, y, distance)
    return math.max(0, 1 - distance) * (exp(-22 * abs(x)) + exp(-22 * abs(y)) + 1.4 * exp(-7 * distance)) * 1.5
end)
local ring = mask(40001004, "ring", function(_, _, distance)
    return distance < 0.9 and exp(9 * (distance - 0.9)) or math.max(0, (0.98 - distance) / 0.08)
end)

local function emitter(texture, spec)
    local height = spec.height or 0
    spec.shader, spec.texture, spec.height = ADDITIVE, texture, nil
    return node(texture.name){position = {0, height, 0}, particles(spec)}
end

-- Colours that pass through the given ones over a particle's life, while the particle fades from `alpha` to nothing.
local function fading(alpha, ...)
    local keys, count = {}, select("#", ...)
    for i, hex in ipairs{...} do
        local color, time = rgb(hex), (i - 1) / (count - 1)
        keys[i] = {time, color[1], color[2], color[3], alpha * (1 - time ^ 2)}
    end
    return keys
end

local FIRST_EFFECT = 30000101

local function skillEffect(name, members)
    local spec = {id = idOf(FIRST_EFFECT, name), name = name, root = node(name)(members)}
    effect(spec)
    return spec
end

-- Each school has three colours, from the hottest to the coolest.
local fire, ice, storm = {0xffe9a8, 0xff7a1c, 0xc81e0a}, {0xe8fbff, 0x5cc8ff, 0x2a50e0}, {0xffffff, 0xb48cff, 0x5a30e8}
local CHEST = 0.65

local function gathering(name, hues)
    return skillEffect(name, {
        emitter(glow, {rate = 20, lifetime = 0.25, size = {1.1, 1.5}, colors = fading(0.6, unpack(hues))}),
        emitter(star, {rate = 60, radius = 0.9, speed = -2, lifetime = 0.3, size = {0.3, 0.55}, tumbled = true,
                       colors = fading(1, hues[2], hues[1], hues[1])}),
    })
end

-- A flash, a ring on the ground and flying sparks, with further emitters.
local function impact(name, hues, more)
    return skillEffect(name, {
        emitter(glow, {height = CHEST, burst = 1, lifetime = 0.3, size = 3.6, growth = {0.5, 1},
                       colors = fading(0.9, unpack(hues))}),
        emitter(ring, {height = 0.06, flat = true, burst = 1, lifetime = 0.5, size = 4, growth = {0.15, 1},
                       colors = fading(1, unpack(hues))}),
        emitter(glow, {height = CHEST, burst = 32, radius = 0.15, speed = {6, 12}, drag = 0.1, gravity = 0.5,
                       stretch = 0.06, lifetime = {0.3, 0.65}, size = {0.12, 0.2},
                       colors = fading(1, hues[1], hues[1], hues[2])}),
        more,
    })
end

local fireball = skillEffect("fireball", {
    emitter(glow, {rate = 30, lifetime = 0.12, size = {1.1, 1.4}, colors = fading(0.7, fire[1], fire[2], fire[2])}),
    emitter(cloud, {trailing = 16, radius = 0.1, speed = {0.1, 0.6}, gravity = -0.25, lifetime = {0.22, 0.4},
                    tumbled = true, size = {0.5, 0.8}, growth = {1, 0.3},
                    colors = fading(0.6, 0xff9a30, 0xf05010, fire[3])}),
    emitter(glow, {trailing = 7, radius = 0.2, speed = {0.5, 2}, lifetime = {0.25, 0.5}, size = {0.08, 0.16},
                   colors = fading(1, unpack(fire))}),
})
local blaze = impact("blaze", fire, {
    emitter(cloud, {height = CHEST, burst = 30, radius = 0.5, speed = {3, 6}, drag = 0.16, gravity = -0.7,
                    tumbled = true, lifetime = {0.45, 0.8}, size = {1, 1.6}, growth = {0.5, 1},
                    colors = fading(0.6, 0xff9a30, 0xf05010, fire[3])}),
})

local comet = skillEffect("comet", {
    emitter(star, {rate = 24, lifetime = 0.14, size = {1.2, 1.7}, tumbled = true,
                   colors = fading(0.9, ice[1], ice[1], ice[2])}),
    emitter(glow, {trailing = 16, lifetime = 0.45, size = 0.6, growth = {1, 0.25},
                   colors = fading(0.5, ice[2], ice[2], ice[3])}),
    emitter(star, {trailing = 7, radius = 0.25, speed = {0.2, 0.9}, gravity = 0.2, lifetime = {0.4, 0.8},
                   size = {0.16, 0.36},
                   tumbled = true, colors = fading(1, unpack(ice))}),
})
local shatter = impact("shatter", ice, {
    emitter(star, {height = CHEST, burst = 30, radius = 0.5, speed = {3, 7}, drag = 0.12, gravity = 0.25,
                   tumbled = true, lifetime = {0.5, 0.9}, size = {0.3, 0.7}, colors = fading(1, unpack(ice))}),
    emitter(cloud, {height = 0.05, flat = true, burst = 3, lifetime = 0.9, size = 3, growth = {0.4, 1}, tumbled = true,
                    colors = fading(0.5, ice[2], ice[2], ice[3])}),
})

local boltMaterial = {id = 60001001, name = "lightning_lines"}
resource{id = boltMaterial.id, name = boltMaterial.name, type = "material", folder = "material/", extension = ".Qz",
         plain = true, tree = asset "bolt_core",
         data = material.encode(boltMaterial.name, findShader(ADDITIVE).id, 3000, {{
             id = propertyIds._MainTex,
             texture = texture{id = 40001006, name = "bolt_core", image = image.paint(64, 2, function(column)
                 local core = 1 - abs(column / 32 - 1)
                 local color = mix(rgb(storm[3]), rgb(storm[1]), 5 * core - 3.6)
                 return color[1], color[2], color[3], core ^ 2 * 1.2
             end)}.id}})}
local lightning = skillEffect("lightning", {{
    type = "bolt", needs = asset(boltMaterial.name),
    encode = encodeBolt(boltMaterial.id, {{width = 0.55, height = 0.3, jitter = 0.22},
                                          {width = 0.28, height = 0.7, jitter = 0.3},
                                          {width = 0.2, height = -0.3, jitter = 0.34}}),
}})
local crackle = impact("crackle", storm, {
    emitter(star, {height = CHEST, burst = 5, radius = 0.4, lifetime = {0.2, 0.5}, size = {1.5, 2.6}, tumbled = true,
                   colors = fading(0.9, unpack(storm))}),
})

local spores = skillEffect("spores", {
    emitter(cloud, {height = 0.3, burst = 12, radius = 0.45, speed = {0.4, 1.2}, drag = 0.06, gravity = -0.08,
                    tumbled = true, lifetime = {0.7, 1.1}, size = {0.7, 1.1}, growth = {0.5, 1},
                    colors = fading(0.3, 0xe8b0ff, 0xa64fd6, 0x6030a0)}),
    emitter(star, {height = 0.3, burst = 18, radius = 0.6, speed = {0.2, 0.8}, gravity = -0.2, lifetime = {0.7, 1.2},
                   size = {0.15, 0.3}, colors = fading(1, 0xfff0b8, 0xffe080, 0xe8b0ff)}),
})

-- Sounds -------------------------------------------------------------------------------------------------------------

-- Noise whose loudness and brightness, both from 0 to 1, are functions of the time.
local function noise(loudness, brightness)
    local smoothed = 0
    return function(seconds)
        smoothed = smoothed + (random(-1, 1) - smoothed) * brightness(seconds)
        return smoothed * loudness(seconds)
    end
end

local whoosh = sound{name = "whoosh", seconds = 0.5, wave = noise(function(t) return 0.8 * sin(t * 2 * pi) ^ 2 end,
                                                                  function(t) return 0.04 + 0.4 * t end)}
local boom = sound{name = "boom", positional = true, seconds = 0.7,
                   notes = {{key = 36, level = 0.4, decay = 0.11, harmonics = {1, 0.5}}},
                   wave = noise(function(t) return 0.8 * exp(-8 * t) end,
                                function(t) return 0.03 + 0.3 * exp(-14 * t) end)}
local tinkle = sound{name = "tinkle", positional = true, seconds = 0.8,
                     wave = noise(function(t) return 0.3 * exp(-25 * t) end, function() return 0.9 end),
                     notes = {{key = 98, level = 0.1, decay = 0.1}, {key = 93, level = 0.1, decay = 0.12, at = 0.05},
                              {key = 102, level = 0.07, decay = 0.09, at = 0.11},
                              {key = 90, level = 0.08, decay = 0.1, at = 0.16}}}
local zap = sound{name = "zap", positional = true, seconds = 0.7,
                  notes = {{key = 40, level = 0.16, decay = 0.12, harmonics = {1, 0.8, 0.7, 0.6, 0.5}}},
                  wave = noise(function(t) return 0.5 * exp(-6 * t) * (0.3 + abs(sin(70 * t))) end,
                               function(t) return 0.8 - t end)}
sound{name = "pickup", seconds = 0.6, notes = {{key = 83, level = 0.28, decay = 0.06},
                                               {key = 90, level = 0.28, decay = 0.09, at = 0.07}}}

-- Combines -----------------------------------------------------------------------------------------------------------

local ATTACK, CAST = 2, 5

-- What the target shows when it is hit, from the time `at` on.
local function hitTracks(burst, noise, strength, at)
    return {track "placed" {onTarget = true, resource = burst, at = at, seconds = 1},
            track "flash" {onTarget = true, level = 0.8, at = at, seconds = 0.12},
            track "sound" {onTarget = true, resource = noise, at = at, seconds = 0.8},
            track "shake" {strength = strength, at = at, seconds = 0.25}}
end

combine{
    name = "ember",
    track "animation" {animation = ATTACK, seconds = 0.8},
    track "attached" {resource = gathering("kindling", fire), bone = "hand", seconds = 0.4},
    track "sound" {resource = whoosh, at = 0.15, seconds = 0.5},
    track "straight" {resource = fireball, bone = "hand", at = 0.36, speed = 11,
                      afterwards = hitTracks(blaze, boom, 0.1)},
}

combine{
    name = "frost",
    track "animation" {animation = CAST, seconds = 1},
    track "attached" {resource = gathering("chill", ice), bone = "hand", seconds = 0.55},
    track "sound" {resource = whoosh, at = 0.3, seconds = 0.5},
    track "arc" {resource = comet, bone = "hand", at = 0.5, speed = 6.5, gravity = 18,
                 afterwards = hitTracks(shatter, tinkle, 0.07)},
}

combine{
    name = "thunder",
    track "animation" {animation = CAST, seconds = 1, hitAt = 0.54},
    track "attached" {resource = gathering("charge", storm), bone = "hand", seconds = 0.9},
    track "bolt" {resource = lightning, bone = "hand", at = 0.5, seconds = 0.38},
    unpack(hitTracks(crackle, zap, 0.16, 0.52)),
}

combine{
    name = "wither",
    track "placed" {onTarget = true, resource = spores, at = 0.9, seconds = 1.2},
    track "fade" {onTarget = true, speed = 0.5, at = 0.9, seconds = 0.8},
}
