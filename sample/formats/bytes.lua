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

local function arrayEncoder(ctype)
    local array, size = ffi.typeof(ctype .. "[?]"), ffi.sizeof(ctype)
    return function(values)
        local cells = array(#values)
        for i = 1, #values do
            cells[i - 1] = values[i]
        end
        return ffi.string(cells, size * #values)
    end
end

-- These encode a list of numbers without its length.
bytes.bytes = arrayEncoder("uint8_t")
bytes.shorts = arrayEncoder("uint16_t")
bytes.ints = arrayEncoder("int32_t")
bytes.floats = arrayEncoder("float")

function bytes.bool(value)
    return bytes.byte(value and 1 or 0)
end

function bytes.string(text)
    assert(#text < 0x8000, "A string is too long for its 16-bit length.")
    return bytes.short(#text) .. text
end

-- The number of bytes as an int, followed by the bytes.
function bytes.blob(data)
    return bytes.int(#data) .. data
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
