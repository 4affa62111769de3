-- Encodes object templates in the token-stream format.
local bytes = require("formats.bytes")

local template = {}

local token = {version = 16, meshType = 201, innerMesh = 202, joints = 401, nodes = 404, components = 405,
               innerResources = 407, meshes = 408, materials = 409, endOfResources = 410, textures = 413,
               endOfTemplate = 499, renderer = 501, rendererId = 502, rendererType = 503, material = 504, bones = 505,
               localBounds = 508, endOfRenderer = 510, animation = 512, animator = 513,
               endOfNode = 599, jointData = 1000, endOfJoints = 1099}

-- Each of the next five functions returns the `encode` of a component: a function from its object id to its record.

-- A component that reads its own data, such as a particle system.
function template.outer(componentToken, data)
    return function(id) return bytes.ints{componentToken, id} .. bytes.blob(data) end
end

-- `mesh` and `material` index the template's own lists from 0. `skin` is optional: {bones, center, extents}, where
-- `bones` holds the joint index for each bind pose of the mesh.
function template.renderer(mesh, material, skin)
    return function(id)
        local skinItems = skin and bytes.ints{token.bones, 0} .. bytes.list(skin.bones, bytes.int) ..
            bytes.int(token.localBounds) .. bytes.floats(skin.center) .. bytes.floats(skin.extents)
        return bytes.ints{token.renderer, token.rendererId, id, token.rendererType, skin and 1 or 0,
                          token.meshType, token.innerMesh, mesh, token.material, material} ..
            (skinItems or "") .. bytes.int(token.endOfRenderer)
    end
end

-- A clip player without clips. The engine loads each clip when a script first asks for it.
function template.animation()
    local playAutomatically, alwaysAnimate, clipCount = false, 0, 0
    return function(id)
        return bytes.ints{token.animation, id} .. bytes.bool(playAutomatically) .. bytes.ints{alwaysAnimate, clipCount}
    end
end

-- A sprite renderer with the engine's default material. The figure's animations give it its sprites.
function template.spriteRenderer()
    local spriteKind = 2
    return function(id)
        return bytes.ints{token.renderer, token.rendererId, id, token.rendererType, spriteKind, token.endOfRenderer}
    end
end

-- An animator without clips, which plays the controllers of a sprite figure.
function template.animator()
    local version, enabled, speed, alwaysAnimate, clipCount = 1, true, 1, 0, 0
    return template.outer(token.animator, bytes.int(version) .. bytes.bool(enabled) .. bytes.float(speed) ..
                          bytes.ints{alwaysAnimate, clipCount})
end

local function jointRecord(joints)
    if not joints then
        return bytes.int(token.joints) .. bytes.bool(false)
    end
    local noRotation, scale = {0, 0, 0}, {1, 1, 1}
    return bytes.int(token.joints) .. bytes.bool(true) .. bytes.ints{token.version, 2, token.jointData} ..
        bytes.list(joints, function(joint)
            return bytes.string(joint.name) .. bytes.int(joint.parentIndex) .. bytes.floats(joint.position) ..
                bytes.floats(noRotation) .. bytes.floats(scale)
        end) .. bytes.int(token.endOfJoints)
end

local function innerResources(inner)
    local function sections(listToken, list)
        return bytes.ints{listToken, #list} .. table.concat(list)
    end
    return bytes.int(token.innerResources) .. sections(token.textures, inner.textures) ..
        sections(token.materials, inner.materials) .. sections(token.meshes, inner.meshes) ..
        bytes.int(token.endOfResources)
end

-- A node is {name, position, components, children}, and each of its components is {encode}. A combined template also
-- has `inner`: the encoded sections {textures, materials, meshes}, and optionally `joints`, each {name, parentIndex,
-- position}, which are built below the node "bip001".
function template.encode(root, inner)
    local lastId = 0
    local function newId()
        lastId = lastId + 1
        return lastId
    end

    -- The nodes in depth-first order, each with the id of its transform and that of its parent.
    local entries = {}
    local function collect(node, parentId)
        local id = newId()
        entries[#entries + 1] = {node = node, id = id, parentId = parentId}
        for _, child in ipairs(node.children or {}) do
            collect(child, id)
        end
    end
    collect(root, -1)

    local nodes = bytes.list(entries, function(entry)
        local node, layer, scale, rotation = entry.node, 0, {1, 1, 1}, {0, 0, 0}
        return bytes.ints{entry.id, newId(), layer} .. bytes.string(node.name) .. bytes.bool(node.active ~= false) ..
            bytes.floats(node.position or {0, 0, 0}) .. bytes.floats(node.scale or scale) ..
            bytes.floats(node.rotation or rotation) .. bytes.int(entry.parentId)
    end)

    local blocks = {}
    for _, entry in ipairs(entries) do
        blocks[#blocks + 1] = bytes.int(entry.id)
        for _, component in ipairs(entry.node.components or {}) do
            blocks[#blocks + 1] = component.encode(newId())
        end
        blocks[#blocks + 1] = bytes.int(token.endOfNode)
    end

    return bytes.ints{token.version, 6} .. jointRecord(inner and inner.joints) ..
        (inner and innerResources(inner) or "") .. bytes.int(token.nodes) .. nodes .. bytes.int(token.components) ..
        table.concat(blocks) .. bytes.int(token.endOfTemplate)
end

return template
