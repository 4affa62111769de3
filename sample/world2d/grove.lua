-- The 2D map: a clearing with a pond, through which a path winds.
local WIDTH, HEIGHT = 32, 20
local sin, roll = math.sin, dice(5)

-- A smooth pattern between -1 and 1.
local function ripple(x, y)
    return (sin(x + 1.7 * sin(0.6 * y)) + sin(1.3 * y + 1.9 * sin(0.7 * x + 2))) / 2
end

-- The distances from the edge of the path and of the pond, which are negative inside.
local function fromPath(x, y)
    local main = math.abs(y - 8.6 - 1.3 * sin(0.33 * x - 4.4)) - 0.8
    local branch = math.max(math.abs(x - 12.6 - 1.1 * sin(0.5 * y)) - 0.55, 8.4 - y)
    return math.min(main, branch) + 0.09 * ripple(4 * x, 4 * y)
end
local function fromPond(x, y)
    return math.sqrt(((x - 21) / 1.75) ^ 2 + (y - 13) ^ 2) - 1.6 + 0.16 * ripple(1.4 * x, 1.4 * y)
end

local ground = canvas(0, 0, WIDTH, HEIGHT)

-- Paints the area in which `distance` is below `edge`. It fades in over the width `blur`.
local function paintInside(distance, edge, blur, color, left, bottom, right, top)
    ground:paint(left or 0, bottom or 0, right or WIDTH, top or HEIGHT, function(x, y)
        return color[1], color[2], color[3], clamp01((edge - distance(x, y)) / blur)
    end)
end

ground:paint(0, 0, WIDTH, HEIGHT, function(x, y)
    local light = 0.6 * ripple(0.6 * x, 0.8 * y) + 0.4 * clamp01(12 * ripple(1.7 * x + 5, 2.3 * y) - 3)
    local r, g, b, path = 0.44 + 0.07 * light, 0.67 + 0.05 * light, 0.32 + 0.015 * light, fromPath(x, y)
    local sand, rim = clamp01(-path * 40), 1 - 0.13 * clamp01(1 - math.abs(path + 0.03) * 7)
    return (r + (0.86 + 0.02 * light - r) * sand) * rim, (g + (0.75 + 0.02 * light - g) * sand) * rim,
        (b + (0.54 - b) * sand) * rim, 1
end)
for _, ring in ipairs{{0.32, 0.03, {0.80, 0.74, 0.53}}, {0.07, 0.03, {0.56, 0.52, 0.38}}, {0, 0.02, {0.80, 0.93, 0.90}},
                      {-0.05, 0.05, {0.42, 0.76, 0.78}}, {-0.25, 0.9, {0.19, 0.50, 0.69}}} do
    paintInside(fromPond, ring[1], ring[2], ring[3], 17, 10, 25, 16)
end

local function paintTuft(x, y, height, color)
    for lean = -1, 1 do
        ground:stroke(x + lean * 0.03, y, 0.018, x + lean * roll(0.06, 0.11), y + height * roll(0.7, 1), 0.004, color)
    end
end

local function paintFlower(x, y, color)
    for petal = 1, 5 do
        ground:blob(x + 0.05 * math.cos(petal * 1.257), y + 0.042 * sin(petal * 1.257), 0.04, 0.036, color)
    end
    ground:blob(x, y, 0.03, 0.03, {0.98, 0.76, 0.22})
end

local petals = {{1, 1, 0.96}, {0.99, 0.88, 0.42}, {0.72, 0.66, 0.97}}
for i = 1, 5200 do
    local x, y = roll(0, WIDTH), roll(0, HEIGHT)
    local path, pond = fromPath(x, y), fromPond(x, y)
    if pond < -0.3 and i % 7 == 0 then
        ground:blob(x, y, 0.22, 0.14, {0.20, 0.48, 0.30})
        ground:blob(x - 0.01, y + 0.02, 0.19, 0.11, {0.40, 0.70, 0.36})
        if i % 2 == 0 then
            paintFlower(x, y + 0.05, {1, 0.76, 0.84})
        end
    elseif pond < -0.3 and i % 3 == 0 then
        ground:stroke(x - 0.15, y, 0.008, x + roll(0, 0.2), y, 0.014, {0.85, 0.96, 1}, 0.5)
    elseif math.abs(pond - 0.1) < 0.2 then
        paintTuft(x, y, 0.5, {0.22, 0.44, 0.25})
    elseif path < -0.1 and i % 2 == 0 then
        local size = roll(0.03, 0.08)
        ground:blob(x, y - 0.012, size * 1.3, size, {0.66, 0.56, 0.42})
        ground:blob(x, y + 0.008, size * 1.1, size * 0.75, {0.92, 0.85, 0.70})
    elseif path > 0.15 and pond > 0.4 and ripple(0.9 * x + 3, 1.1 * y) > 0.62 then
        paintFlower(x, y, petals[math.floor(x / 5 + y / 7) % #petals + 1])
    elseif path > -0.1 and pond > 0.4 and i % 2 == 0 then
        paintTuft(x, y, 0.17, i % 6 == 0 and {0.62, 0.80, 0.40} or {0.32, 0.56, 0.28})
    end
end

local oak, cherry, maple, fir, bush, boulder =
    grove.oak, grove.cherry, grove.maple, grove.fir, grove.bush, grove.boulder
local props = {
    {cherry, 16, 11.4}, {cherry, 25, 14.6}, {cherry, 5.5, 11}, {oak, 9.6, 10.6}, {oak, 18.6, 5.4}, {oak, 26.5, 4.8},
    {maple, 12, 4.2}, {maple, 24.4, 10.7}, {maple, 8, 14.4}, {fir, 7.4, 4.4}, {fir, 22.4, 4}, {fir, 28.6, 11.6},
    {bush, 14.6, 6.6}, {bush, 19, 15.2}, {bush, 3.6, 6.4}, {bush, 21.4, 7.3}, {bush, 10.4, 13.4},
    {boulder, 18, 12}, {boulder, 22.4, 10.9}, {boulder, 9.6, 6}, {boulder, 15.6, 4}, {boulder, 28, 6.6},
}
-- A wood surrounds the clearing, and leaves gaps where the paths run out.
local function plantWood(x, y)
    if fromPath(x, y) > 0.9 and fromPath(x, y + 2) > 0 then
        table.insert(props, {roll(0, 1) < 0.6 and fir or oak, x + roll(-0.4, 0.4), y + roll(-0.4, 0.4)})
    end
end
for x = 0.5, WIDTH, 2.4 do
    plantWood(x, -1.4)
    plantWood(x, 18.6)
    plantWood(x + 1.2, 16.8)
end
for y = 1, 16, 2.2 do
    plantWood(0.6, y)
    plantWood(WIDTH - 0.6, y)
end
for _, prop in ipairs(props) do
    for _ = 1, prop[1] == cherry and 70 or 0 do
        local angle, distance = roll(0, 2 * math.pi), roll(0.3, 2.1)
        ground:blob(prop[2] + distance * math.cos(angle), prop[3] + 0.55 * distance * sin(angle), 0.045, 0.03,
                    {1, 0.8, 0.86})
    end
end

map2d{
    id = 2, name = "blossom_grove", ground = ground, props = props, entrance = {16, 9.6},
    walkable = function(x, y)
        return x > 0.5 and x < WIDTH - 0.5 and y > 0.5 and y < HEIGHT - 2 and fromPond(x, y) > 0.15
    end,
}
