-- The 2D game that ./run --2d plays. It runs after content.lua, and its scripts replace the one that opens the login.
settings{gameType = 0}

scripts "world2d/lua"

for _, name in ipairs{"kit/canvas", "kit/maps", "scenery", "grove", "hero"} do
    include("world2d/" .. name .. ".lua")
end

local outlined = {mEffectStyle = "eOutline", mEffectColor = {0.05, 0.12, 0.08, 0.85}, mEffectDistance = {1, 1}}
view("grovehud", {
    UIPanel{},
    node "corner" {
        toolkit "UI.UIAnchor" {side = "eTopLeft", runOnlyOnce = false},
        label("place", {text = "Blossom Grove", at = {24, -34}, pivot = "eLeft", fontSize = 26, color = colors.gold,
                        fields = outlined}),
        label("hint", {text = "Tap the ground to walk.", at = {24, -66}, pivot = "eLeft", fontSize = 17,
                       fields = outlined}),
    },
})
