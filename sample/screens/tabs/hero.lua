-- The hero on a photo stage, with his motions, suits, weapons and mount.
art("spot", image.paint(64, 64, function(x, y)
    return 1, 1, 1, math.max(0, 1 - math.sqrt((x - 32) ^ 2 + (y - 32) ^ 2) / 31) ^ 1.5
end))

-- A row of buttons, each {name, text}, with a marker for the chosen one.
local function choice(name, title, y, options)
    local buttons = {}
    for i, option in ipairs(options) do
        buttons[i] = button(option[1], {text = option[2], at = {i * 118 - 62, 0}, size = {110, 48}, fontSize = 19,
                                        bind = option[1]})
    end
    return group(name, {
        at = {64, y}, buttons,
        label("title", {text = title, at = {2, 48}, pivot = "eLeft", fontSize = 22, color = colors.gold}),
        sprite("marker", {sprite = "frame", size = {114, 52}, depth = 8, color = colors.gold, bind = name}),
    })
end

local at = {-250, 0}
tab("hero", {
    title = "Hero", first = true,
    sprite("well", {at = at, size = {576, 520}, depth = 3, color = colors.well}),
    sprite("light", {sprite = "spot", at = at, size = {570, 516}, depth = 4, color = {0.55, 0.45, 0.85, 0.6}}),
    sprite("floor", {sprite = "spot", at = {at[1], -190}, size = {480, 100}, depth = 4, color = {1, 0.8, 0.6, 0.55}}),
    group("photo", {at = at, bind = "photo", collider(576, 520)}, UITexture{mWidth = 576, mHeight = 520, mDepth = 5}),
    label("hint", {text = "Drag to turn.", at = {at[1], -240}, fontSize = 18, color = colors.faint}),
    choice("gait", "Motion", 180, {{"stand", "Stand"}, {"run", "Run"}, {"attack", "Attack"}, {"cast", "Cast"}}),
    choice("suit", "Suit", 52,
           {{"wanderer", "Wanderer"}, {"guard", "Guard"}, {"dancer", "Dancer"}, {"hermit", "Hermit"}}),
    choice("weapon", "Weapon", -76, {{"sword", "Sword"}, {"glaive", "Glaive"}, {"staff", "Staff"},
                                     {"unarmed", "None"}}),
    choice("mount", "Mount", -204, {{"foot", "On foot"}, {"stag", "Stag"}}),
})
