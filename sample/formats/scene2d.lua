-- Encodes the scene file of a 2D map: {width, height, grid, entities, tilePixels, unitPixels}. The grid is {columns,
-- rows, blocked}, where `blocked` is the set of the blocked cells' indices from 0. An entity is an object as
-- formats/scenefile.lua takes it, with its sorting `layer`.
local bytes = require("formats.bytes")
local sceneFile = require("formats.scenefile")

local LEAF_LEVEL = 4

local function pathGrid(grid)
    local packed = {}
    for first = 0, grid.columns * grid.rows - 8, 8 do
        local bits = 0
        for bit = 0, 7 do
            bits = bits + (grid.blocked[first + bit] and 2 ^ bit or 0)
        end
        packed[#packed + 1] = bits
    end
    return bytes.ints{grid.columns, grid.rows} .. bytes.bytes(packed)
end

local function staticInfo(entity)
    local visible, static = bytes.bool(true), bytes.bool(true)
    return visible .. bytes.int(entity.layer) .. static
end

-- Every node lists all entities that touch it.
local function quadTree(entities, level, x, y, width, height)
    local indices = {}
    for i, entity in ipairs(entities) do
        if entity.max[1] >= x and entity.min[1] <= x + width and entity.max[2] >= y and entity.min[2] <= y + height then
            indices[#indices + 1] = i - 1
        end
    end
    local parts = {bytes.int(level), bytes.floats{x, y, width, height}, bytes.list(indices, bytes.short)}
    for quarter = 0, 3 do
        local left, bottom = x + quarter % 2 * width / 2, y + math.floor(quarter / 2) * height / 2
        parts[#parts + 1] = bytes.bool(level < LEAF_LEVEL) ..
            (level < LEAF_LEVEL and quadTree(entities, level + 1, left, bottom, width / 2, height / 2) or "")
    end
    return table.concat(parts)
end

-- The client asks the road network for every long walk, and takes the grid path if the route has few road points. A
-- small map needs just one, which serves all its cells.
local function onlyRoadPoint(x, y)
    local value, links, shortCuts, shortCutPairs = 0, 0, 0, 0
    return bytes.ints{1, 100 * x, 100 * y, value, links, shortCuts, shortCutPairs}
end

local function pathPointMap(grid)
    local lengthCount, runCount, firstPointWithFirstLength = 1, 1, 0
    return bytes.ints{lengthCount, runCount} .. bytes.shorts{grid.columns * grid.rows, firstPointWithFirstLength}
end

return function(scene)
    local noFarEntities = bytes.int(0)
    return sceneFile.encode("SceneConfig2D", 19, {
        [1] = {"Block", 1, pathGrid(scene.grid)},
        [2] = {"EntityList", 1, bytes.list(scene.entities, sceneFile.objectRecord)},
        [5] = {"EntityStaticInfo", 1, bytes.list(scene.entities, staticInfo) .. noFarEntities},
        [7] = {"Quaddtree", 1, quadTree(scene.entities, 0, 0, 0, scene.width, scene.height)},
        [8] = {"RoadPoint", 1, onlyRoadPoint(scene.width / 2, scene.height / 2)},
        [12] = {"SceneCutData", 1, bytes.int(scene.tilePixels) .. bytes.float(scene.unitPixels)},
        [14] = {"PathPointMap", 1, pathPointMap(scene.grid)},
    })
end
