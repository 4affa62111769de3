-- The controls in front of the login scene. lua/Sample/Roles.lua drives them.
local shadow = {mEffectStyle = "eShadow", mEffectColor = {0.05, 0.03, 0.12, 0.8}, mEffectDistance = {1, 2}}

local choices = {}
for key, role in ipairs(roles) do
    choices[key] = button(role.suit, {text = role.title, at = {(key - (#roles + 1) / 2) * 170, 120}, size = {156, 46},
                                      bind = role.suit})
end

view("roles", {
    UIPanel{},
    anchored("eTop", {
        label("title", {text = "Who goes to the festival?", at = {0, -54}, fontSize = 40, fields = shadow}),
    }),
    anchored("eBottom", {
        sprite("plate", {at = {0, 164}, size = {620, 36}, color = {0.05, 0.04, 0.14, 0.6}}),
        label("story", {text = "Click a figure.", at = {0, 164}, fontSize = 22, color = {1, 0.85, 0.6, 1},
                        bind = "story"}),
        choices,
        sprite("marker", {sprite = "frame", at = {0, -10000}, size = {160, 50}, depth = 8, color = colors.gold,
                          bind = "marker"}),
        button("begin", {text = "Set out", at = {0, 54}, size = {240, 56}, fontSize = 26, primary = true,
                         bind = "begin"}),
    }),
})
