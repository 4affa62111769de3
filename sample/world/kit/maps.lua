-- Turns a list of placed models into a 3D map: its light maps, its grid of blocked cells and its quadtree.
local encodeScene = require("formats.scene")
local material = require("formats.material")

local CELL = 0.25  -- The side of a cell of the path grid and of a texel of the ground's light map, in metres.
local floor, max, min = math.floor, math.max, math.min

local function newGrid(side, value)
    local grid = {}
    for i = 1, side * side do
        grid[i] = value
    end
    return grid
end

-- Calls `visit(index, x, z)` for the cells of a grid that a rectangle touches, with the centre of each.
local function eachCell(side, left, near, right, far, visit)
    for row = max(0, floor(near / CELL)), min(side - 1, floor(far / CELL)) do
        for column = max(0, floor(left / CELL)), min(side - 1, floor(right / CELL)) do
            visit(row * side + column + 1, (column + 0.5) * CELL, (row + 0.5) * CELL)
        end
    end
end

-- Calls `visit(index, nearness)` for the cells within a circle. The nearness falls from 1 to 0 at its edge.
local function eachCellAround(side, x, z, radius, visit)
    eachCell(side, x - radius, z - radius, x + radius, z + radius, function(index, cellX, cellZ)
        local nearness = 1 - math.sqrt((cellX - x) ^ 2 + (cellZ - z) ^ 2) / radius
        if nearness > 0 then
            visit(index, nearness)
        end
    end)
end

-- Marks the cells on which the faces of an entity fall when they are projected along the direction.
local function castShadow(shadow, side, entity, direction)
    local xs, zs, corners = {}, {}, 0
    local function markIfInside(index, x, z)
        for i = 1, corners do
            local j = i % corners + 1
            if (xs[j] - xs[i]) * (z - zs[i]) > (zs[j] - zs[i]) * (x - xs[i]) then
                return
            end
        end
        shadow[index] = 1
    end
    for _, face in ipairs(entity.model.faces) do
        if face.material == "scenery" then
            local left, near, right, far = math.huge, math.huge, -math.huge, -math.huge
            local height = 0
            corners = #face
            for i = 1, corners do
                local point = face[i]
                height = max(height, point[2])
                local x = entity.at[1] + (point[1] - point[2] * direction[1] / direction[2]) * entity.scale
                local z = entity.at[3] + (point[3] - point[2] * direction[3] / direction[2]) * entity.scale
                xs[i], zs[i], left, near, right, far = x, z, min(left, x), min(near, z), max(right, x), max(far, z)
            end
            if height > 0 then
                eachCell(side, left, near, right, far, markIfInside)
            end
        end
    end
end

-- Returns two images: the light on the ground, and a softer one without shadows for the things that stand on it.
local function bakeLight(spec, entities)
    local side, light = spec.size / CELL, spec.light
    local shadow, lamps = newGrid(side, 0), newGrid(side, 0)
    for _, entity in ipairs(entities) do
        if entity.model.castsShadow then
            castShadow(shadow, side, entity, light.direction)
        end
        for _, lamp in ipairs(entity.model.lamps or {}) do
            eachCellAround(side, entity.at[1] + lamp.x, entity.at[3] + lamp.z, lamp.range, function(index, nearness)
                lamps[index] = lamps[index] + nearness ^ 2
            end)
        end
    end

    local function paint(texels, shadowStrength, lampStrength)
        local step = side / texels
        return image.paint(texels, texels, function(x, y)
            local column, row = max(1, min(side - 2, floor(x * step))), max(1, min(side - 2, floor(side - y * step)))
            local i = row * side + column + 1
            local shade = (2 * shadow[i] + shadow[i - 1] + shadow[i + 1] + shadow[i - side] + shadow[i + side]) / 6
            local sky, lamp = 1 - shadowStrength * shade, min(lamps[i], 1.1) * lampStrength
            -- The client doubles the values of a light map.
            return (light.sky[1] * sky + light.lamp[1] * lamp) / 2, (light.sky[2] * sky + light.lamp[2] * lamp) / 2,
                (light.sky[3] * sky + light.lamp[3] * lamp) / 2
        end)
    end
    return paint(side, light.shadowStrength, 1), paint(side / 4, 0, 0.42)
end

local function pathGrid(spec, entities)
    local side, free, blocked = spec.size / CELL, 0, 255
    local cells = newGrid(side, free)
    eachCell(side, 0, 0, spec.size, spec.size, function(index, x, z)
        cells[index] = spec.walkable(x, z) and free or blocked
    end)
    for _, entity in ipairs(entities) do
        for _, circle in ipairs(entity.model.obstacles or {}) do
            local scale = entity.scale
            eachCellAround(side, entity.at[1] + circle.x * scale, entity.at[3] + circle.z * scale,
                           circle.radius * scale,
                           function(index) cells[index] = blocked end)
        end
    end
    return cells
end

-- Divides a square into quarters until few entities are left in each. A node's box encloses its entities.
local function quadTree(entities, indices, x, z, half)
    local node, quarters = {indices = {}, children = {}}, {{}, {}, {}, {}}
    for _, index in ipairs(indices) do
        local entity = entities[index + 1]
        enclose(node, entity.min)
        enclose(node, entity.max)
        table.insert(quarters[(entity.at[1] < x and 1 or 2) + (entity.at[3] < z and 0 or 2)], index)
    end
    if #indices <= 8 or half <= 4 then
        node.indices = indices
        return node
    end
    for i, quarter in ipairs(quarters) do
        if #quarter > 0 then
            table.insert(node.children, quadTree(entities, quarter, x + (i % 2 == 0 and half or -half) / 2,
                                                 z + (i > 2 and half or -half) / 2, half / 2))
        end
    end
    return node
end

local function entitiesOf(placements, size, groundHeight)
    local entities = {}
    for i, placement in ipairs(placements) do
        local model, x, z, scale = placement[1], placement[2], placement[3], placement.scale or 1
        local function corner(point)
            return {x + point[1] * scale, groundHeight + point[2] * scale, z + point[3] * scale}
        end
        entities[i] = {model = model, at = {x, groundHeight, z}, scale = scale, min = corner(model.min), max = corner(model.max)}
        if model.material == "scenery" then
            entities[i].lightMap = {node = "scenery", index = model.castsShadow and 1 or 0,
                                    scaleAndOffset = {scale / size, scale / size, x / size, z / size}}
        end
    end
    return entities
end

local addMap = derivedTable("map", {"int", "string", "string", "int", "int", "int", "int", "string", "string", "string",
                                    "int", "string", "string", "string", "int", "int", "number", "int", "int", "number",
                                    "string", "string", "number", "int"})

-- Adds a row to the table of maps. `scene` and `terrain` are resource ids, and `cell` is the side of a path grid's
-- cell.
function mapRow(row)
    local strategy, sounds, soundDelays, weather = 0, "", "40_1", 0
    local division, visibleRange, bloom, occlusion, shadowsOff = "8_8", "16_16", 0, 0, 0
    local hasFarMap, farMap, farMapSpeed, preloadIds, preloadNames = 0, 0, 0, "0", "0"
    addMap{row.id, row.name, row.width .. "x" .. row.height, row.kind, row.scene, row.terrain, strategy, sounds,
           soundDelays, table.concat(row.entrance, "_"), weather, row.cell .. "_" .. row.cell, division, visibleRange,
           bloom, occlusion, row.pitch, hasFarMap, farMap, farMapSpeed, preloadIds, preloadNames, row.groundHeight or 0,
           shadowsOff}
end

-- What a map has unless its description says otherwise: a clear day.
local defaults = {
    sky = image.solid(0.55, 0.72, 0.92), fog = {color = rgb(0x9cc4e8), from = 60, to = 200},
    ambient = {above = rgb(0xffffff), around = rgb(0xf0f0f0), below = rgb(0xb0b0b0)},
    light = {sky = {0.95, 0.95, 0.95}, lamp = {1, 0.6, 0.1}, direction = {0.35, -1, -0.55}, shadowStrength = 0.4},
    horizon = {}, grass = {distance = 45},
}

-- Adds a square map with flat ground. world/lake.lua shows all members of the description. `id`, `name`, `size`,
-- `entrance`, `camera`, `props` and `walkable` are required. The ground that players see is one of the models.
--     groundHeight      0 by default. A map has one height, on which figures stand.
--     props, horizon    lists of {model, x, z, scale = 1}. Only the props are lit, and loaded when they come into view.
--     walkable(x, z)    whether there is ground to walk on
--     grass             layers, whose `tufts(x, z)` gives their number on a square metre
-- The description of a model may have `castsShadow`, `lamps` = {{x, z, range}} and `obstacles` = {{x, z, radius}}, all
-- with named members. A model that casts no shadow receives those of the others.
function map(spec)
    setmetatable(spec, {__index = defaults})
    local groundHeight = spec.groundHeight or 0
    local entities, indices = entitiesOf(spec.props, spec.size, groundHeight), {}
    for i = 1, #entities do
        indices[i] = i - 1
    end
    local grass = {distance = spec.grass.distance}
    for index, layer in ipairs(spec.grass) do
        local counts = {}
        grass[index] = setmetatable({counts = counts}, {__index = layer})
        for i = 0, spec.size ^ 2 - 1 do
            counts[i + 1] = floor(layer.tufts(floor(i / spec.size) + 0.5, i % spec.size + 0.5))
        end
    end

    local firstTexture, groundLight, propLight = 41000000 + 100 * spec.id, bakeLight(spec, entities)
    local skyTexture = texture{id = firstTexture, name = spec.name .. "_sky", image = spec.sky}
    local sky = {id = 60000000 + spec.id, name = spec.name .. "_sky"}
    local skyQueue, skyProperties = 1000, {{id = propertyIds._MainTex, texture = skyTexture.id}}
    resource{id = sky.id, name = sky.name, type = "material", folder = "material/", extension = ".Qz", plain = true,
             data = material.encode(sky.name, findShader("Sky").id, skyQueue, skyProperties),
             tree = asset(skyTexture.name)}

    local sceneId, half = 70000000 + spec.id, spec.size / 2
    local data = encodeScene{
        size = spec.size, camera = spec.camera, ambient = spec.ambient, fog = spec.fog, grass = grass, sky = sky,
        shadowDirection = spec.light.direction, entities = entities,
        farEntities = entitiesOf(spec.horizon, spec.size, groundHeight),
        cells = pathGrid(spec, entities), quadTree = quadTree(entities, indices, half, half, half),
        lightMaps = {texture{id = firstTexture + 1, name = spec.name .. "_ground_light", image = groundLight},
                     texture{id = firstTexture + 2, name = spec.name .. "_prop_light", image = propLight}},
    }
    resource{id = sceneId, name = spec.name, type = "scenecfg", folder = "scene/", extension = ".sc", data = data}

    mapRow{id = spec.id, name = spec.name, width = spec.size, height = spec.size, kind = 1, scene = sceneId,
           terrain = 0, entrance = spec.entrance, cell = CELL, pitch = spec.camera.pitch,
           groundHeight = groundHeight}
end

options({map = "id name size entrance camera props walkable groundHeight horizon grass sky fog ambient light"}, {
    camera = "fieldOfView pitch distance near far", props = "scale", horizon = "scale", fog = "color from to",
    ambient = "above around below", light = "sky lamp direction shadowStrength",
    grass = "distance texture width height colors tufts",
})
