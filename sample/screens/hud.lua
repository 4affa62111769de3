-- What lies over the world: the controls, which lua/Sample/HudView.lua drives, and the name plates.
local Joystick = component "ZUroz.UI.Joystick"

local outlined = {mEffectStyle = "eOutline", mEffectColor = {0.06, 0.05, 0.14, 0.75}, mEffectDistance = {1, 1}}
local stickAt = {150, 140}

-- The name of a map in the upper left corner.
function placeName(name)
    return anchored("eTopLeft", {
        label("place", {text = name, at = {24, -34}, pivot = "eLeft", fontSize = 26, color = colors.gold,
                        fields = outlined}),
        label("hint", {text = "Tap the ground to walk.", at = {24, -66}, pivot = "eLeft", fontSize = 17,
                       fields = outlined}),
    })
end

view("hud", {
    UIPanel{},
    placeName("Lantern Lake"),
    anchored("eTopRight", {
        button("widgets", {text = "Hero and widgets", at = {-246, -40}, size = {190, 44}, fontSize = 19,
                           bind = "widgets"}),
        button("leave", {text = "Log out", at = {-80, -40}, size = {120, 44}, fontSize = 19, bind = "leave"}),
    }),
    anchored("eBottomRight", skillBar(outlined)),
    anchored("eBottomLeft", {
        group("pad", {at = stickAt, bind = "pad", collider(240, 240)}, UIWidget{mWidth = 240, mHeight = 240}),
        group("restingStick", {
            at = stickAt, bind = "restingStick",
            sprite("base", {sprite = "circle", size = {128, 128}, depth = 1, color = {0.05, 0.05, 0.15, 0.35}}),
            sprite("thumb", {sprite = "circle", size = {52, 52}, depth = 2, color = {1, 1, 1, 0.3}}),
        }),
    }),
    group("stick", {
        Joystick{parentTrans = here "..", texArea = here "ring", texTouch = here "thumb", radiusPixel = 50},
        sprite("ring", {sprite = "stickRing", size = {160, 160}, depth = 3, color = {1, 1, 1, 0.6}}),
        sprite("thumb", {sprite = "circle", size = {52, 52}, depth = 4, color = colors.gold}),
    }),
})

view("nameplate", {
    UIPanel{},
    label("name", {at = {0, -10000}, pivot = "eBottom", fontSize = 17, fields = outlined, bind = "name"}),
})
