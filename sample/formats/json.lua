-- Encodes a value as JSON. Keys are sorted, so the same content always gives the same file and the same MD5.
local function encode(value)
    if type(value) == "string" then
        return '"' .. value:gsub('[%c"\\]', function(c) return ("\\u%04x"):format(c:byte()) end) .. '"'
    elseif type(value) ~= "table" then
        return tostring(value)
    end
    local parts = {}
    if #value > 0 or next(value) == nil then
        for i, element in ipairs(value) do
            parts[i] = encode(element)
        end
        return "[" .. table.concat(parts, ",") .. "]"
    end
    for key, member in pairs(value) do
        parts[#parts + 1] = encode(key) .. ":" .. encode(member)
    end
    table.sort(parts)
    return "{" .. table.concat(parts, ",") .. "}"
end

return encode
