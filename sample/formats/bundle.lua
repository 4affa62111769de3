-- Encodes a list of assets {name, kind, content} as a bundle. src/runtime/core/BundleFile.h has the layout.
local bytes = require("formats.bytes")

local kinds = {image = 1, shader = 2, font = 3, bytes = 4, tree = 5, scene = 6, tilingImage = 7, audio = 8, video = 9,
               clip = 10, controller = 11, mesh = 12, sprite = 13, overrideController = 14, timeline = 15}

return function(assets)
    return "BNDL" .. bytes.byte(1) .. bytes.list(assets, function(asset)
        return bytes.string(asset.name) .. bytes.byte(kinds[asset.kind]) .. bytes.int(#asset.content) .. asset.content
    end)
end
