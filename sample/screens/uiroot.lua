-- The root of the UI: its camera and the layers on which views open. The show facade finds these nodes by their names.
local Camera = component "NativeEngine.Camera"
local UICamera = toolkit "UI.UICamera"
local UIRoot = toolkit "UI.UIRoot"
local UIPlayTween = toolkit "Interaction.UIPlayTween"
local TweenPosition = toolkit "Tweening.TweenPosition"

local function layer(name, members)
    return node(name){UIPanel{}, members or {}}
end

-- The bands at the edges of a layer. Each slides out of the screen in the direction that its name starts with.
local function bands(names)
    local offsets = {left = {-640, 0, 0}, righ = {640, 0, 0}, upTr = {0, 360, 0}, down = {0, -360, 0},
                     expb = {0, -60, 0}}
    local nodes = {}
    for i, name in ipairs(names) do
        nodes[i] = node(name){
            TweenPosition{to = offsets[name:sub(1, 4)], duration = 0.25, enabled = false},
            UIPlayTween{trigger = "eNonAuto"},
        }
    end
    return nodes
end

view("uiroot", {
    UIRoot{scalingStyle = "eConstrained", manualWidth = 1280, manualHeight = 720},
    UIPanel{},
    node "Camera" {  -- Cut scenes find it by this name.
        Camera{orthographic = true, orthographicSize = 1, nearClipPlane = -10, farClipPlane = 10, cullingMask = 2 ^ 5,
               clearFlags = 3, depth = 10},  -- It clears only the depth, so the world shows behind the UI.
        -- By default, a press that lasts longer than 0.3 seconds is not a click.
        UICamera{eventType = "eUI_2D", clickStationaryMaxTime = 10},
    },
    node "effectlayer" {
        UIPanel{mDepth = 11999},
        sprite("screenTween", {sprite = "white", color = {0, 0, 0, 0}, fields = fullScreen{}}),
        node "globalCollider" {UIWidget{}, collider(10000, 10000)},
    },
    layer "msglayer",
    layer "tiplayer",
    layer("alertlayer", {
        node "eventLayer" {UIPanel{mDepth = 8999}, node "coliderWidget" {UIWidget{}}, UIWidget{},
                           collider(10000, 10000)},
    }),
    layer "storylayer",
    layer("mainlayer", bands{"leftTran", "rightTran", "upTran", "downTran", "downTran2"}),
    layer "photographlayer",
    layer("npctalklayer", bands{"rightTran"}),
    layer("defaultlayer", bands{"leftTran", "rightTran", "rightTran2", "rightTran3", "upTran", "downTran", "downTran2",
                                "downTran3", "expbarTran"}),
    layer "headlayer",
    layer "zephanuieffectlayer",
    layer("photohidelayer", {node "leftAdaptNode" {}, node "rightAdaptNode" {}}),
    node "dragdroplayer" {UIPanel{mDepth = 11500}},
    node "hidelayer" {position = {5000, 5000, 0}, UIPanel{}},  -- What scripts hide moves here, out of the picture.
    layer "joysticklayer",
    layer("reduceDWLayer", {sprite("mask", {sprite = "white", color = {0, 0, 0, 0.5}, active = false,
                                            fields = fullScreen{}, collider(10000, 10000)})}),
})
