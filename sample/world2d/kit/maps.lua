-- Turns a painted ground and a list of placed scenery into a 2D map.
local encodeMesh = require("formats.mesh")
local encodeScene = require("formats.scene2d")
local material = require("formats.material")
local template = require("formats.template")

local CELL, TILE = 0.25, 4  -- The sides of a cell of the path grid and of a tile, in world units.
local MARGIN = 2  -- An entity is loaded when the view comes this near to it.
local TERRAIN, BEHIND_FIGURES, OVER_FIGURES = 1, 2, 4  -- Sorting layers.
local FIRST_CUTOUT = 20002001

-- Adds a model that shows a canvas, and returns {id, name, min, max}.
local function cutout(name, art)
    local left, bottom, right, top = art.left, art.bottom, art.left + art.width, art.bottom + art.height
    local mesh = {name = name, positions = {left, bottom, 0, left, top, 0, right, top, 0, right, bottom, 0},
                  uv = {0, 0, 0, 1, 1, 1, 1, 0}, triangles = {0, 1, 2, 0, 2, 3},
                  min = {left, bottom, 0}, max = {right, top, 0}}
    local shader, queue, filtered, combined = findShader("lightqz/3d/normal/transparent/texture"), 3000, true, 1
    local inner = {textures = {material.texture(name, art:image(), filtered)}, meshes = {encodeMesh(mesh)},
                   materials = {material.encode(name, shader.id, queue, {{id = propertyIds._MainTex, texture = 0}})}}
    local id, root = idOf(FIRST_CUTOUT, name), node(name){{type = "renderer", encode = template.renderer(0, 0)}}
    resource{id = id, name = name, type = "model", folder = "scenery/", extension = ".Qz", plain = true, extra = combined,
             data = template.encode(root, inner)}
    return {id = id, name = name, min = mesh.min, max = mesh.max}
end

-- Adds a kind of scenery, or replaces the one of that name. The engine draws each sorting layer as a whole, so scenery
-- has two canvases: `base` is drawn behind the figures, and the optional `crown` over them. A figure then passes in
-- front of a trunk and behind a crown.
--     footprint = {left, bottom, right, top}    the blocked area; it must reach as far up as the base is not covered
--     shadow = {x, y, radiusX, radiusY}         an ellipse on the ground
function scenery(spec)
    spec.parts = {{model = cutout(spec.name, spec.base), layer = BEHIND_FIGURES},
                  spec.crown and {model = cutout(spec.name .. "_crown", spec.crown), layer = OVER_FIGURES}}
    return spec
end

local function entity(resource, kinds, layer, at, min, max)
    return {resource = resource, kinds = kinds, layer = layer, at = at, scale = 1,
            min = {at[1] + min[1] - MARGIN, at[2] + min[2] - MARGIN, 0},
            max = {at[1] + max[1] + MARGIN, at[2] + max[2] + MARGIN, 0}}
end

local function pathGrid(spec)
    local grid = {columns = spec.ground.width / CELL, rows = spec.ground.height / CELL, blocked = {}}
    for index = 0, grid.columns * grid.rows - 1 do
        local x, y = (index % grid.columns + 0.5) * CELL, (math.floor(index / grid.columns) + 0.5) * CELL
        local blocked = not spec.walkable(x, y)
        for _, placement in ipairs(spec.props) do
            local area, dx, dy = placement[1].footprint, x - placement[2], y - placement[3]
            blocked = blocked or dx > area[1] and dy > area[2] and dx < area[3] and dy < area[4]
        end
        grid.blocked[index] = blocked
    end
    return grid
end

-- Adds a map. world2d/grove.lua shows all members of the description.
--     ground            a canvas from (0, 0), whose sides are multiples of 4. The shadows are painted on it.
--     props             a list of {scenery, x, y}
--     walkable(x, y)    whether there is ground to walk on
function map2d(spec)
    local ground, entities, modelKinds, tileKinds = spec.ground, {}, {3, 11}, {0, 10}
    for _, placement in ipairs(spec.props) do
        local kind, x, y = unpack(placement)
        local shadow = kind.shadow
        ground:blob(x + shadow[1], y + shadow[2], shadow[3], shadow[4], {0.06, 0.2, 0.22}, 0.36, 0.35)
        for _, part in ipairs(kind.parts) do
            local depth = y / 10  -- Within a layer, what stands further up is drawn first.
            table.insert(entities, entity(part.model, modelKinds, part.layer, {x, y, depth}, part.model.min,
                                          part.model.max))
        end
    end

    local firstTile = 42000000 + 1000 * spec.id
    for y = 0, ground.height - TILE, TILE do
        for x = 0, ground.width - TILE, TILE do
            local tile = texture{id = idOf(firstTile, x .. "_" .. y), name = ("%s_%d_%d"):format(spec.name, x, y),
                                 image = ground:image(x * UNIT_PIXELS, y * UNIT_PIXELS, TILE * UNIT_PIXELS)}
            table.insert(entities, entity(tile, tileKinds, TERRAIN, {x, y, 0}, {0, 0}, {TILE, TILE}))
        end
    end

    local sceneId = 70000000 + spec.id
    local data = encodeScene{
        width = ground.width, height = ground.height, grid = pathGrid(spec), entities = entities,
        tilePixels = TILE * UNIT_PIXELS, unitPixels = UNIT_PIXELS,
    }
    resource{id = sceneId, name = spec.name, type = "scenecfg", folder = "scene/", extension = ".sc", data = data}
    mapRow{id = spec.id, name = spec.name, width = ground.width, height = ground.height, kind = 2, scene = sceneId,
           terrain = firstTile, entrance = spec.entrance, cell = CELL, pitch = 0}
end

options{scenery = "name base crown footprint shadow", map2d = "id name ground props walkable entrance"}
