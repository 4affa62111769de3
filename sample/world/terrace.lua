-- The login scene: a terrace in the lake, on which the player chooses a figure. lua/Sample/Roles.lua drives it.
local ActionController = component "OriginLoad.ActionController"
local Animator, Camera = component "NativeEngine.Animator", component "NativeEngine.Camera"
local Light = component "NativeEngine.Light"
local UICamera = toolkit "UI.UICamera"

-- The position in this list is the key by which the script selects a figure.
roles = {
    {suit = "wanderer", weapon = "sword", title = "Wanderer", greeting = "attack",
     story = "He follows the lanterns wherever they drift."},
    {suit = "guard", weapon = "glaive", title = "Guard", greeting = "attack",
     story = "He has kept the pier safe for twenty festivals."},
    {suit = "dancer", weapon = "sword", title = "Dancer", greeting = "cast",
     story = "Her blade is as quick as her feet."},
    {suit = "hermit", weapon = "staff", title = "Hermit", greeting = "cast",
     story = "He knows every toadstool by its name."},
}
local lines = {}
for key, role in ipairs(roles) do
    lines[key] = ("    {suit = %q, weapon = %q, title = %q, story = %q},\n"):format(role.suit, role.weapon, role.title,
                                                                                    role.story)
end
script("Sample.RoleList", "return {\n" .. table.concat(lines) .. "}\n")

local FLOOR = 0.64  -- The client lays the figures' shadows at this height.
local ROW, STEP, SPACING = 0.9, 1.6, 1.5
local FORWARD, BACK = 1, 2  -- the values of the parameter "playState"
local scene = stage "terrace"

model{
    name = "terrace", material = "scenery", color = rgb(0x9a9aa8),
    lathe{sides = 16, {props.waterLevel, 6.9}, {0.3, 6.8}, {0.3, 6.3}, {FLOOR, 6.3, rgb(0x77748a)}},
    times(5, function(ring)
        local count = 6 * ring
        return times(count, function(i)
            local function corner(side, radius)
                local angle = (i + ring / 2) * 2 * math.pi / count + side * (math.pi / count - 0.025 / radius)
                return {math.sin(angle) * radius, FLOOR + 0.004, math.cos(angle) * radius}
            end
            local inner, outer = ring * 1.2 - 1.14, ring * 1.2
            return polygon{color = mix(rgb(0xa8a4b0), rgb(0xd2c8bc), random(0, 1)),
                           corner(-1, inner), corner(-1, outer), corner(0, outer), corner(1, outer), corner(1, inner),
                           corner(0, inner)}
        end)
    end),
}
model{
    name = "spotlight", material = "glow", turn = {90, 0, 0},
    disc{sides = 24, {0, rgb(0xffb060, 0.1)}, {0.6, rgb(0xffb060, 0.16)}, {0.7, rgb(0xffd890, 0.7)},
         {0.74, rgb(0xffb060, 0.2)}, {1.1, rgb(0xff8040, 0)}},
}

-- The figures ---------------------------------------------------------------------------------------------------------

-- Adds a clip of the people's skeleton, during which the node "figure" moves from one distance to another.
local function motion(name, source, from, to)
    local clip = models.wanderer.skeleton.clips[source]
    local curves, keys = {}, clip.curves[1].keys
    for i, curve in ipairs(clip.curves) do
        curves[i] = {path = "figure/" .. curve.path, property = curve.property, keys = curve.keys}
    end
    table.insert(curves, {path = "figure", property = "m_LocalPosition.z", keys = {{0, from}, {keys[#keys][1], to}}})
    return scene:clip{name = name, loop = clip.loop and from == to, curves = curves}
end

local waiting, chosen = motion("waiting", "stand", 0, 0), motion("chosen", "stand", STEP, STEP)
local forward, back = motion("forward", "run", 0, STEP), motion("back", "run", STEP, 0)
local controllers = {}
for _, greeting in ipairs{"attack", "cast"} do
    controllers[greeting] = scene:controller(greeting .. "_states", {
        {name = "waiting", clip = waiting, on = {[FORWARD] = "forward"}},
        {name = "forward", clip = forward, next = "greeting"},
        {name = "greeting", clip = motion(greeting, greeting, STEP, STEP), next = "chosen", on = {[BACK] = "back"}},
        {name = "chosen", clip = chosen, on = {[BACK] = "back"}},
        {name = "back", clip = back, next = "waiting", behaviour = "OriginLoad.StandAct"},
    })
end

-- The camera ----------------------------------------------------------------------------------------------------------

local function cameraMove(name, seconds, from, to)
    local curves = {}
    for axis, letter in ipairs{"x", "y", "z"} do
        curves[axis] = {path = "", property = "m_LocalPosition." .. letter,
                        keys = {{0, from[axis]}, {seconds, to[axis]}}}
    end
    return scene:clip{name = name, curves = curves}
end

-- The areas in which the figures can be clicked. They are in the scene and not on a layer of the UI.
local areas = {}

local overview = {0, FLOOR + 1.8, -7.2}
local cameraStates = {{name = "showappear", clip = cameraMove("appear", 1.2, {0, FLOOR + 2.8, -12}, overview)}}
local figures, actions = {}, {}
for key, role in ipairs(roles) do
    local x, path = (key - (#roles + 1) / 2) * SPACING, "creation/" .. role.suit
    -- The chosen figure stands near the middle, so that a portrait window shows it, too.
    local closeUp, toward, away = {x * 0.85, FLOOR + 1.4, -6.1}, "toward_" .. role.suit, "away_from_" .. role.suit
    figures[key] = node(role.suit){
        position = {x, FLOOR, ROW}, rotation = {0, 180, 0},
        Animator{controller = controllers[role.greeting]},
        node "figure" {scene:figure(role.suit, path .. "/figure", {v_weapon_r = scene:prop(role.weapon, {})})},
        node "effect" {position = {0, 0.02, STEP}, scene:prop("spotlight", {})},
    }
    areas[key] = group(role.suit, {at = {x, FLOOR + 0.95}, bind = role.suit, collider(1.2, 1.9)})
    actions[key] = {key = key, animator = path, cameraAttackAnim = toward, cameraBackAnim = away}
    table.insert(cameraStates, {name = toward, clip = cameraMove(toward, 1.1, overview, closeUp),
                                next = "at_" .. role.suit, behaviour = "OriginLoad.CameraAttackAct"})
    table.insert(cameraStates, {name = "at_" .. role.suit, clip = cameraMove("at_" .. role.suit, 1, closeUp, closeUp)})
    table.insert(cameraStates, {name = away, clip = cameraMove(away, 0.6, closeUp, overview)})
end

view("figures", {layer = 0, areas})

-- The scene -----------------------------------------------------------------------------------------------------------

local function lamp(x, z)
    return scene:prop("stone_lantern", {
        position = {x, FLOOR, z},
        node "light" {position = {0, 1.3, -0.6},
                      Light{type = "Point", color = rgb(0xffa050), range = 6, intensity = 0.55}},
    })
end

local scenery = {
    scene:prop("heavens", {}), scene:prop("water", {}), scene:prop("terrace", {}),
    scene:prop("pier", {position = {3, 0, 6.6}, rotation = {0, 14, 0}}),
    scene:prop("cherry", {position = {-5.5, FLOOR, 2.6}}), scene:prop("plum", {position = {5.6, FLOOR, 1.9}}),
    scene:prop("bush", {position = {-3.6, FLOOR, 4.4}}), scene:prop("boulder", {position = {-7.4, -0.2, 5.5}}),
    lamp(-3.9, 0.6), lamp(3.9, 0.2),
}
for i = 1, 16 do
    local z = 9 + 34 * (i / 16) ^ 1.6
    table.insert(scenery, scene:prop("floating_lantern", {position = {(i * 0.618 % 1 - 0.85) * 0.8 * (z + 6), 0, z}}))
end

scene:write(node "terrace" {
    ActionController{actionVOList = actions, _cameraCratePlayer = "creation/camera",
                     createRoleCamera = "creation/camera", createPlayerGo = "creation", chosePlayerGo = "choice",
                     LightGo = "moonlight"},
    -- Shadows fall along the light's right axis.
    node "moonlight" {rotation = {25, 20, -62}, Light{type = "Directional", color = rgb(0xffe6d8), intensity = 0.4}},
    node "scenery" (scenery),
    node "creation" {
        figures,
        node "camera" {
            position = overview, rotation = {5, 0, 0},
            -- It draws after the main camera and before the UI, whose layer it leaves out.
            Camera{depth = 5, cullingMask = 1, fieldOfView = 40, nearClipPlane = 1, farClipPlane = 400},
            UICamera{eventType = "eUI_2D", clickStationaryMaxTime = 10},  -- It finds the areas of the figures.
            Animator{controller = scene:controller("camera_states", cameraStates)},
        },
    },
    node "choice" {},  -- A game with saved roles would show them here.
}, props.sky, {
    _fog = true, _fogMode = "Linear", _fogColor = rgb(0x6f6390), _fogStartDistance = 16, _fogEndDistance = 105,
    _ambientMode = "Gradient", _ambientIntensity = 1, _ambientColor = rgb(0x8c8cb8),
    _ambientEquatorColor = rgb(0x9c90b0),
    _ambientGroundColor = rgb(0x706488),
})
