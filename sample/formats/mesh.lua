-- Encodes a mesh section. The channels `positions`, `normals`, `uv`, `uv1` and `colors` are flat lists of numbers, and
-- only the first is required. `triangles` lists vertex indices from 0, and `min` and `max` are the bounds. A skinned
-- mesh has `bones`, one bone index for each vertex, and `bindPositions`, where each bone is at rest.
local bytes = require("formats.bytes")

local token = {name = 221, bounds = 222, channels = 223, vertices = 250, triangles = 251, bindPoses = 253, last = 399}

local function weights(bones)
    local records, ofBone = {}, {}
    for i, bone in ipairs(bones) do
        ofBone[bone] = ofBone[bone] or bytes.byte(1) .. bytes.short(bone) .. bytes.float(1)
        records[i] = ofBone[bone]
    end
    return table.concat(records)
end

local function bindPose(position)
    return bytes.floats{1, 0, 0, -position[1], 0, 1, 0, -position[2], 0, 0, 1, -position[3], 0, 0, 0, 1}
end

return function(mesh)
    local count = #mesh.positions / 3
    assert(count <= 0x10000, "The mesh " .. mesh.name .. " has too many vertices for 16-bit indices.")
    local releaseAfterUpload, uv2, unused = false, false, false
    return table.concat{
        bytes.int(token.name), bytes.string(mesh.name),
        bytes.int(token.bounds), bytes.floats(mesh.max), bytes.floats(mesh.min),
        bytes.int(token.channels), bytes.bool(releaseAfterUpload), bytes.bool(mesh.normals), bytes.bool(mesh.uv),
        bytes.bool(mesh.uv1), bytes.bool(uv2), bytes.bool(mesh.bones), bytes.bool(mesh.colors),
        bytes.bool(unused):rep(2),
        bytes.ints{token.vertices, count}, bytes.floats(mesh.positions), bytes.floats(mesh.normals or {}),
        bytes.floats(mesh.uv or {}), bytes.floats(mesh.uv1 or {}), weights(mesh.bones or {}),
        bytes.floats(mesh.colors or {}),
        bytes.ints{token.triangles, #mesh.triangles}, bytes.shorts(mesh.triangles),
        mesh.bones and bytes.int(token.bindPoses) .. bytes.list(mesh.bindPositions, bindPose) or "",
        bytes.int(token.last),
    }
end
