-- Sprites, markup in labels, and buttons.
local fills = {}
for i, direction in ipairs{"eHorizontal", "eVertical", "eRadial90", "eRadial360"} do
    fills[i] = sprite(direction, {
        sprite = "circle", at = {(i - 1) % 2 * 130 - 425, i <= 2 and 120 or -10}, size = {96, 96}, depth = 4,
        color = colors.gold, fields = {mType = "eFilled", mFillDirection = direction, mFillAmount = 0.7},
        sprite("rest", {sprite = "circle", size = {96, 96}, depth = 3, color = colors.plain}),
    })
end

tab("basics", {
    title = "Basics",
    heading("Fill modes", -360), fills,
    heading("Markup", 0),
    label("markup", {
        at = {0, 170}, size = {300, 260}, pivot = "eTop", fontSize = 22, fields = {mSpacingY = 8},
        text = "Text can be [b]bold[/b], [i]italic[/i], [u]underlined[/u] or [ffcc73]coloured[-], and it wraps at the " ..
            "edge of its label.\n文字也可以是中文。",
    }),
    heading("Buttons", 360),
    sprite("square", {at = {360, 110}, size = {90, 90}, depth = 4, color = colors.gold, bind = "square"}),
    button("turn", {text = "Turn", at = {360, -10}, bind = "turn"}),
    label("angle", {text = "0 degrees", at = {360, -70}, color = colors.faint, bind = "angle"}),
})
