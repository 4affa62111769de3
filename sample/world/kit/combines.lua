-- Element combines: the timed sets of tracks that show a skill.
local encode = require("formats.elements")

local FIRST_COMBINE = 1
local combines, idLines = {}, {}
local addLimit = derivedTable("elementinfo", {"int", "string", "int", "int"})

-- combine{name = "ember", track "sound" {...}, ...}. The module "Sample.Combines" maps the names to ids. It replaces an
-- earlier combine of that name.
function combine(spec)
    local id, mostAtOnce, noGroup = idOf(FIRST_COMBINE, spec.name), 8, 0
    combines[id] = {id = id, name = spec.name, unpack(spec)}
    addLimit{id, spec.name, mostAtOnce, noGroup}
    idLines[id] = ("%s = %d"):format(spec.name, id)
    resource{id = 6, name = "element", type = "element", folder = "bytes/", extension = ".bytes",
             data = encode(combines)}
    script("Sample.Combines", "return {" .. table.concat(idLines, ", ") .. "}\n")
end

-- The settings of each kind of track.
local kinds = {
    animation = "animation", attached = "resource bone", placed = "resource", sound = "resource", flash = "level",
    shake = "strength", fade = "speed", bolt = "resource bone", straight = "resource bone speed",
    arc = "resource bone speed gravity",
}

-- track "flash" {onTarget = true, seconds = 0.1, level = 1}. Every track may have:
--     at, seconds               when it begins and how long it lasts; a flight lasts until it arrives, and then hits
--     onTarget = true           it is bound to the target, and not to the caster
--     hitAt                     the time at which it reports a hit
--     afterwards = {track, ...} tracks that begin when it ends
-- The kinds and their own settings are these. A `resource` is an effect or a sound, and a `bone` "chest" or "hand".
--     animation {animation}     attached {resource, bone}          placed {resource}       sound {resource}
--     flash {level}             shake {strength}                   fade {speed}            bolt {resource, bone}
--     straight {resource, bone, speed}                             arc {resource, bone, speed, gravity}
-- A sound that is bound to the target comes from its position, and must be `positional`.
function track(kind)
    checkName("kind of track", kind, table.concat(sortedKeys(kinds), " "))
    return function(spec)
        checkOptions(kind, spec, "at seconds onTarget hitAt afterwards " .. kinds[kind])
        return setmetatable({kind = kind}, {__index = spec})
    end
end

options{combine = "name"}
