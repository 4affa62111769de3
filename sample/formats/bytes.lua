-- The primitives of the engine's binary encoding, which is little-endian. Each function returns a string.
local ffi = require("ffi")

local bytes = {}

local function encoder(ctype)
    local cell = ffi.new(ctype .. "[1]")
    return function(value)
        cell[0] = value
        return ffi.string(cell, ffi.sizeof(cell))
    end
end

bytes.byte = encoder("uint8_t")
bytes.short = encoder("uint16_t")
bytes.int = encoder("int32_t")
bytes.uint = encoder("uint32_t")
bytes.float = encoder("float")
bytes.double = encoder("double")

function bytes.bool(value)
    return bytes.byte(value and 1 or 0)
end

function bytes.string(text)
    assert(#text < 0x8000, "A string is too long for its 16-bit length.")
    return bytes.short(#text) .. text
end

-- The number of items as an int, followed by what `encode` returns for each of them.
function bytes.list(items, encode)
    local parts = {bytes.int(#items)}
    for i, item in ipairs(items) do
        parts[i + 1] = encode(item)
    end
    return table.concat(parts)
end

return bytes
