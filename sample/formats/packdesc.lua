-- Encodes the description of a package whose resources are all single files.
local bytes = require("formats.bytes")

return function()
    local version, hasPacks, hasExtraList, hasExtraPack = 3, false, false, false
    local extraSize, extraParts, extraDigests = 0, 0, 0
    return bytes.string("lqz_pack_desc") .. bytes.int(version) ..
        bytes.bool(hasPacks) .. bytes.bool(hasExtraList) .. bytes.bool(hasExtraPack) ..
        bytes.int(extraSize) .. bytes.int(extraParts) .. bytes.int(extraDigests)
end
