-- Input fields, a popup list and a colour picker.
local UIInput = toolkit "UI.UIInput"
local UIColorPicker = toolkit "UI.UIColorPicker"
local UIPopupList = toolkit "Interaction.UIPopupList"

art("chevron", shape(24, function(x, y)
    local arm = math.abs(x - 12)
    return math.max(math.abs(y + arm - 16) * 0.7 - 1.2, arm - 7)
end))

local function caption(text, x, y)
    return label(text, {text = text, at = {x, y}, pivot = "eLeft", fontSize = 18, color = colors.gold})
end

-- Tab leads to the field `nextField`. The height of a field with several `lines` limits what it shows.
local function field(name, nextField, title, hint, y, settings, lines)
    local height = 16 + 28 * (lines or 1)
    settings.label, settings.activeTextColor = here "text", colors.text
    settings.selectOnTab, settings.savedAs = here("../" .. nextField), "Character_" .. name
    return {
        caption(title, -480, y + 40),
        sprite(name, {
            at = {-260, y + 22 - height / 2}, size = {440, height}, depth = 4, color = colors.well,
            bind = {[name] = "UIInput"}, collider(440, height), UIInput(settings),
            sprite("frame", {sprite = "frame", size = {440, height}, depth = 5, color = colors.plain}),
            label("text", {text = hint, at = {-206, height / 2 - 11}, size = {412, height - 16}, pivot = "eTopLeft",
                           fontSize = 22, color = {0.5, 0.5, 0.6, 1}, bind = name .. "Text",
                           fields = {mMaxLineCount = lines and 0 or 1, mEncoding = false}}),
        }),
    }
end

tab("input", {
    title = "Input",
    field("name", "level", "Name", "Type, or paste with Ctrl+V", 190, {characterLimit = 40}),
    field("level", "password", "Level", "A whole number", 95, {validation = "eInteger", characterLimit = 3}),
    field("password", "motto", "Password", "Never shown", 0, {inputType = "ePassword"}),
    field("motto", "name", "Motto (up to three lines)", "Ctrl+Return submits", -95, {characterLimit = 300}, 3),

    caption("Class", 40, 230),
    sprite("class", {
        at = {260, 190}, size = {440, 44}, depth = 4, color = colors.plain, bind = {class = "UIPopupList"},
        collider(440, 44),
        UIPopupList{
            atlas = asset "common", backgroundSprite = "box", highlightSprite = "white", trueTypeFont = asset "main",
            fontSize = 22, padding = {4, 12}, overlap = -4, keepValue = true, textLabel = here "text",
            textColor = colors.text, backgroundColor = {0.17, 0.19, 0.32, 1}, highlightColor = {1, 0.8, 0.45, 0.25},
        },
        label("text", {text = "Choose one", at = {-206, 0}, pivot = "eLeft", fontSize = 22}),
        sprite("chevron", {sprite = "chevron", at = {196, 0}, size = {24, 24}, depth = 5}),
    }),
    caption("Banner", 40, 135),
    group("picker", {
        at = {260, 47},
        UITexture{mWidth = 440, mHeight = 140, mDepth = 4}, collider(440, 140),
        UIColorPicker{value = colors.gold, selectionWidget = here "marker"},
        sprite("marker", {sprite = "frame", size = {20, 20}, depth = 5, color = colors.dark}),
    }),
    caption("Character", 40, -55),
    -- It shows markup that the player types as it is.
    label("summary", {at = {40, -82}, size = {440, 90}, pivot = "eTopLeft", fontSize = 22, bind = "summary",
                      fields = {mEncoding = false}}),
    label("status", {text = "Return submits a field, and Escape leaves it.", at = {0, -220}, color = colors.faint,
                     bind = "status"}),
})
