-- Encodes one part of a resource diff. Each file is {id, name, type, version, data}; its name has no extension.
local bytes = require("formats.bytes")

local typeCodes = {tex = 0, effect = 2, model = 3, scenecfg = 4, resinfo = 6, shader = 7, anim = 9, animevent = 10,
                   uitex = 11, material = 15, wgt = 19, floatstring = 21, uiatlas = 26, font = 28, custom = 34}

return function(files)
    local entries = bytes.list(files, function(file)
        local typeCode = typeCodes[file.type] or error("A diff cannot hold the type " .. file.type .. ".")
        return bytes.string(file.name) .. bytes.int(file.version) .. bytes.int(typeCode) .. bytes.int(#file.data) ..
            file.data
    end)
    local digests = bytes.list(files, function(file) return bytes.string(tools.md5(file.data)) end)
    local ids = bytes.list(files, function(file) return bytes.int(file.id) end)
    local marker, unused = 0, 0
    return bytes.string("lqz") .. entries .. bytes.short(marker) .. bytes.int(unused) .. digests .. ids
end
