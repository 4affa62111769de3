-- The sample's colours and the sprites of its atlas. The sprites are computed and mostly white, so that widgets can
-- tint them.
colors = strict("colour", {
    text = {0.95, 0.93, 0.9, 1},
    faint = {0.72, 0.71, 0.8, 1},
    dark = {0.17, 0.11, 0.08, 1},
    gold = {1, 0.8, 0.45, 1},
    window = {0.07, 0.08, 0.16, 1},
    well = {0.045, 0.055, 0.12, 1},
    plain = {0.27, 0.29, 0.45, 1},
})

sprites = {}

-- Adds a sprite to the atlas "common". A sprite with a border can be sliced.
function art(name, source, border)
    sprites[#sprites + 1] = {name = name, image = source, border = border}
end

-- Returns the distance in pixels from the edge of a square with round corners; it is negative inside.
local function roundedSquare(x, y, size, radius)
    local dx, dy = math.abs(x - size / 2) - size / 2 + radius, math.abs(y - size / 2) - size / 2 + radius
    return math.sqrt(math.max(dx, 0) ^ 2 + math.max(dy, 0) ^ 2) + math.min(math.max(dx, dy), 0) - radius
end

-- Paints a white shape with a smooth edge. `distanceAt(x, y)` is negative inside the shape.
function shape(size, distanceAt)
    return image.paint(size, size, function(x, y) return 1, 1, 1, 0.5 - distanceAt(x, y) end)
end

art("white", image.solid(1, 1, 1))
art("box", shape(24, function(x, y) return roundedSquare(x, y, 24, 8) end), 10)
art("frame", shape(24, function(x, y) return math.abs(roundedSquare(x, y, 24, 8) + 0.75) - 0.75 end), 10)
art("circle", shape(64, function(x, y) return roundedSquare(x, y, 64, 32) + 1 end))

-- The button is brighter at the top and has a dark lower edge.
art("button", image.paint(40, 40, function(x, y)
    local face = math.max(0, math.min(1, 0.5 - roundedSquare(x, y + 3, 40, 10) + math.max(0, 20 - y)))
    local shade = 0.55 + face * (0.45 - 0.14 * y / 40)
    return shade, shade, shade, 0.5 - roundedSquare(x, y, 40, 10)
end), 14)
