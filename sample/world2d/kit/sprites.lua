-- Eight-direction sprite figures. It needs world/kit/figures.lua, for the animations and the displays.
local template = require("formats.template")

local SOURCE_DIRECTIONS = 5  -- The engine mirrors these for the three directions that face right.
local FIRST_ANIMATION = 140000001

-- Returns the assets of one animation: the frames, a clip for each source direction, and last the override controller.
local function animationAssets(name, motion, loop, frame)
    local images = {}
    for direction = 0, SOURCE_DIRECTIONS - 1 do
        for i = 0, motion.frames - 1 do
            table.insert(images, drawPuppet(motion.puppet(i / motion.frames), 45 * direction, frame))
        end
    end
    local packed, corners = image.pack(images)
    local assets = {{name = name .. "_frames", kind = "image", content = image.encode(packed)}}
    local function add(suffix, kind, content)
        table.insert(assets, {name = name .. suffix, kind = kind, content = content})
        return asset(name .. suffix)
    end

    local clips = {}
    for direction = 0, SOURCE_DIRECTIONS - 1 do
        local keys = {}
        for i = 1, motion.frames do
            local corner = corners[direction * motion.frames + i]
            keys[i] = {(i - 1) / motion.frameRate, add(("_%d_%d"):format(direction, i), "sprite", {
                texture = asset(name .. "_frames"), pixelsPerUnit = frame.pixelsPerUnit,
                rect = {corner.x, packed.height - corner.y - frame.height, frame.width, frame.height},
                pivot = {0.5, frame.groundLine / frame.height},
            })}
        end
        clips[direction] = add("_" .. direction, "clip", {
            wrapMode = loop and "Loop" or "ClampForever", frameRate = motion.frameRate,
            curves = {{type = "NativeEngine.SpriteRenderer", property = "m_Sprite", objects = keys}},
        })
    end
    local states = {}
    for direction = 0, 7 do
        states[direction + 1] = {name = tostring(45 * direction), clip = clips[direction] or clips[8 - direction]}
    end
    add("", "overrideController", {base = add("_directions", "controller", {layers = {{states = states}}})})
    return assets
end

-- spriteFigure{id = 20000901, name = "ranger", frame = {...}, motions = {stand = {frames, frameRate, puppet}}} adds the
-- model and the animations of a figure, and returns it for `display`. `puppet(phase)` returns the limbs at a phase
-- from 0 to 1; puppets.lua explains them and the frame.
function spriteFigure(spec)
    local frame, ids = spec.frame, {}
    for index, animation in ipairs(animations) do
        local motion, name = spec.motions[animation.name], spec.name .. "_" .. animation.name
        ids[index] = motion and idOf(FIRST_ANIMATION, name) or 0
        if motion then
            resource{id = ids[index], name = name, type = "overridecontroller", folder = "sprite/",
                     extension = ".bytes", extra = index * 2 ^ 24,
                     assets = animationAssets(name, motion, animation.loop, frame)}
        end
    end
    local root = node(spec.name){{type = "renderer", encode = template.spriteRenderer()},
                                 {type = "animator", encode = template.animator()}, node "foot" {}}
    resource{id = spec.id, name = spec.name, type = "model", folder = "model/", extension = ".Qz", plain = true,
             data = template.encode(root)}
    animationsOfModel(spec, ids)
    local halfWidth, height = frame.width / 4 / frame.pixelsPerUnit,
        (frame.height - frame.groundLine) / frame.pixelsPerUnit
    return {id = spec.id, name = spec.name, min = {-halfWidth, 0, -halfWidth}, max = {halfWidth, height, halfWidth},
            flat = true}
end

options{spriteFigure = "id name frame motions"}
