-- The trees, bushes and rocks of the 2D map. Each stands at (0, 0), and the light comes from the upper left.
local roll = dice(11)
local bark = {dark = {0.27, 0.18, 0.14}, middle = {0.44, 0.30, 0.20}, light = {0.60, 0.43, 0.28}}
local TRUNK_FOOTPRINT = {-0.55, -0.3, 0.55, 1.2}

local function paintLimb(art, x0, y0, radius0, x1, y1, radius1)
    art:stroke(x0, y0, radius0, x1, y1, radius1, bark.dark)
    art:stroke(x0 - radius0 * 0.2, y0, radius0 * 0.7, x1 - radius1 * 0.2, y1, radius1 * 0.7, bark.middle)
    art:stroke(x0 - radius0 * 0.5, y0 + 0.05, radius0 * 0.2, x1 - radius1 * 0.5, y1, radius1 * 0.2, bark.light)
end

local function trunk(radius)
    local art = canvas(-0.75, -0.25, 1.5, 2.25)
    for _, side in ipairs{-1, 1} do
        paintLimb(art, side * radius * 2, -0.06, 0.04, 0, 0.25, radius * 0.8)
        paintLimb(art, 0, 1.05, radius * 0.5, side * 0.5, 1.8, radius * 0.35)
    end
    paintLimb(art, 0, 0.1, radius, 0, 1.75, radius * 0.7)
    return art
end

-- Paints round clumps of leaves {x, y, radius}, each over the earlier ones. The four shades run from dark to light.
local function paintFoliage(art, clumps, shades)
    for _, clump in ipairs(clumps) do
        local x, y, radius = unpack(clump)
        for level, shade in ipairs(shades) do
            local reach, shift = radius * (1.08 - 0.2 * level), radius * 0.13 * (level - 1)
            art:blob(x - shift * 0.7, y + shift, reach * 0.9, reach * 0.8, shade)
            for _ = 1, 46 * radius do
                local angle, distance, size =
                    roll(0, 2 * math.pi), reach * roll(0.7, 1), roll(0.07, 0.14) * (1.3 - 0.13 * level)
                art:blob(x - shift * 0.7 + math.cos(angle) * distance, y + shift + math.sin(angle) * distance * 0.85,
                         size * 1.2, size, shade)
            end
        end
    end
end

local function broadleaf(name, shades)
    local crown = canvas(-2, 1, 4, 3.25)
    paintFoliage(crown, {{0, 3.2, 0.85}, {-0.9, 2.8, 0.8}, {0.9, 2.8, 0.8}, {-1.1, 2.05, 0.7}, {1.1, 2.05, 0.7},
                         {0, 2.6, 0.85}, {0.45, 1.9, 0.62}, {-0.45, 1.9, 0.62}}, shades)
    return scenery{name = name, base = trunk(0.22), crown = crown, footprint = TRUNK_FOOTPRINT,
                   shadow = {0.35, 0.15, 1.9, 0.85}}
end

local function fir()
    local crown, dark, light = canvas(-1.75, 1, 3.5, 4), {0.07, 0.25, 0.24}, {0.33, 0.60, 0.38}
    for tier = 0, 4 do
        local hem, tip, spread = 1.4 + 0.62 * tier, 2.55 + 0.56 * tier, 1.45 - 0.26 * tier
        for _, inner in ipairs{false, true} do
            for step = -12, 12 do
                local across = step / 12 + roll(-0.03, 0.03)
                local color = inner and blend(dark, light, clamp01(0.45 - 0.4 * across + roll(-0.15, 0.15))) or dark
                local bottom = hem + 0.3 * across ^ 2 + (inner and roll(0.05, 0.2) or roll(-0.15, -0.05))
                crown:stroke(0, tip, 0.03, across * spread * 0.7, bottom + (tip - bottom) * 0.25, 0.1, color)
                crown:stroke(across * spread * 0.7, bottom + (tip - bottom) * 0.25, 0.1, across * spread, bottom, 0.015,
                             color)
            end
        end
    end
    return scenery{name = "fir", base = trunk(0.17), crown = crown, footprint = TRUNK_FOOTPRINT,
                   shadow = {0.3, 0.15, 1.5, 0.7}}
end

local greens = {{0.12, 0.31, 0.22}, {0.22, 0.47, 0.24}, {0.38, 0.63, 0.27}, {0.62, 0.79, 0.36}}

local function bush()
    local art = canvas(-1, -0.25, 2, 1.5)
    paintFoliage(art, {{0, 0.58, 0.42}, {-0.4, 0.3, 0.38}, {0.4, 0.3, 0.38}}, greens)
    for _ = 1, 12 do
        art:blob(roll(-0.6, 0.6), roll(0.15, 0.7), 0.04, 0.04, {0.93, 0.3, 0.3})
    end
    return scenery{name = "berry_bush", base = art, footprint = {-0.9, -0.2, 0.9, 0.95}, shadow = {0.12, 0.05, 1, 0.36}}
end

local function boulder()
    local art = canvas(-0.75, -0.25, 1.5, 1.25)
    for _, stone in ipairs{{-0.08, 0.3, 0.5}, {0.42, 0.08, 0.24}} do
        local x, y, radius = unpack(stone)
        art:blob(x, y, radius, radius * 0.8, {0.33, 0.36, 0.44})
        art:blob(x - radius * 0.1, y + radius * 0.14, radius * 0.84, radius * 0.62, {0.53, 0.56, 0.60})
        art:blob(x - radius * 0.25, y + radius * 0.36, radius * 0.5, radius * 0.3, {0.72, 0.73, 0.72})
    end
    return scenery{name = "boulder", base = art, footprint = {-0.8, -0.2, 0.8, 0.7}, shadow = {0.15, 0.05, 0.8, 0.3}}
end

grove = {
    oak = broadleaf("oak", greens),
    cherry = broadleaf("cherry", {{0.58, 0.28, 0.44}, {0.84, 0.47, 0.60}, {0.96, 0.67, 0.74}, {1, 0.87, 0.88}}),
    maple = broadleaf("maple", {{0.50, 0.20, 0.14}, {0.78, 0.36, 0.15}, {0.93, 0.56, 0.20}, {1, 0.78, 0.36}}),
    fir = fir(),
    bush = bush(),
    boulder = boulder(),
}
