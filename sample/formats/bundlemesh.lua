-- Encodes a mesh, as mesh.lua takes it, for a bundle. src/runtime/bundle/AssetReaders.h has the layout.
local bytes = require("formats.bytes")

local function channel(numbers, width)
    numbers = numbers or {}
    return bytes.int(#numbers / width) .. bytes.floats(numbers)
end

local function weights(bones)
    local ofBone = {}
    return bytes.list(bones or {}, function(bone)
        ofBone[bone] = ofBone[bone] or bytes.ints{bone, 0, 0, 0} .. bytes.floats{1, 0, 0, 0}
        return ofBone[bone]
    end)
end

local function bindPose(position)
    return bytes.floats{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -position[1], -position[2], -position[3], 1}
end

return function(mesh)
    local none = bytes.int(0)
    return table.concat{
        channel(mesh.positions, 3), channel(mesh.normals, 3), none, channel(mesh.colors, 4), channel(mesh.uv, 2),
        channel(mesh.uv1, 2), none, weights(mesh.bones), bytes.list(mesh.bindPositions or {}, bindPose),
        bytes.int(#mesh.triangles), bytes.ints(mesh.triangles),
    }
end
