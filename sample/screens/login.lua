-- The login screen. lua/Sample/LoginView.lua drives it. `decoration` is a list of further nodes.
local UIEffectClip = component "ZUroz.UI.UIEffectClip"
local UIEffectSortOrderBind = component "ZUroz.UI.UIEffectSortOrderBind"

-- Sparks that rise through the login window. Sizes and speeds are in pixels, because they scale with the UI.
effect{id = 30000001, name = "sparks", root = node "sparks" {
    node "emitter" {
        position = {0, -100, 0},
        particles{
            shader = "lightqz/particle/particle_add_color", texture = spark, rate = 10, box = {520, 1, 1},
            lifetime = {3, 5}, size = {10, 30}, velocity = {x = {-12, 12}, y = {25, 60}},
            colors = {{0, 1, 0.8, 0.4, 0.55}, {0.6, 1, 0.55, 0.2, 0.7}, {1, 0.9, 0.3, 0.1, 0}},
        },
    },
}}

function loginScreen(decoration)
    local center, width, height = {0, -150}, 460, 170
    view("login", {
        UIPanel{},
        backdrop(),
        label("title", {
            text = "Lantern Lake", at = {190, 222}, fontSize = 76,
            fields = {mApplyGradient = true, mGradientTop = {1, 0.98, 0.88, 1}, mGradientBottom = {1, 0.72, 0.4, 1},
                      mEffectStyle = "eShadow", mEffectColor = {0.05, 0.03, 0.12, 0.7}, mEffectDistance = {2, 3}},
        }),
        label("subtitle", {text = "灯 湖 夜 渡", at = {190, 156}, fontSize = 28, color = {1, 0.9, 0.8, 0.85}}),
        window("card", {at = center, size = {width, height}}),
        -- The effect is sorted and clipped with this panel: above the window, and below the button and the label.
        group("effects", {
            at = center,
            UIPanel{mDepth = 1, mClipping = "eSoftClip", mClipRange = {0, 0, width - 4, height - 4}},
            group("sparks", {active = false, bind = "sparks", UIEffectClip{}, UIEffectSortOrderBind{}}),
        }),
        group("form", {
            at = center,
            UIPanel{mDepth = 2},
            button("enter", {text = "Enter the world", at = {0, 24}, size = {300, 64}, fontSize = 26, primary = true,
                             bind = "enter"}),
            label("status", {at = {0, -46}, color = colors.faint, bind = "status"}),
        }),
        volumeSlider{36, -272},
        decoration,
    })
end

loginScreen{}
