-- What a fight shows: damage numbers and dropped items.
local bytes = require("formats.bytes")
local encodeClip = require("formats.clip")

-- The engine draws up to 100 dropped items with one mesh, so the mesh has that many numbered copies of the gem.
materials.drop = {shader = "lightqz/other/merge_dropitem", queue = 2000, palette = true, shading = 0.12,
                  numbered = true}
modelOfParts({id = 19, name = "merge_dropitem", folder = "errorres/"},
             {{material = "drop", faces = times(100, function(i)
    local gem = lathe{sides = 4, {0.1, 0, rgb(0xffb83c)}, {0.32, 0.17, rgb(0xffe98a)}, {0.5, 0}}
    for _, face in ipairs(gem) do
        face.number = i - 1
    end
    return gem
end)}})

-- A floating text plays the clip of its effect name. Each curve is a list of {seconds, value}.
local addEffect, clips = derivedTable("floatstring", {"string", "string"}), {}
local function floatingText(name, size)
    local pop = {{0, 0.5 * size}, {0.1, 1.35 * size}, {0.22, size}}
    addEffect{name, name}
    table.insert(clips, {name = name, curves = {
        {path = "", property = "m_LocalPosition.y", keys = {{0, 0}, {0.2, 0.4}, {1, 0.9}}},
        {path = "", property = "m_LocalScale.x", keys = pop},
        {path = "", property = "m_LocalScale.y", keys = pop},
        {path = "", property = "material._Color.a", keys = {{0, 1}, {0.65, 1}, {1, 0}}},
    }})
end
floatingText("damage", 1)
floatingText("critical", 1.5)
local version = 1
resource{id = 34, name = "floatstring", type = "floatstring", folder = "bytes/", extension = ".bytes",
         data = bytes.int(version) .. bytes.list(clips, encodeClip)}

-- The strokes of the digits, as points on a grid of 3 by 5 that are numbered from the top left, row by row from 0.
local strokes = {
    ["0"] = {1, 5, 11, 13, 9, 3, 1}, ["1"] = {3, 1, 13}, ["2"] = {3, 1, 5, 12, 14}, ["3"] = {0, 2, 7, 11, 13, 12},
    ["4"] = {11, 9, 2, 14}, ["5"] = {2, 0, 6, 7, 11, 13, 12}, ["6"] = {1, 6, 9, 13, 11, 7, 6}, ["7"] = {0, 2, 13},
    ["8"] = {1, 5, 9, 13, 11, 3, 1}, ["9"] = {13, 8, 5, 1, 3, 7, 8}, ["-"] = {6, 8}, ["+"] = {6, 8, 7, 4, 10},
}

local function glyph(stroke)
    local points = {}
    for _, number in ipairs(stroke) do
        table.insert(points, 6.5 + number % 3 * 6.5)
        table.insert(points, 6 + math.floor(number / 3) * 6)
    end
    return image.paint(26, 36, function(x, y)
        local distance = image.distanceToLine(x, y, points)
        local fill = math.max(0, math.min(1, 3.2 - distance))
        return 0.25 + 0.75 * fill, 0.08 + (0.95 - y / 110) * fill, 0.1 + (0.7 - y / 60) * fill, 5.4 - distance
    end)
end

-- The engine numbers a sprite by the third and fourth part of its name; see LostHpManager.lua in lua/.
local glyphs = {}
for i, character in ipairs(sortedKeys(strokes)) do
    glyphs[i] = {name = "fight_word_damage_" .. character, image = glyph(strokes[character])}
end
atlas{id = 116000002, name = "pre_fightword", sprites = glyphs}
