-- Figures: skeletons, clips, skinned models, and the displays that scripts create from them.
local encodeClip = require("formats.clip")
local encodeEvents = require("formats.animevents")

-- The position in this list is the id of an animation, and of the event that plays it. The engine expects 1 and 7.
animations = {
    {name = "stand", loop = true}, {name = "attack"}, {name = "hit"}, {name = "die", stays = true, firm = true},
    {name = "cast"}, {name = "ride", loop = true}, {name = "run", loop = true, firm = true},
}

local addAnimation = derivedTable("animation", {"int", "string", "bool"})
local clipColumns, eventLines, animationNames = {"int", "string", "string"}, {}, ""
for id, animation in ipairs(animations) do
    addAnimation{id, animation.name, animation.loop or false}
    clipColumns[3 + id] = "int"
    eventLines[id] = ("%s = %d"):format(animation.name, id)
    animationNames = animationNames .. animation.name .. " "
end
local addClipIds = derivedTable("objectanimationresid", clipColumns)
resource{id = 3, name = "animevent", type = "animevent", folder = "bytes/", extension = ".bytes",
         data = encodeEvents(animations, 0.15)}
script("Sample.AnimationEvents", "return {" .. table.concat(eventLines, ", ") .. "}\n")

-- Lists the resource id of each animation of a model {id, name}, in the order of `animations` and with 0 for none.
function animationsOfModel(model, resourceIds)
    addClipIds{model.id, model.name, "", unpack(resourceIds)}
end

-- Returns the pose with left and right exchanged.
function mirrored(pose)
    local result = {}
    for key, value in pairs(pose) do
        result[opposite(key)] = key == "move" and {-value[1], value[2], value[3]} or {value[1], -value[2], -value[3]}
    end
    return result
end

-- Returns a curve through one value of each key pose, with slopes that make it smooth.
local function curveThrough(motion, loop, valueOf)
    local keys = {}
    for i, key in ipairs(motion) do
        keys[i] = {key[1] * motion.seconds, valueOf(key[2])}
    end
    if loop then
        table.insert(keys, {motion.seconds, keys[1][2]})
    end
    for i = 2, #keys - 1 do
        local before, after = keys[i][2] - keys[i - 1][2], keys[i + 1][2] - keys[i][2]
        keys[i][3] = before * after > 0 and (before + after) / (keys[i + 1][1] - keys[i - 1][1]) or 0
    end
    return keys
end

-- Every clip has curves for all joints that any clip turns, so that none keeps the angle of an earlier clip.
local function curvesOf(motion, loop, joints, turned)
    local curves = {}
    local function add(joint, property, member, rest)
        for axis, letter in ipairs{"x", "y", "z"} do
            local keys = curveThrough(motion, loop, function(pose)
                return rest[axis] + (pose[member] and pose[member][axis] or 0)
            end)
            table.insert(curves, {path = joint.path, property = property .. letter, keys = keys})
        end
    end
    add(joints[1], "m_LocalPosition.", "move", joints[1].position)
    for _, joint in ipairs(joints) do
        if turned[joint.name] then
            add(joint, "localEulerAngles.", joint.name, {0, 0, 0})
        end
    end
    return curves
end

local FIRST_CLIP = 50000001

-- Adds a clip resource for each motion. Returns their ids in the order of the animations, with 0 for a missing one,
-- and the clips by name.
local function addClips(skeleton, motions)
    local turned, ids, clips = {}, {}, {}
    for name, motion in pairs(motions) do
        checkName("animation", name, animationNames)
        for _, key in ipairs(motion) do
            for joint in pairs(key[2]) do
                turned[joint] = joint == "move" or jointIndex(skeleton, joint)
            end
        end
    end
    for index, animation in ipairs(animations) do
        local motion, name = motions[animation.name], skeleton.name .. "_" .. animation.name
        ids[index] = motion and idOf(FIRST_CLIP, name) or 0
        if motion then
            local clip = {name = animation.name, loop = animation.loop,
                          curves = curvesOf(motion, animation.loop, skeleton.joints, turned)}
            resource{id = ids[index], name = name, type = "anim", folder = "anim/", extension = ".Qz",
                     extra = index * 2 ^ 24 + math.floor(motion.seconds * 1000), data = encodeClip(clip)}
            clips[clip.name] = clip
        end
    end
    return ids, clips
end

local skeletonNames = {}  -- as keys

-- skeleton{name = "person", joints = {...}, motions = {...}}
-- A joint is {name, parent, position in the model}. The first is "bip001". One whose name ends in "_r" gets a twin on
-- the left. A motion is {seconds = 1, {0, pose}, {0.5, pose}, ...}, with times as fractions. A pose maps the names of
-- joints to angles in degrees, and "move" to an offset of the whole figure. A looping motion returns to its first pose.
function skeleton(spec)
    assert(inRelease or not skeletonNames[spec.name], "There are two skeletons " .. tostring(spec.name) .. ".")
    local result = {name = spec.name, joints = {}, indices = {}, restPositions = {}}
    local function add(name, parentName, at)
        local parentIndex = parentName and jointIndex(result, parentName) or -1
        local parent, origin = result.joints[parentIndex + 1], result.restPositions[parentIndex + 1] or {0, 0, 0}
        result.indices[name] = #result.joints
        table.insert(result.restPositions, at)
        table.insert(result.joints, {name = name, parentIndex = parentIndex,
                                     path = parent and parent.path .. "/" .. name or name,
                                     position = {at[1] - origin[1], at[2] - origin[2], at[3] - origin[3]}})
    end
    for _, joint in ipairs(spec.joints) do
        local name, parent, at = joint[1], joint[2], joint[3]
        add(name, parent, at)
        if opposite(name) ~= name then
            add(opposite(name), opposite(parent), {-at[1], at[2], at[3]})
        end
    end
    result.clipIds, result.clips = addClips(result, spec.motions)
    skeletonNames[spec.name] = true
    return result
end

-- figure{name = "guard", skeleton = person, parts = {mod_chest = shape, ...}} adds a skinned model. A figure with the
-- five parts "mod_chest", "mod_helmet", "mod_glove", "mod_leg" and "mod_shoes" can wear those of another as a suit.
function figure(spec)
    local parts = {}
    for i, name in ipairs(sortedKeys(spec.parts)) do
        parts[i] = {name = name, material = "figure", faces = spec.parts[name]}
    end
    local result = modelOfParts(spec, parts, spec.skeleton)
    animationsOfModel(result, spec.skeleton.clipIds)
    return result
end

local displayColumns = {"int", "int", "string", "string", "number", "number", "number", "number", "bool", "int", "int"}
for column = 12, 30 do
    displayColumns[column] = column == 24 and "int" or "string"
end
displayColumns[31] = "number"
local addDisplay = derivedTable("displayconfig", displayColumns)
local shownFigures = {}  -- the names of the displays' figures, by id

-- display{id = 1, figure = figure{...}, weapon = model{...}} is what a script creates by its id. The weapon is
-- optional.
function display(spec)
    local body, size, radius, heightOffset, light = spec.figure, 1, 1, 0, 0
    local earlier = shownFigures[spec.id]
    assert(inRelease or not earlier or earlier == body.name,
           ("The display of %s has the id %s of %s."):format(body.name, spec.id, earlier))
    -- A sprite has its shadow in its frames, and plays animations on request instead of from the event tree.
    local castsShadow, tree = not body.flat, body.flat and 0 or 1
    local nameHeight, shadowSize = body.max[2] + 0.1, 1.2
    local row = {spec.id, body.id, body.name, "", size, radius, heightOffset, nameHeight, castsShadow, tree, light}
    for column = 12, 30 do
        row[column] = "0"
    end
    local bounds = table.concat(body.min, "_") .. "_" .. table.concat(body.max, "_")
    row[13] = spec.weapon and "AID" .. spec.weapon.id or "0"
    row[23], row[25], row[31] = bounds .. "_" .. bounds, body.name, shadowSize
    addDisplay(row)
    shownFigures[spec.id] = body.name
end

options{skeleton = "name joints motions", figure = "name id folder skeleton parts", display = "id figure weapon"}
