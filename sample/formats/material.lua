-- Encodes the material sections and texture sections of the token-stream format.
local bytes = require("formats.bytes")

local material = {}

local token = {version = 16, material = 1100, endOfMaterial = 1199, pixels = 1200, parameters = 1201,
               endOfTexture = 1299}

-- Each property is {id, number} or {id, texture}. In a combined template, `texture` is an index into the template's own
-- list. In a material resource, it is a resource id.
function material.encode(name, shaderId, queue, properties)
    local float, texture, scaleAndOffset = 1, 2, {1, 1, 0, 0}
    local shadowPassIsOff = true  -- A display switches it on when it casts a shadow.
    return bytes.ints{token.version, 3, token.material} .. bytes.string(name) .. bytes.int(shaderId) ..
        bytes.bool(shadowPassIsOff) .. bytes.int(queue) .. bytes.list(properties, function(property)
            if property.texture then
                return bytes.ints{property.id, texture} .. bytes.floats(scaleAndOffset) .. bytes.int(property.texture)
            end
            return bytes.ints{property.id, float} .. bytes.float(property.number)
        end) .. bytes.int(token.endOfMaterial)
end

-- A `tiling` texture repeats and is filtered. Any other is read texel by texel.
function material.texture(name, image, tiling)
    local rows, stride = {}, 4 * image.width
    for row = 1, image.height do  -- The file has the bottom row first.
        rows[row] = image.pixels:sub((image.height - row) * stride + 1, (image.height - row + 1) * stride)
    end
    local mipMaps, wrapMode, filterMode, rgba32, anisotropy = false, tiling and 0 or 1, tiling and 1 or 0, 4, 1
    return bytes.int(token.parameters) .. bytes.string(name) .. bytes.ints{image.width, image.height} ..
        bytes.bool(mipMaps) .. bytes.ints{wrapMode, filterMode, rgba32, anisotropy} ..
        bytes.int(token.pixels) .. bytes.blob(table.concat(rows)) .. bytes.int(token.endOfTexture)
end

return material
