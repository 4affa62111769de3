-- Cut scenes, which play in the game's own world and hide the game's UI.
local encode = require("formats.cutscene")

local addRow = derivedTable("cutsceneinfo", {"string", "int", "number", "number"})

local kinds = {
    camera = "fieldOfView position rotation", role = "role display name animation position rotation",
    panel = "template name id", shake = "strength decay",
}

-- cutscene{id = 145000001, name = "opening", length = 16, playerRole = 1, item, ...}. The role `playerRole` is played by
-- the player's figure. Each item has the times `from` and `to`, in seconds, and is one of these:
--     {kind = "camera", fieldOfView, position, rotation}
--     {kind = "role", role, display, name, animation, position, rotation}
--     {kind = "panel", template, name, id}          `template` is a resource id, and scripts receive `id`
--     {kind = "shake", strength, decay}
-- `position`, `rotation` and `animation` are lists of keys, each of which starts with its time:
--     {time, point, control, control}               the control points are optional and make the path a curve
--     {time, angles}, {time, "path"} or {time, role = 2, offset = {0, 1, 0}}
--     {time, id}
-- A key with `hold = true` keeps its value until the next key.
function cutscene(spec)
    for _, item in ipairs(spec) do
        checkName("kind of item", item.kind, table.concat(sortedKeys(kinds), " "))
        checkOptions(item.kind, item, "kind from to " .. kinds[item.kind])
    end
    local file = encode(spec)
    resource{id = spec.id, name = spec.name, type = "cut", folder = "cutscenes/", extension = ".cut", data = file}
    addRow{spec.name, spec.id, #file / 1024, spec.length}
end

options{cutscene = "id name length playerRole"}
