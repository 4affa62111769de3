-- Images in memory: {width, height, pixels}, where the pixels are a string of RGBA bytes with the top row first.
local ffi = require("ffi")

local image = {}

-- Loads a PNG or JPEG file below sample/.
function image.load(path)
    local file = tools.read(path)
    local size = tools.imageSize(file)
    return {width = size[1], height = size[2], pixels = tools.imagePixels(file), file = file}
end

-- Computes an image. `colorAt(x, y)` receives the centre of each pixel, measured from the top left, and returns red,
-- green, blue and optionally alpha, each from 0 to 1.
function image.paint(width, height, colorAt)
    local function byte(value)
        return math.floor(math.max(0, math.min(1, value or 1)) * 255 + 0.5)
    end
    local pixels = ffi.new("uint8_t[?]", 4 * width * height)
    for y = 0, height - 1 do
        for x = 0, width - 1 do
            local at, r, g, b, a = 4 * (y * width + x), colorAt(x + 0.5, y + 0.5)
            pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3] = byte(r), byte(g), byte(b), byte(a)
        end
    end
    return {width = width, height = height, pixels = ffi.string(pixels, 4 * width * height)}
end

function image.solid(r, g, b, a)
    return image.paint(4, 4, function() return r, g, b, a end)
end

-- Returns the distance of a point from the line through `points`, which has their coordinates one after the other.
function image.distanceToLine(x, y, points)
    local distance = math.huge
    for i = 3, #points, 2 do
        local ax, ay = points[i - 2], points[i - 1]
        local dx, dy = points[i] - ax, points[i + 1] - ay
        local along = math.max(0, math.min(1, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy)))
        distance = math.min(distance, math.sqrt((x - ax - along * dx) ^ 2 + (y - ay - along * dy) ^ 2))
    end
    return distance
end

-- Returns the image as the content of a file.
function image.encode(source)
    return source.file or tools.png(source.width, source.height, source.pixels)
end

-- Packs images side by side into rows. Returns the combined image and the top left corner {x, y} of each image. The
-- edge pixels of each image are repeated around it, so that filtering never mixes in a neighbour.
function image.pack(images)
    local width = 256
    for _, source in ipairs(images) do
        width = math.max(width, source.width + 2)
    end
    local corners, x, y, height = {}, 0, 0, 1
    for i, source in ipairs(images) do
        if x + source.width + 2 > width then
            x, y = 0, height
        end
        corners[i] = {x = x + 1, y = y + 1}
        x, height = x + source.width + 2, math.max(height, y + source.height + 2)
    end

    local rows = {}
    for row = 1, height do
        rows[row] = ("\0"):rep(4 * width)
    end
    for i, source in ipairs(images) do
        local left, stride = 4 * (corners[i].x - 1), 4 * source.width
        for line = -1, source.height do
            local start = math.max(0, math.min(source.height - 1, line)) * stride
            local pixels, row = source.pixels:sub(start + 1, start + stride), corners[i].y + line + 1
            rows[row] = rows[row]:sub(1, left) .. pixels:sub(1, 4) .. pixels .. pixels:sub(-4) ..
                rows[row]:sub(left + stride + 9)
        end
    end
    return {width = width, height = height, pixels = table.concat(rows)}, corners
end

return image
