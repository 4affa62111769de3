-- Turns shapes into model resources. Each is a combined template, which carries its meshes, materials and textures.
local encodeMesh = require("formats.mesh")
local material = require("formats.material")
local template = require("formats.template")

-- A material takes the colours of its faces from the vertices, or from a `palette` texture that the baker derives.
-- `shading` darkens the faces that look away from the sky. `lit` gives the mesh normals, and `lightMapped` its x and z
-- as second texture coordinates. An `image` repeats every `tile` metres. `numbers` are further shader properties.
materials = strict("material", {
    figure = {shader = "lightqz/specific/talo/player_flow_light_phone", queue = 2000, palette = true, shading = 0.12,
              lit = true},
    -- It is drawn before the figures, whose shadows fall on it.
    scenery = {shader = "Hidden/scene_light/sl_diffuse", queue = 1900, palette = true, shading = 0.22, lit = true,
               lightMapped = true},
    luminous = {shader = "lightqz/3d/normal/opaque/texture", queue = 2000, palette = true},
    glow = {shader = "lightqz/particle/particle_add_color", queue = 3000},
})

local function normalOf(face)
    local a, b, c = face[1], face[2], face[3]
    local ux, uy, uz, vx, vy, vz = b[1] - a[1], b[2] - a[2], b[3] - a[3], c[1] - a[1], c[2] - a[2], c[3] - a[3]
    local x, y, z = uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx
    local length = math.max(math.sqrt(x * x + y * y + z * z), 1e-9)
    return x / length, y / length, z / length
end

local PALETTE_SIDE = 32

-- Returns a function that gives the texture coordinates of a colour, and one that returns the image of all of them.
local function newPalette()
    local entries, indices = {}, {}
    local function coordinates(color, brightness)
        local function level(channel)
            return math.floor(math.min(1, color[channel] * brightness) * 85 + 0.5)
        end
        local r, g, b = level(1), level(2), level(3)
        local key = (r * 256 + g) * 256 + b
        if not indices[key] then
            assert(#entries < PALETTE_SIDE ^ 2, "A mesh has too many colours for its palette.")
            indices[key], entries[#entries + 1] = #entries, {r / 85, g / 85, b / 85}
        end
        local index = indices[key]
        return (index % PALETTE_SIDE + 0.5) / PALETTE_SIDE, 1 - (math.floor(index / PALETTE_SIDE) + 0.5) / PALETTE_SIDE
    end
    return coordinates, function()
        return image.paint(PALETTE_SIDE, PALETTE_SIDE, function(x, y)
            local entry = entries[(y - 0.5) * PALETTE_SIDE + x + 0.5] or entries[1]
            return entry[1], entry[2], entry[3]
        end)
    end
end

local function append(list, a, b, c, d)
    if list then
        local count = #list
        list[count + 1], list[count + 2], list[count + 3], list[count + 4] = a, b, c, d
    end
end

-- Grows the box {min, max} so that it contains the point.
function enclose(bounds, point)
    bounds.min, bounds.max = bounds.min or {unpack(point)}, bounds.max or {unpack(point)}
    local min, max = bounds.min, bounds.max
    min[1], min[2], min[3] = math.min(min[1], point[1]), math.min(min[2], point[2]), math.min(min[3], point[3])
    max[1], max[2], max[3] = math.max(max[1], point[1]), math.max(max[2], point[2]), math.max(max[3], point[3])
end

-- Returns the index of a joint by its name, counted from 0.
function jointIndex(skeleton, joint)
    return skeleton.indices[joint] or
        checkName("joint of " .. skeleton.name, joint, table.concat(sortedKeys(skeleton.indices), " "))
end

-- Returns the mesh of the faces, as formats/mesh.lua takes it, and the image of its texture if it has one.
local function buildMesh(name, faces, look, skeleton)
    local mesh = {name = name, positions = {}, triangles = {}, normals = look.lit and {}, uv = {},
                  uv1 = (look.lightMapped or look.numbered) and {}, colors = not look.palette and {} or nil,
                  bones = skeleton and {}, bindPositions = skeleton and skeleton.restPositions}
    local paletteCoordinates, paletteImage = newPalette()
    for _, face in ipairs(faces) do
        local first, u, v = #mesh.positions / 3, 0, 0
        local nx, ny, nz = normalOf(face)
        if look.palette then
            u, v = paletteCoordinates(face.color, 1 - (look.shading or 0) * (1 - ny + 0.7 * nx - 0.3 * math.abs(nz)))
        end
        local bone = skeleton and jointIndex(skeleton, face.joint)
        for i, point in ipairs(face) do
            local x, y, z = point[1], point[2], point[3]
            enclose(mesh, point)
            append(mesh.positions, x, y, z)
            append(mesh.normals, nx, ny, nz)
            append(mesh.uv, look.tile and x / look.tile or u, look.tile and z / look.tile or v)
            append(mesh.uv1, look.numbered and face.number or x, z)
            append(mesh.bones, bone)
            if mesh.colors then
                append(mesh.colors, unpack(face.colors and face.colors[i] or face.color))
            end
            if i > 2 then
                append(mesh.triangles, first, first + i - 2, first + i - 1)
            end
        end
    end
    return mesh, look.palette and paletteImage() or look.image
end

-- Adds the mesh, material and texture of a part to the template's lists. Returns its renderer, mesh and image.
local function addRenderer(inner, part, skeleton)
    local look, properties = materials[part.material], {}
    local mesh, texture = buildMesh(part.name, part.faces, look, skeleton)
    if texture then
        properties[1] = {id = propertyIds._MainTex, texture = #inner.textures}
        table.insert(inner.textures, material.texture(part.name, texture, look.tile))
    end
    for _, property in ipairs(sortedKeys(look.numbers or {})) do
        table.insert(properties, {id = propertyIds[property], number = look.numbers[property]})
    end
    local index = #inner.meshes
    table.insert(inner.materials, material.encode(part.material, findShader(look.shader).id, look.queue, properties))
    table.insert(inner.meshes, encodeMesh(mesh))

    local skin = skeleton and {bones = {}, center = {0, 0, 0}, extents = {2, 2, 2}}
    for i = 1, skeleton and #skeleton.joints or 0 do
        skin.bones[i] = i - 1
    end
    return {type = "renderer", encode = template.renderer(index, index, skin)}, mesh, texture
end

local addFeature = derivedTable("featureinfo", {"string", "int"})
local FIRST_MODEL = 20000001

-- All models by name.
models = {}

-- Lets scripts and skills name a resource, for example to attach it to a figure.
function feature(name, id)
    addFeature{name, id}
end

-- Adds a model with one child node for each part {name, material, faces}; a part without a name is drawn by the root.
-- It replaces an earlier model of that name. Returns {id, name, min, max, skeleton, parts}, where each part has become
-- {name, material, mesh, image}.
function modelOfParts(spec, parts, skeleton)
    local id = spec.id or models[spec.name] and models[spec.name].id or idOf(FIRST_MODEL, spec.name)
    local result, members = {id = id, name = spec.name, skeleton = skeleton, parts = {}}, {}
    models[spec.name] = result
    local inner = {textures = {}, materials = {}, meshes = {}, joints = skeleton and skeleton.joints}
    for i, part in ipairs(parts) do
        local name = part.name or spec.name
        local renderer, mesh, texture = addRenderer(inner, {name = name, material = part.material, faces = part.faces},
                                                    skeleton)
        result.parts[i] = {name = name, material = part.material, mesh = mesh, image = texture}
        members[i] = part.name and node(part.name){renderer} or renderer
        enclose(result, mesh.min)
        enclose(result, mesh.max)
    end
    if skeleton then
        table.insert(members, {{type = "animation", encode = template.animation()}, node "bip001" {}})
    end
    local combined = 1
    resource{id = result.id, name = spec.name, type = "model", folder = spec.folder or "model/", extension = ".Qz",
             plain = true, extra = combined, data = template.encode(node(spec.name)(members), inner)}
    feature(spec.name, result.id)
    return result
end

-- model{name = "rock", material = "scenery", shape, shape, ...} adds a rigid model with a node for each material. The
-- result also has the `faces` and the description's other members, which maps use.
function model(spec)
    local faces, parts, partOf = assembly(spec), {}, {}
    for _, face in ipairs(faces) do
        assert(face.material, "The model " .. spec.name .. " has a shape without a material.")
        if not partOf[face.material] then
            partOf[face.material] = {name = face.material, material = face.material, faces = {}}
            table.insert(parts, partOf[face.material])
        end
        table.insert(partOf[face.material].faces, face)
    end
    local result = modelOfParts(spec, parts)
    result.faces = faces
    return setmetatable(result, {__index = spec})
end

options({model = "name id folder castsShadow lamps obstacles scale turn at color material"},
        {lamps = "x z range", obstacles = "x z radius"})
