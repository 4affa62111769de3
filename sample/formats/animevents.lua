-- Encodes the animation events with one game state and the tree 1. Event i of the list plays animation i and is {name,
-- stays, firm}. The first is the root of the tree, to which each other event returns at its end unless it `stays`. A
-- `firm` event is not interrupted by a skill or a hit.
local bytes = require("formats.bytes")

-- The engine makes the nodes of these events when a skill plays, but the tree must have leaves for them.
local skillEvents = {10, 11, 12}

local function leaf(event, children)
    local noOtherAnimations = 0
    return bytes.ints{event, noOtherAnimations, #children} .. table.concat(children)
end

local function eventNode(id, event)
    local toTheRoot, stay, replay, continue = 1, 2, 0, 1
    -- The client refuses an event of a lower level than the running one. Those of skills have the level 2.
    local weak, strong, life, protectedFraction, fade, unused, group = 1, 3, 1, 0, 0, false, 0
    return bytes.ints{id, id, event.stays and stay or toTheRoot, event.loop and continue or replay,
                      event.firm and strong or weak} ..
        bytes.floats{life, protectedFraction, fade} .. bytes.string(event.name) .. bytes.bool(unused) ..
        bytes.int(group)
end

return function(events, fadeSeconds)
    local leaves, nodes = {}, {}
    for id, event in ipairs(events) do
        nodes[id] = eventNode(id, event)
        leaves[#leaves + 1] = id > 1 and leaf(id, {}) or nil
    end
    for _, id in ipairs(skillEvents) do
        leaves[#leaves + 1] = leaf(id, {})
    end
    local version, withinGroupZero, fadeFractions, groupNames = 4, 0, 0, 0
    local states = bytes.ints{1, 0} .. bytes.string("normal")
    local trees = bytes.ints{1, 1} .. bytes.string("figure") .. leaf(1, leaves)
    local fades = bytes.ints{1, withinGroupZero} .. bytes.float(fadeSeconds) .. bytes.ints{fadeFractions, groupNames}
    return bytes.int(version) .. states .. trees .. bytes.int(#nodes) .. table.concat(nodes) .. fades
end
