-- Sliders, toggles and bars.
local UIProgressBar = toolkit "Interaction.UIProgressBar"
local UISlider = toolkit "Interaction.UISlider"
local UIToggle = toolkit "Interaction.UIToggle"

-- The slider finds the collider on its own node, which is taller than the track so that it is easy to hit.
local function slider(name, y, color, value)
    return group(name, {
        at = {-340, y}, bind = {[name] = "UISlider"},
        UIWidget{mWidth = 300, mHeight = 40, mDepth = 3}, collider(300, 40),
        UISlider{mFG = here "fill", thumb = here "thumb", mValue = value},
        sprite("track", {size = {260, 20}, depth = 4, color = colors.plain}),
        sprite("fill", {size = {260, 20}, depth = 5, color = color}),
        sprite("thumb", {sprite = "circle", size = {30, 30}, depth = 6, color = colors.text}),
        label("value", {text = "0", at = {150, 0}, pivot = "eLeft", color = colors.faint, bind = name .. "Value"}),
    })
end

-- A toggle with a group is a radio button.
local function toggle(name, text, y, radioGroup, isOn)
    local outline = radioGroup and "circle" or "box"
    return group(name, {
        at = {20, y}, bind = {[name] = "UIToggle"},
        UIWidget{mWidth = 220, mHeight = 44, mDepth = 3}, collider(220, 44),
        UIToggle{group = radioGroup, startsActive = isOn, activeSprite = here "mark"},
        sprite("well", {sprite = outline, at = {-80, 0}, size = {32, 32}, depth = 4, color = colors.plain}),
        sprite("mark", {sprite = outline, at = {-80, 0}, size = {20, 20}, depth = 5, color = colors.gold}),
        label("text", {text = text, at = {-50, 0}, pivot = "eLeft"}),
    })
end

tab("bars", {
    title = "Bars",
    heading("Sliders", -340),
    slider("red", 140, {0.9, 0.36, 0.36, 1}, 0.9),
    slider("green", 60, {0.42, 0.78, 0.48, 1}, 0.55),
    slider("blue", -20, {0.4, 0.58, 0.95, 1}, 0.3),
    label("status", {text = "Drag a slider.", at = {-340, -100}, color = colors.faint, bind = "status"}),

    heading("Toggles", 0),
    toggle("smooth", "Smooth", 140, 1, true),
    toggle("coarse", "In five steps", 80, 1, false),
    toggle("meter", "Show brightness", -20, nil, true),

    heading("Result", 360),
    sprite("plate", {at = {360, 100}, size = {260, 130}, depth = 4, color = colors.well}),
    label("swatch", {text = "#", at = {360, 100}, fontSize = 44, color = {1, 1, 1, 1}, bind = "swatch"}),
    group("brightness", {
        at = {360, -20}, bind = {brightness = "UIProgressBar"},
        UIProgressBar{mBG = here "track", mFG = here "fill"},
        sprite("track", {size = {260, 20}, depth = 4, color = colors.plain}),
        sprite("fill", {size = {260, 20}, depth = 5, color = colors.gold}),
    }),
})
