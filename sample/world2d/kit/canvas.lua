-- A surface for painting the images of the 2D map. Positions are in world units with y upwards, and colours are {red,
-- green, blue}.
local ffi = require("ffi")

local floor, max, min, sqrt = math.floor, math.max, math.min, math.sqrt

UNIT_PIXELS = 64

local Canvas = {}
Canvas.__index = Canvas

-- A transparent canvas whose lower left corner is at (left, bottom).
function canvas(left, bottom, width, height)
    local columns, rows = floor(width * UNIT_PIXELS + 0.5), floor(height * UNIT_PIXELS + 0.5)
    -- The colours are stored multiplied by their alpha.
    return setmetatable({left = left, bottom = bottom, width = width, height = height, columns = columns, rows = rows,
                         cells = ffi.new("float[?]", 4 * columns * rows)}, Canvas)
end

-- Paints over a rectangle. `colorAt(x, y)` returns red, green, blue and alpha.
function Canvas:paint(left, bottom, right, top, colorAt)
    local cells, columns = self.cells, self.columns
    for row = max(0, floor((bottom - self.bottom) * UNIT_PIXELS)),
              min(self.rows - 1, floor((top - self.bottom) * UNIT_PIXELS)) do
        for column = max(0, floor((left - self.left) * UNIT_PIXELS)),
                     min(columns - 1, floor((right - self.left) * UNIT_PIXELS)) do
            local r, g, b, a = colorAt(self.left + (column + 0.5) / UNIT_PIXELS,
                                       self.bottom + (row + 0.5) / UNIT_PIXELS)
            local at = 4 * (row * columns + column)
            cells[at], cells[at + 1] = cells[at] * (1 - a) + r * a, cells[at + 1] * (1 - a) + g * a
            cells[at + 2], cells[at + 3] = cells[at + 2] * (1 - a) + b * a, cells[at + 3] * (1 - a) + a
        end
    end
end

function clamp01(value)
    return max(0, min(1, value))
end

-- An ellipse. `blur` is the part of its radius over which it fades out.
function Canvas:blob(x, y, radiusX, radiusY, color, alpha, blur)
    local r, g, b, sharpness = color[1], color[2], color[3], blur and 1 / blur or min(radiusX, radiusY) * UNIT_PIXELS
    self:paint(x - radiusX, y - radiusY, x + radiusX, y + radiusY, function(px, py)
        local inside = 1 - sqrt(((px - x) / radiusX) ^ 2 + ((py - y) / radiusY) ^ 2)
        return r, g, b, (alpha or 1) * clamp01(inside * sharpness)
    end)
end

-- A line with round ends, whose radius changes from one end to the other.
function Canvas:stroke(x0, y0, radius0, x1, y1, radius1, color, alpha)
    local dx, dy, reach = x1 - x0, y1 - y0, max(radius0, radius1) + 1 / UNIT_PIXELS
    self:paint(min(x0, x1) - reach, min(y0, y1) - reach, max(x0, x1) + reach, max(y0, y1) + reach, function(px, py)
        local along = clamp01(((px - x0) * dx + (py - y0) * dy) / (dx * dx + dy * dy))
        local inside = radius0 + (radius1 - radius0) * along -
            sqrt((px - x0 - dx * along) ^ 2 + (py - y0 - dy * along) ^ 2)
        return color[1], color[2], color[3], (alpha or 1) * clamp01(inside * UNIT_PIXELS + 0.5)
    end)
end

-- Returns the whole canvas as an image, or the square of `side` pixels from a column and a row. Transparent pixels are
-- a dark green, which filtering turns into a thin outline.
function Canvas:image(column, row, side)
    local width, height = side or self.columns, side or self.rows
    return image.paint(width, height, function(x, y)
        local cell = self.cells + 4 * (((row or 0) + height - y - 0.5) * self.columns + (column or 0) + x - 0.5)
        local alpha = cell[3]
        if alpha < 0.004 then
            return 0.1, 0.18, 0.12, 0
        end
        return cell[0] / alpha, cell[1] / alpha, cell[2] / alpha, alpha
    end)
end

function blend(from, to, share)
    return {from[1] + (to[1] - from[1]) * share, from[2] + (to[2] - from[2]) * share,
            from[3] + (to[3] - from[3]) * share}
end

-- Returns a function that draws numbers between its two arguments. The same seed always gives the same numbers.
function dice(seed)
    return function(low, high)
        seed = seed * 16807 % 2147483647
        return low + (high - low) * (seed % 10007) / 10007
    end
end
