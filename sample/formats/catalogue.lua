-- Encodes the catalogue pack, before compression: a pool of strings, followed by named tables.
--
-- A table is {name, types, rows} and is stored without column names, as the client's fast reader expects it. The
-- strings of the column `inlineColumn` bypass the pool. A table with a layout of its own is {name, body}.
local bytes = require("formats.bytes")

local typeCodes = {number = 1, int = 2, uint = 3, bool = 4, string = 5, array = 6, object = 7, double = 8}
local numberEncoders = {number = bytes.float, int = bytes.int, uint = bytes.uint, double = bytes.double}

return function(tables)
    local pool, poolIndices = {}, {}
    local function pooled(text)
        if not poolIndices[text] then
            poolIndices[text] = #pool
            pool[#pool + 1] = text
        end
        return bytes.int(poolIndices[text])
    end

    local function encodeRow(csv, row)
        local cells = {}
        for column, cell in ipairs(row) do
            local kind = csv.types[column]
            if numberEncoders[kind] then
                cells[column] = numberEncoders[kind](tonumber(cell) or 0)
            elseif kind == "bool" then
                cells[column] = bytes.bool(cell == "1" or tostring(cell):lower() == "true")
            else
                cells[column] = column == csv.inlineColumn and bytes.string(cell) or pooled(cell)
            end
        end
        return table.concat(cells)
    end

    local function encodeType(kind)
        return bytes.int(typeCodes[kind] or error("There is no column type " .. kind .. "."))
    end

    local encoded = bytes.list(tables, function(csv)
        local body = csv.body or bytes.list(csv.types, encodeType) ..
            bytes.list(csv.rows, function(row) return encodeRow(csv, row) end)
        return bytes.string(csv.name) .. bytes.int(#body) .. body
    end)
    return bytes.list(pool, bytes.string) .. encoded
end
