-- Encodes an object template in the token-stream format. A node is {name, position, components, children}, and each of
-- its components is {token, data}.
local bytes = require("formats.bytes")

local function vector(value)
    return bytes.float(value[1]) .. bytes.float(value[2]) .. bytes.float(value[3])
end

local token = {version = 16, joints = 401, nodes = 404, components = 405, endOfNode = 599, endOfTemplate = 499}

return function(root)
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
        return bytes.int(entry.id) .. bytes.int(newId()) .. bytes.int(layer) .. bytes.string(node.name) ..
            bytes.bool(node.active ~= false) .. vector(node.position or {0, 0, 0}) .. vector(node.scale or scale) ..
            vector(node.rotation or rotation) .. bytes.int(entry.parentId)
    end)

    local blocks = {}
    for _, entry in ipairs(entries) do
        blocks[#blocks + 1] = bytes.int(entry.id)
        for _, component in ipairs(entry.node.components or {}) do
            blocks[#blocks + 1] = bytes.int(component.token) .. bytes.int(newId()) .. bytes.int(#component.data) ..
                component.data
        end
        blocks[#blocks + 1] = bytes.int(token.endOfNode)
    end

    return bytes.int(token.version) .. bytes.int(6) .. bytes.int(token.joints) .. bytes.bool(false) ..
        bytes.int(token.nodes) .. nodes .. bytes.int(token.components) .. table.concat(blocks) ..
        bytes.int(token.endOfTemplate)
end
