-- The hero of the 2D map: a young swordsman in a blue tunic and a red scarf. He is display 100.
include "world2d/kit/puppets.lua"
include "world2d/kit/sprites.lua"

local skin, blush, hair = {1, 0.85, 0.7}, {1, 0.68, 0.6}, {0.3, 0.2, 0.18}
local tunic, linen, scarf = {0.24, 0.5, 0.78}, {0.96, 0.93, 0.84}, {0.88, 0.24, 0.2}
local leather, gold, white, dark = {0.5, 0.32, 0.2}, {0.98, 0.78, 0.3}, {1, 1, 1}, {0.14, 0.12, 0.2}

-- The point at a distance from `from`, in a direction that swings forward from straight down by an angle in degrees.
local function swung(from, length, degrees, sideways)
    local angle = math.rad(degrees)
    return {from[1] + (sideways or 0), from[2] - length * math.cos(angle), from[3] + length * math.sin(angle)}
end

-- `stride` goes from 0 for standing to 1 for running, and `phase` from 0 to 1.
local function hero(phase, stride)
    local parts, cycle = {}, 2 * math.pi * phase
    local function add(part)
        table.insert(parts, part)
    end
    local bounce = stride * 0.05 * math.abs(math.sin(cycle)) + (1 - stride) * 0.012 * math.sin(cycle)
    -- A point of the upper body, which bounces and leans into the run.
    local function at(x, y, z)
        return {x, y + bounce, z + stride * 0.2 * (y - 0.5)}
    end

    for side = -1, 1, 2 do
        local swing, hip = side * stride * math.sin(cycle), {side * 0.085, 0.47 + stride * bounce, 0}
        local knee = swung(hip, 0.21, 48 * swing + 10 * stride)
        local bend = stride * (25 + 60 * math.max(0, side * math.cos(cycle)))
        local ankle = swung(knee, 0.2, 48 * swing + 10 * stride - bend)
        add(limb(hip, knee, 0.08, linen, 0.07))
        add(limb(swung(knee, 0.06, 48 * swing + 10 * stride - bend), ankle, 0.066, leather, 0.058))
        add(limb(ankle, swung(ankle, 0.08, 85 + 48 * swing - bend), 0.058, leather))

        local shoulder = at(side * 0.18, 0.85, 0)
        local elbow = swung(shoulder, 0.16, -55 * swing - 6, side * 0.06)
        local hand = swung(elbow, 0.15, -55 * swing + 18 + 60 * stride, side * 0.01)
        add(limb(shoulder, elbow, 0.07, tunic))
        add(limb(elbow, hand, 0.056, linen, 0.046))
        add(knob(hand, 0.056, skin))

        add(limb(at(side * 0.09, 1.15, 0.2), at(side * 0.09, 1.185, 0.205), 0.036, dark))
        add(knob(at(side * 0.085, 1.2, 0.235), 0.012, white))
        add(knob(at(side * 0.135, 1.1, 0.155), 0.04, blush))
        add(limb(at(side * 0.17, 1.33, 0.08), at(side * 0.225, 1.12, 0.03), 0.085, hair, 0.035))
        add(limb(at(side * 0.03, 1.41, 0.11), at(side * 0.12, 1.31, 0.19), 0.085, hair, 0.045))
    end

    add(limb(at(0, 0.8, 0), at(0, 0.56, 0), 0.16, tunic, 0.18))
    for i = 0, 11 do
        local from, to = i * math.pi / 6, (i + 1) * math.pi / 6
        add(limb(at(0.16 * math.sin(from), 0.62, 0.16 * math.cos(from)),
                 at(0.16 * math.sin(to), 0.62, 0.16 * math.cos(to)), 0.036, leather))
    end
    add(knob(at(0, 0.62, 0.18), 0.042, gold))

    add(knob(at(0, 1.19, 0), 0.24, skin))
    add(knob(at(0, 1.25, -0.055), 0.25, hair))
    add(knob(at(0, 1.48, -0.12), 0.06, scarf))
    local sway = math.sin(2 * cycle) * stride + 0.3 * math.sin(cycle)
    add(limb(at(0, 1.55, -0.17), at(0.02 * sway, 1.36 + 0.1 * stride + 0.02 * sway, -0.38), 0.08, hair, 0.03))

    add(limb(at(-0.07, 0.94, 0.03), at(0.07, 0.94, 0.03), 0.105, scarf))
    local tail = at(0, 0.95, -0.12)
    for i = 1, 3 do
        local further = swung(tail, 0.12, -20 - 58 * stride + (6 + 16 * stride) * math.sin(2 * cycle - 1.4 * i), 0.025)
        add(limb(tail, further, 0.062 - 0.008 * i, scarf))
        tail = further
    end

    -- The sword on his back.
    add(limb(at(0.16, 0.42, -0.22), at(-0.2, 0.98, -0.19), 0.032, dark, 0.04))
    add(limb(at(-0.26, 0.95, -0.19), at(-0.15, 1.02, -0.19), 0.026, gold))
    add(limb(at(-0.21, 1, -0.19), at(-0.3, 1.14, -0.18), 0.026, scarf))
    add(knob(at(-0.31, 1.155, -0.18), 0.036, gold))
    return parts
end

display{id = 100, figure = spriteFigure{
    id = 20000901, name = "swordsman", frame = {width = 96, height = 128, groundLine = 16, pixelsPerUnit = 64},
    motions = {
        stand = {frames = 4, frameRate = 4, puppet = function(phase) return hero(phase, 0) end},
        run = {frames = 8, frameRate = 13, puppet = function(phase) return hero(phase, 1) end},
    },
}}
