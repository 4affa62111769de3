-- Returns the `encode` of a lightning component. Each line is {width, height, jitter}, in metres: its width, the height
-- of its arc and how far its joints stray from that arc.
local bytes = require("formats.bytes")

local SPECIAL_SCRIPT, LIGHTNING, SEGMENTS = 543, 547, 14

return function(materialId, lines)
    local function column(encode)
        local cells = {bytes.short(#lines)}
        for i, line in ipairs(lines) do
            cells[i + 1] = encode(line)
        end
        return table.concat(cells)
    end
    local function range(low, high)
        return column(function() return bytes.floats{low, high} end)
    end
    local segments = column(function() return bytes.int(SEGMENTS) end)
    local textureSpeeds = column(function() return bytes.float(0) end)
    local heights = column(function(line) return bytes.float(line.height) end)
    local widths = column(function(line) return bytes.floats{0.7 * line.width, line.width} end)
    local jitters = column(function(line) return bytes.float(line.jitter) end)
    local peaks, angles = range(0.3, 0.7), range(-80, 80)
    local data = bytes.int(materialId) .. segments .. textureSpeeds .. heights .. peaks .. widths .. angles ..
        jitters .. jitters

    return function(id)
        local name, enabled, fieldCount = "", true, 0
        return bytes.ints{SPECIAL_SCRIPT, LIGHTNING, id} ..
            bytes.string("LightQz.RenderSystem.SpeEffect.LightingBoltBehaviour") .. bytes.string(name) ..
            bytes.bool(enabled) .. bytes.int(fieldCount) .. bytes.blob(data)
    end
end
