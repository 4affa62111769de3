-- Draws the frames of sprite figures. A puppet is a list of rounded limbs in space, which is drawn from any side with
-- two tones of light and an ink line. It stands at the origin and faces +z; y is up, and lengths are in world units.
local ffi = require("ffi")

local TILT = math.rad(18)  -- how far the viewer looks down
local SAMPLES = 2          -- along each side of a pixel
local INK = {0.16, 0.11, 0.16}
local NOTHING = -1e9

-- A rod with round ends, whose radius goes from `radius` to `endRadius`.
function limb(from, to, radius, color, endRadius)
    return {from = from, to = to, radius = radius, endRadius = endRadius or radius, color = color}
end

function knob(at, radius, color)
    return limb(at, at, radius, color)
end

-- Returns a point's position on the screen, and its distance towards the viewer.
local function project(point, heading)
    local sine, cosine = math.sin(heading), math.cos(heading)
    local x, away = point[1] * cosine - point[3] * sine, point[1] * sine + point[3] * cosine
    return x, point[2] * math.cos(TILT) + away * math.sin(TILT), point[2] * math.sin(TILT) - away * math.cos(TILT)
end

local function drawLimb(canvas, part, heading)
    local scale = canvas.pixelsPerUnit
    local ax, ay, az = project(part.from, heading)
    local bx, by, bz = project(part.to, heading)
    ax, ay, bx, by = canvas.x + ax * scale, canvas.y - ay * scale, canvas.x + bx * scale, canvas.y - by * scale
    local dx, dy, reach = bx - ax, by - ay, math.max(part.radius, part.endRadius) * scale
    local lengthSquared, red, green, blue = math.max(dx * dx + dy * dy, 1e-6), unpack(part.color)
    local left = math.max(0, math.floor(math.min(ax, bx) - reach))
    local right = math.min(canvas.width - 1, math.ceil(math.max(ax, bx) + reach))
    local top = math.max(0, math.floor(math.min(ay, by) - reach))
    for y = top, math.min(canvas.height - 1, math.ceil(math.max(ay, by) + reach)) do
        for x = left, right do
            local t = math.max(0, math.min(1, ((x - ax) * dx + (y - ay) * dy) / lengthSquared))
            local radius = part.radius + (part.endRadius - part.radius) * t
            local nx, ny = (x - ax - dx * t) / (radius * scale), (ay + dy * t - y) / (radius * scale)
            local nz = math.sqrt(math.max(0, 1 - nx * nx - ny * ny))
            local sample, depth = canvas.samples[y * canvas.width + x], az + (bz - az) * t + nz * radius
            if nz > 0 and depth > sample.depth then
                -- The light comes from straight above and in front, so that a mirror image is lit alike.
                local light = math.max(0, math.min(1, (0.45 * ny + 0.9 * nz - 0.3) * 6))
                sample.depth = depth
                sample.r, sample.g = red * (0.84 + 0.16 * light), green * (0.74 + 0.26 * light)
                sample.b = blue * (0.8 + 0.2 * light)
            end
        end
    end
end

-- Returns the colour of a sample, multiplied by its alpha. A sample beside something much nearer is part of the ink
-- line, and an empty one may lie in the shadow on the ground.
local function sampleColor(canvas, x, y)
    local samples, at, step = canvas.samples, y * canvas.width + x, 2
    local sample = samples[at]
    if x >= step and y >= step and x < canvas.width - step and y < canvas.height - step then
        local nearest = math.max(samples[at - step].depth, samples[at + step].depth,
                                 samples[at - step * canvas.width].depth, samples[at + step * canvas.width].depth)
        if nearest > sample.depth + 0.14 then
            return INK[1], INK[2], INK[3], 1
        end
    end
    if sample.depth > NOTHING then
        return sample.r, sample.g, sample.b, 1
    end
    local across, along = (x - canvas.x) / canvas.pixelsPerUnit, (y - canvas.y) / canvas.pixelsPerUnit / math.sin(TILT)
    return 0, 0, 0, 0.3 * math.max(0, math.min(1, (0.34 - math.sqrt(across ^ 2 + along ^ 2)) * 12))
end

local Samples = ffi.typeof("struct { float depth, r, g, b; }[?]")

-- Returns the image of a puppet with a heading in degrees. `frame` is {width, height, groundLine, pixelsPerUnit}, where
-- the ground line is counted in pixels from the bottom.
function drawPuppet(parts, heading, frame)
    local canvas = {width = frame.width * SAMPLES, height = frame.height * SAMPLES, x = frame.width * SAMPLES / 2 - 0.5,
                    y = (frame.height - frame.groundLine) * SAMPLES, pixelsPerUnit = frame.pixelsPerUnit * SAMPLES}
    canvas.samples = Samples(canvas.width * canvas.height)
    for i = 0, canvas.width * canvas.height - 1 do
        canvas.samples[i].depth = NOTHING
    end
    for _, part in ipairs(parts) do
        drawLimb(canvas, part, math.rad(heading))
    end
    return image.paint(frame.width, frame.height, function(pixelX, pixelY)
        local x, y = (pixelX - 0.5) * SAMPLES, (pixelY - 0.5) * SAMPLES
        local r1, g1, b1, a1 = sampleColor(canvas, x, y)
        local r2, g2, b2, a2 = sampleColor(canvas, x + 1, y)
        local r3, g3, b3, a3 = sampleColor(canvas, x, y + 1)
        local r4, g4, b4, a4 = sampleColor(canvas, x + 1, y + 1)
        local alpha = math.max(a1 + a2 + a3 + a4, 1e-6)
        return (r1 + r2 + r3 + r4) / alpha, (g1 + g2 + g3 + g4) / alpha, (b1 + b2 + b3 + b4) / alpha, alpha / 4
    end)
end
