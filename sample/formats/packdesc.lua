-- Encodes the description of a package whose resources are all single files. `extraResources` come with the extra pack,
-- whose parts have a `size` in bytes and an `md5`.
local bytes = require("formats.bytes")

return function(extraResources, parts)
    local version, hasPacks, hasExtraPack, totalSize = 3, false, #extraResources > 0, 0
    local encodedParts = bytes.list(parts, function(part)
        local kilobytes = math.ceil(part.size / 1024)
        totalSize = totalSize + kilobytes
        return bytes.string(part.md5) .. bytes.int(kilobytes)
    end)
    local extraList = bytes.list(extraResources, function(resource) return bytes.int(resource.id) end)
    return bytes.string("lqz_pack_desc") .. bytes.int(version) ..
        bytes.bool(hasPacks) .. bytes.bool(hasExtraPack) .. bytes.bool(hasExtraPack) ..
        bytes.int(totalSize) .. bytes.int(#parts) .. encodedParts .. (hasExtraPack and extraList or "")
end
