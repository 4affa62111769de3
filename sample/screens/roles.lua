-- The controls in front of the login scene. lua/Sample/Roles.lua drives them.
local shadow = {mEffectStyle = "eShadow", mEffectColor = {0.05, 0.03, 0.12, 0.8}, mEffectDistance = {1, 2}}

local choices = {}
for key, role in ipairs(roles) do
    choices[key] = button(role.suit, {text = role.title, at = {(key - (#roles + 1) / 2) * 170, -240}, size = {156, 46},
                                      bind = role.suit})
end

view("roles", {
    UIPanel{},
    group("controls", {
        bind = "controls",
        label("title", {text = "Who goes to the festival?", at = {0, 306}, fontSize = 40, fields = shadow}),
        label("story", {at = {0, 256}, fontSize = 24, color = {1, 0.85, 0.6, 1}, fields = shadow, bind = "story"}),
        choices,
        button("begin", {text = "Set out", at = {0, -306}, size = {240, 56}, fontSize = 26, primary = true,
                         bind = "begin"}),
    }),
    -- It covers the screen while the map loads.
    group("curtain", {active = false, bind = "curtain", backdrop()}),
})
