-- Drag and drop, the joystick, and chat messages with emoticons.
local Joystick = component "ZUroz.UI.Joystick"
local ChatFaceLabel = component "WgtExtend.Label.ChatFaceLabel"
local UISpriteAnimation = toolkit "UI.UISpriteAnimation"

art("gem", image.paint(64, 64, function(x, y)
    local dx, dy = x - 32, y - 32
    local shade = math.abs(dx) + math.abs(dy) < 15 and 1 or 0.8 - (dx > 0 and 0.12 or 0) - (dy > 0 and 0.18 or 0)
    return shade, shade, shade, 30 - math.abs(dx) - math.abs(dy)
end))
art("stickRing", shape(128, function(x, y)
    local ring = math.abs(math.sqrt((x - 64) ^ 2 + (y - 64) ^ 2) - 50) - 1.5
    return math.min(ring, math.max(y - 12, (math.abs(x - 64) - y + 1) * 0.7))
end))

-- The frames of the face "#fNN" are the sprites "f" .. (NN - 1) * 100 + 1 and onwards, with four digits.
local function face(name, eyeHeight, smile)
    art(name, image.paint(32, 32, function(x, y)
        local dx, dy = x - 17, y - 20.5
        local eyes = math.sqrt((math.abs(dx) - 4) ^ 2 + ((dy + 3) / eyeHeight) ^ 2) - 1.6
        local mouth = math.max(math.abs(dy - 4 - smile * (0.4 - dx * dx / 25)) - 0.9, math.abs(dx) - 5)
        local skin = math.max(0.2, math.min(1, 0.5 + math.min(eyes, mouth)))
        return skin, skin * 0.82, skin * 0.3, 11.5 - math.sqrt(dx * dx + dy * dy)
    end))
end
face("f1101", 1.3, 3)
face("f1102", 1.1, 3.6)
face("f2801", 1.1, -2.4)
face("f2802", 0.9, -3)
-- The server's marker "&PS*" stands for this pin.
art("f3001", image.paint(22, 30, function(x, y)
    local head = math.sqrt((x - 11) ^ 2 + (y - 15) ^ 2)
    local tip = math.max(18 - y, (math.abs(x - 11) + (y - 28) * 0.62) * 0.85)
    return 1, 0.42, 0.4, 0.5 - math.max(math.min(head - 7, tip), 2.6 - head)
end))
view("ui_chat_face", {
    UISprite{mAtlas = asset "common", mSpriteName = "f1101", mDepth = 11},
    UISpriteAnimation{useClientData = true, clientSpritePrefix = "f", mSnap = false},
})

local function column(title, x, hint, spec)
    return group(title, {
        at = {x, 0},
        heading(title, 0),
        sprite("well", {at = {0, 20}, size = {320, 340}, depth = 3, color = colors.well}),
        {hint and label("hint", {text = hint.text, at = {0, -196}, color = colors.faint, bind = hint.bind})},
        spec,
    })
end

local slots = {}
for i = 1, 9 do
    slots[i] = sprite("slot" .. i, {
        at = {(i - 1) % 3 * 98 - 98, 118 - math.floor((i - 1) / 3) * 98}, size = {88, 88}, depth = 4,
        color = colors.plain, bind = "slot" .. i, collider(88, 88),
        sprite("gem", {sprite = "gem", size = {64, 64}, depth = 5, bind = "gem" .. i}),
    })
end

local lines = {}
for i = 1, 5 do
    lines[i] = label("line" .. i, {
        text = "", size = {288, 70}, pivot = "eTopLeft", fontSize = 19, fields = {mOverflow = "eResizeHeight"},
        bind = {["line" .. i] = "ChatFaceLabel"}, ChatFaceLabel{label = here ""},
    })
end

tab("touch", {
    title = "Touch",
    column("Drag and drop", -360, {text = "Drag a gem to another slot.", bind = "dropStatus"}, slots),
    column("Joystick", 0, {text = "Press and drag in the field.", bind = "stickStatus"}, {
        group("pad", {at = {0, 20}, bind = "pad", collider(320, 340)},
              UIWidget{mWidth = 320, mHeight = 340, mDepth = 4}),
        group("stick", {
            Joystick{parentTrans = here "..", texArea = here "ring", texTouch = here "thumb", radiusPixel = 30},
            sprite("ring", {sprite = "stickRing", size = {128, 128}, depth = 12, color = colors.faint}),
            sprite("thumb", {sprite = "circle", size = {40, 40}, depth = 13, color = colors.gold, bind = "thumb"}),
        }),
    }),
    column("Chat", 360, nil, {lines, button("say", {text = "Next message", at = {0, -196}, bind = "say"})}),
})
