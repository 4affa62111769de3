-- The skill buttons and the count of gems in the lower right corner. lua/Sample/Skills.lua drives them.
local abs, sqrt = math.abs, math.sqrt

-- A round icon with a glowing emblem. `distanceAt` receives pixels from the centre, y up, and is negative inside.
local function icon(name, dark, bright, distanceAt)
    art(name, image.paint(96, 96, function(column, row)
        local x, y = column - 48, 48 - row
        local radius, distance = sqrt(x * x + y * y), distanceAt(x, y)
        local color = mix(rgb(dark), rgb(bright), 0.85 * math.exp(-math.max(distance, 0) / 8))
        color = mix(mix(color, rgb(0xfffaf0), 0.5 - distance), colors.gold, radius - 43)
        return color[1], color[2], color[3], 47 - radius
    end))
end

icon("ember", 0x3a0e12, 0xff7a1c, function(x, y)
    local height = math.max(0, y + 10) / 42
    local sway = 7 * math.sin(height * 5) * height
    return y < -10 and sqrt(x * x + (y + 10) ^ 2) - 17 or abs(x - sway) - 17 * (1 - height ^ 1.5)
end)
icon("frost", 0x0c1c4a, 0x3cb0ff, function(x, y)
    local angle, radius = (math.atan2(x, y) + math.pi / 6) % (math.pi / 3) - math.pi / 6, sqrt(x * x + y * y)
    x, y = abs(radius * math.sin(angle)), radius * math.cos(angle)
    return image.distanceToLine(x, y, {0, 30, 0, 0, 0, 17, 7, 24}) - 2
end)
icon("thunder", 0x1e0e44, 0xa070ff, function(x, y)
    return image.distanceToLine(x, y, {9, 30, -11, -1, 11, 1, -9, -30}) - 5 + abs(y) / 8
end)

local function skillButton(name, at, size)
    return sprite(name, {
        sprite = name, at = at, size = {size, size}, depth = 3, fields = {mType = "eSimple"}, bind = name,
        collider(size, size), UIButtonScale{hover = {1, 1, 1}, pressed = {0.92, 0.92, 1}, duration = 0.08},
        sprite("cooldown", {sprite = "circle", size = {size, size}, depth = 4, color = {0.02, 0.02, 0.08, 0.72},
                            fields = {mType = "eFilled", mFillDirection = "eRadial360", mFillAmount = 0},
                            bind = name .. "Cooldown"}),
    })
end

-- `textFields` are further fields of its labels.
function skillBar(textFields)
    return {
        skillButton("ember", {-104, 104}, 112), skillButton("frost", {-232, 72}, 84),
        skillButton("thunder", {-72, 232}, 84),
        label("gems", {at = {-104, 26}, fontSize = 18, color = colors.gold, fields = textFields, bind = "gems"}),
        label("notice", {at = {-136, 190}, pivot = "eRight", fontSize = 18, fields = textFields, bind = "notice"}),
    }
end
