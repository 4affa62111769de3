-- The screen with the tabs: a row of buttons, one for each file in tabs/. lua/Sample/GalleryView.lua drives it.
local tabs = {}

-- tab("bars", {title = "Bars", ...}) adds the template "tab_bars" with these children. They have an area of 1080x520
-- pixels around the origin. The script lua/Sample/Tabs/bars.lua drives them. With `first`, its button is the leftmost.
function tab(name, spec)
    table.insert(tabs, spec.first and 1 or #tabs + 1, {name = name, title = spec.title})
    view("tab_" .. name, {UIPanel{}, group("content", {at = {0, -36}, unpack(spec)})})
end

-- The title of a column of a tab.
function heading(text, x)
    return label(text, {text = text, at = {x, 230}, fontSize = 24, color = colors.gold})
end

for _, path in ipairs(tools.list("screens/tabs")) do
    include("screens/tabs/" .. path)
end

local buttons, names, step = {}, {}, math.min(180, math.floor(1128 / (#tabs + 1)))
for i, entry in ipairs(tabs) do
    buttons[i] = button(entry.name, {text = entry.title, at = {(i - 1 - #tabs / 2) * step, 0}, size = {step - 8, 48},
                                     fontSize = 19, bind = entry.name})
    names[i] = ("%q"):format(entry.name)
end
script("Sample.TabNames", "return {" .. table.concat(names, ", ") .. "}\n")

view("gallery", {
    UIPanel{},
    group("tabs", {
        at = {0, 288}, buttons,
        button("back", {text = "Back", at = {#tabs / 2 * step, 0}, size = {step - 8, 48}, fontSize = 19, primary = true,
                        bind = "back"}),
        sprite("marker", {sprite = "frame", size = {step - 4, 52}, depth = 8, color = colors.gold, bind = "marker"}),
    }),
    window("page", {at = {0, -36}, size = {1120, 560}}),
})
