-- Encodes one part of a resource diff. Each file is {id, name, type, version, data}; its name has no extension.
local bytes = require("formats.bytes")

-- The types in the order of `eResType` in src/resources/core/ResType.h, whose codes count from 0.
local typeNames = {"tex", "bone", "effect", "model", "scenecfg", "csvlist", "resinfo", "shader", "sprite2d", "anim",
                   "animevent", "uitex", "element", "uvanim", "xlsxlist", "material", "terrain", "merge", "dynamic_res",
                   "wgt", "mesh", "floatstring", "sound", "cut", "environment", "ccevent", "uiatlas", "uifont", "font",
                   "overridecontroller", "smodel2d", "soundcfg", "terrainelement", "uidata", "custom", "video"}
local typeCodes = {}
for i, name in ipairs(typeNames) do
    typeCodes[name] = i - 1
end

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
