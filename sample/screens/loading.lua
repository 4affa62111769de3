-- The screen that covers the world while that loads. lua/Sample/LoadingView.lua opens it.
local TweenAlpha = toolkit "Tweening.TweenAlpha"

local lights = {}
for i = 1, 7 do
    lights[i] = sprite("light" .. i, {
        sprite = "circle", at = {(i - 4) * 34, -314}, size = {16, 16}, color = {1, 0.8, 0.45, 0.1},
        TweenAlpha{from = 0.1, to = 1, duration = 0.6, delay = i * 0.15, style = "ePingPong"},
    })
end

view("loading", {
    UIPanel{},
    backdrop(),
    label("caption", {text = "The lanterns are being lit...", at = {0, -280}, fontSize = 24}),
    lights,
})
