-- Map 1: the shore of the lake at dusk. The camera looks along z, across the water.
local sin, cos, abs = math.sin, math.cos, math.abs
local SIZE, WATER = 64, props.waterLevel
local pier, center = {x = 36.5, z = 34.6}, {x = 32, z = 30}

-- The z at which the land ends. The shore forms a bay.
local function shore(x)
    return 34.4 + math.min(0.016 * (x - 32) ^ 2, 26) + 0.6 * sin(x * 0.5) + 0.3 * sin(x * 1.3)
end

-- One path runs along the shore, and another leads from the south to the pier.
local function shorePath(x)
    return 29.6 + 0.008 * (x - 32) ^ 2 + 0.7 * sin(x * 0.3)
end
local function pierPath(z)
    return pier.x - 0.035 * (pier.z - z) ^ 2 / (1 + 0.05 * abs(pier.z - z))
end
local function distanceFromPaths(x, z)
    return math.min(abs(z - shorePath(x)), abs(x - pierPath(z)))
end

-- The ground ---------------------------------------------------------------------------------------------------------

local function groundColor(x, z)
    local dryness = 0.5 + 0.25 * (sin(x * 0.4 + z * 0.2) + sin(z * 0.55)) + random(-0.2, 0.2)
    local meadow = mix(rgb(0x55a068), rgb(0x88ba66), dryness)
    local earth = mix(meadow, rgb(0x8f9a66), 1.3 - distanceFromPaths(x, z))
    return mix(earth, mix(rgb(0xd8c49a), rgb(0xc7b08a), random(0, 1)), 2.6 - (shore(x) - z))
end

-- Triangles in rows that follow the shore. The first row slopes down to the water.
local function ground()
    local columns, rows, points, faces = 72, 24, {}, {}
    for column = 0, columns do
        points[column] = {}
        for row = 0, rows do
            local across = 2 * (column + (row > 1 and random(-0.3, 0.3) or 0)) / columns - 1
            local x = center.x + 36 * across + 34 * across ^ 5
            local inland = (row - 1 + (row > 1 and random(-0.3, 0.3) or 0)) / (rows - 1)
            local z = shore(x) - 20 * inland - (shore(x) - 20) * inland ^ 4
            points[column][row] = {x, row == 0 and WATER - 0.02 or 0, z}
        end
    end
    local function add(a, b, c)
        faces[#faces + 1] = {a, b, c, color = groundColor((a[1] + b[1] + c[1]) / 3, (a[3] + b[3] + c[3]) / 3)}
    end
    for column = 1, columns do
        for row = 1, rows do
            local left, right = points[column - 1], points[column]
            add(left[row], left[row - 1], right[row - 1])
            add(left[row], right[row - 1], right[row])
        end
    end
    return faces
end

local function flagstone(x, z)
    local radius = random(0.26, 0.4)
    return lathe{at = {x + random(-0.12, 0.12), random(0, 0.003), z + random(-0.12, 0.12)},
                 turn = {0, random(0, 60), 0},
                 scale = {1.1, 0, 1}, rough = 0.15, color = mix(rgb(0xb5b097), rgb(0xdad2b0), random(0, 1)),
                 {0, radius}, {1, 0}}
end

local land = model{
    name = "shore", material = "scenery", ground(),
    assembly{
        at = {0, 0.004, 0},
        times(90, function(i) return flagstone(12 + i * 0.45, shorePath(12 + i * 0.45) + (i % 2 - 0.5) * 0.7) end),
        times(46, function(i)
            local x, z = pierPath(33.8 - i * 0.45) + (i % 2 - 0.5) * 0.7, 33.8 - i * 0.45
            return abs(z - shorePath(x)) > 0.9 and flagstone(x, z) or {}
        end),
    },
}

-- The sky, the mountains and the water -------------------------------------------------------------------------------

-- The colours of the sky by degrees above the horizon. Below it they repeat, as the reflection in the lake.
local skyColors = {{0, rgb(0xffc08c)}, {2.5, rgb(0xf09c88)}, {5.5, rgb(0xac7492)}, {9, rgb(0x655489)},
                   {14, rgb(0x383a6e)}, {30, rgb(0x1f2550)}, {90, rgb(0x12163a)}}
local sky = image.paint(1, 512, function(_, y)
    local degrees, i = abs(90 - y * 180 / 512), 2
    while skyColors[i][1] < degrees do
        i = i + 1
    end
    local low, high = skyColors[i - 1], skyColors[i]
    return unpack(mix(low[2], high[2], (degrees - low[1]) / (high[1] - low[1])))
end)

props.sky = sky

-- These are blended in the order of their faces, and fog does not hide them.
materials.painted = {shader = "Unlit/Transparent Colored", queue = 2600}
materials.water = {shader = "Unlit/Transparent Colored", queue = 2700}
materials.glints = {shader = "Unlit/Transparent Colored", queue = 2705}
materials.ripples = {
    shader = "lightqz/particle/particle_add_color", queue = 2710, tile = 14,
    numbers = {_ScrollX = 0.004, _ScrollY = 0.008},
    image = image.paint(128, 128, function(x, y)
        local u, v = x * math.pi / 64, y * math.pi / 64
        local wave = sin(11 * v + 2 * sin(2 * u)) + sin(7 * v - 3 * u + 1) + sin(4 * u + 2 * v) * 0.8
        return 1, 1, 1, (wave - 1.7) * 1.6
    end),
}

-- The point at a distance from the middle of the map, in a direction that is given in degrees from z.
local function around(degrees, distance, y)
    return {sin(math.rad(degrees)) * distance, y, cos(math.rad(degrees)) * distance}
end

local function ridge(distance, height, phase, top, foot)
    local function peak(degrees)
        local a = math.rad(degrees) + phase
        local outline = 1.25 - abs(sin(a * 7)) * 0.55 - abs(sin(a * 12 + 1)) * 0.35 - abs(sin(a * 29)) * 0.12
        return around(degrees, distance, height * outline), mix(foot, top, outline)
    end
    return times(240, function(i)
        local from, to = (i - 1) * 1.5, i * 1.5
        local left, leftColor = peak(from)
        local right, rightColor = peak(to)
        return {{around(from, distance, WATER), left, right, around(to, distance, WATER),
                 colors = {foot, leftColor, rightColor, foot}}}
    end)
end

local moon, moonlight = around(-13, 250, 41), rgb(0xfff6d8)
local heavens = model{
    name = "heavens", material = "painted",
    reflected(WATER, assembly{
        times(260, function()
            local degrees, height = random(-100, 100), 34 + 90 * random(0, 1) ^ 2
            return polygon{at = around(degrees, 260, height), turn = {0, degrees, 0}, scale = random(0.2, 0.42),
                           color = rgb(0xffffff, random(0.3, 1)), {-1, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}}
        end),
        disc{at = moon, sides = 32, {0, rgb(0xffe6c8, 0.6)}, {8, rgb(0xffe6c8, 0.4)}, {14, rgb(0xffd8c8, 0.15)},
             {32, rgb(0xffd8d0, 0)}},
        ridge(230, 27, 0.3, rgb(0x8d6c9c), rgb(0xe3a096)),
        ridge(200, 17, 1.7, rgb(0x5f5489), rgb(0xb0819a)),
        ridge(170, 8.5, 4.1, rgb(0x38406c), rgb(0x6f6390)),
    }),
    disc{at = moon, sides = 32, {0, moonlight}, {7.4, moonlight}, {7.8, rgb(0xfff6d8, 0)}},
}

-- Rings around the middle of the map, each {distance, colour}.
local function waterRings(material, rings)
    return assembly{material = material, at = {0, WATER, 0}, turn = {90, 0, 0}, disc{sides = 24, unpack(rings)}}
end
local lake = model{
    name = "water",
    waterRings("water", {{0, rgb(0x1f4468, 0.7)}, {14, rgb(0x203a66, 0.55)}, {45, rgb(0x2a3564, 0.42)},
                         {175, rgb(0x3a3a6c, 0.3)}, {240, rgb(0x3a3a6c, 0.3)}}),
    waterRings("ripples", {{0, rgb(0x9fb8ff, 0.16)}, {20, rgb(0xd8c0f0, 0.14)}, {60, rgb(0xffc0b0, 0)}}),
    -- The waves break the moon's reflection into streaks. They lie far below, so that they move with the horizon.
    times(34, function(i)
        local nearness = 1 - abs(i - 20) / 21
        return disc{material = "glints", sides = 6, at = {moon[1] + random(-4, 4), -14 - i * 1.35, moon[3]},
                    scale = {random(3, 7) + 7 * nearness ^ 2, 0.55, 1},
                    {0, rgb(0xffe8b8, nearness)}, {1, rgb(0xffd8a8, 0.1)}}
    end),
}

-- What stands where --------------------------------------------------------------------------------------------------

local placed = {
    {land, 0, 0}, {props.pier, pier.x, pier.z},
    {props.cherry, 24.6, 32.6}, {props.plum, 43.4, 33.2, scale = 1.1}, {props.cherry, 12.4, 26},
    {props.plum, 51.8, 23}, {props.stoneLantern, 19.5, 22}, {props.stoneLantern, 46, 26},
    {props.stoneLantern, 34.7, 32.6}, {props.stoneLantern, 38.3, 32.8}, {props.stoneLantern, 27.6, 27.9},
    {props.stoneLantern, 38.2, 26.4}, {props.stoneLantern, 28.4, 19}, {props.stoneLantern, 40, 18},
    {props.lampPost, 30.9, 32.6}, {props.lampPost, 19.5, 33.2}, {props.lampPost, 47.5, 33.6},
    {props.rocks[1], 26.4, 35, scale = 0.8}, {props.rocks[2], 33.4, 34.6, scale = 0.7}, {props.rocks[2], 40.4, 35.9},
    {props.rocks[1], 21.6, 35.2, scale = 1.4}, {props.rocks[1], 45.6, 37, scale = 1.3}, {props.rocks[2], 24, 24},
    {props.rocks[1], 41.5, 23, scale = 0.9}, {props.rocks[2], 36.5, 20.5, scale = 0.8},
    {props.bush, 22.8, 32.4}, {props.bush, 41.2, 32.9}, {props.bush, 26, 26.4, scale = 0.8}, {props.bush, 40, 27.2},
    {props.bush, 21, 20}, {props.bush, 44, 19.5}, {props.fireflies, 25, 28}, {props.fireflies, 39, 27},
}

-- The forest closes the clearing on both sides and follows the shore into the distance. No tree stands in the clearing,
-- where it could hide the hero from the camera.
for i = 1, 64 do
    local x = center.x + (i % 2 == 0 and 1 or -1) * (19.3 + 25 * random(0, 1) ^ 1.6)
    local z = shore(x) - 2 - (i <= 40 and random(0, 7) or random(7, shore(x) - 14))
    if distanceFromPaths(x, z) > 1.5 then
        table.insert(placed, {props.pines[i % 3 == 0 and 2 or 1], x, z, scale = random(0.85, 1.45)})
    end
end
for i = 1, 30 do
    local z = 38 + 42 * (i / 30) ^ 1.8
    local x = center.x + (i * 0.618 % 1 - 0.5) * 1.25 * (z - 20)
    if z > shore(x) + 2 and (abs(x - pier.x) > 3 or z > 50) then
        table.insert(placed, {props.floatingLantern, x, z})
    end
end

-- Grass --------------------------------------------------------------------------------------------------------------

-- Paints blades {lean, height} that fan out from the bottom. `blossom` is the radius of a flower on the tip of each.
local function tuft(blades, color, blossom)
    return image.paint(64, 64, function(x, y)
        for _, blade in ipairs(blades) do
            local along = (1 - y / 64) / blade[2]
            local offCenter = abs(x - 32 - blade[1] * (10 + 16 * along ^ 1.5))
            if offCenter ^ 2 + (y - 64 + blade[2] * 64) ^ 2 < blossom ^ 2 then
                return 1, 1, 1, 1
            elseif along < 1 and offCenter < (blossom > 0 and 1.3 or 5 * (1 - along)) then
                local shade = 0.8 + 0.25 * along
                return color[1] * shade, color[2] * shade, color[3] * shade, 1
            end
        end
        return color[1], color[2], color[3], 0
    end)
end

local grass = texture{id = 40000001, name = "grass",
                      image = tuft({{-1, 0.6}, {-0.5, 0.85}, {0, 1}, {0.45, 0.75}, {1, 0.65}}, rgb(0xffffff), 0)}
local flowers = texture{id = 40000002, name = "flowers",
                        image = tuft({{-0.8, 0.6}, {0.05, 0.86}, {0.8, 0.7}}, rgb(0x70c078), 6.5)}

local function lushness(x, z)
    local clear = z < shore(x) - 2.6 and z > 8 and distanceFromPaths(x, z) > 1.2
    return clear and 0.6 + 0.4 * sin(x * 0.7 + sin(z * 0.9) * 1.5) * cos(z * 0.6) or 0
end

map{
    id = 1, name = "lake", size = SIZE, entrance = {32, 28},
    camera = {fieldOfView = 50, pitch = 12, distance = 9, near = 1, far = 400},
    sky = sky,
    fog = {color = rgb(0x6f6390), from = 16, to = 105},
    -- The figures take their light from these colours, and everything else from the light maps.
    ambient = {above = rgb(0xfff8f4), around = rgb(0xf4e4e4), below = rgb(0xa898b8)},
    light = {sky = {0.52, 0.54, 0.76}, lamp = {1.15, 0.62, 0.1}, direction = {0.35, -1, -0.55}, shadowStrength = 0.38},
    props = placed,
    horizon = {{heavens, center.x, center.z}, {lake, center.x, center.z}},
    walkable = function(x, z)
        return x > 15 and x < 49 and z > 15 and z < shore(x) - 0.3 or props.pierWalkable(x - pier.x, z - pier.z)
    end,
    grass = {
        distance = 45,
        {texture = grass, width = {0.4, 0.6}, height = {0.2, 0.38}, colors = {rgb(0x86cc74), rgb(0xbce480)},
         tufts = function(x, z) return lushness(x, z) ^ 2 * 11 + random(0, 0.9) end},
        {texture = flowers, width = {0.3, 0.4}, height = {0.3, 0.4}, colors = {rgb(0xffffe0), rgb(0xffc0d8)},
         tufts = function(x, z) return lushness(x, z) * random(0, 2.8) end},
    },
}
