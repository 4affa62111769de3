-- The cut scene that opens the map, and its panels. lua/Sample/Opening.lua plays it.
local TemplateStoryUI = component "ZUroz.TemplateBinder.TemplateStoryUI"
local TweenAlpha = toolkit "Tweening.TweenAlpha"

local LENGTH = 16
local HERO, STAG, TOADSTOOL = 1, 2, 3
local STAND, ATTACK, RUN = 1, 2, 7

-- The panels ---------------------------------------------------------------------------------------------------------

local function bar(pivot)
    return sprite("bar", {sprite = "white", size = {6000, 84}, color = {0.02, 0.02, 0.05, 1},
                          fields = {mPivot = pivot}})
end
local function fadeIn(seconds)
    return TweenAlpha{from = 0, to = 1, duration = seconds}
end

local outlined = {mEffectStyle = "eOutline", mEffectColor = {0.1, 0.07, 0.2, 0.6}, mEffectDistance = {1, 1}}
local templates = {
    letterbox = view("letterbox", {
        UIPanel{mDepth = 1}, TemplateStoryUI{},
        anchored("eTop", {bar "eTop"}),
        anchored("eBottom", {bar "eBottom"}),
        anchored("eBottomRight", {
            -- The text is still readable in a window of 320x240 pixels.
            button("skip", {text = "Skip", at = {-90, 42}, size = {148, 62}, fontSize = 36, bind = "skip"}),
        }),
    }),
    title = view("title", {
        UIPanel{mDepth = 2}, TemplateStoryUI{},
        label("title", {text = "Lantern Lake", at = {0, 190}, fontSize = 60, color = colors.gold, fields = outlined,
                        fadeIn(1.2)}),
    }),
    subtitle = view("subtitle", {
        UIPanel{mDepth = 2}, TemplateStoryUI{},
        anchored("eBottom", {label("line", {at = {0, 42}, fontSize = 24, bind = "line", fadeIn(0.25)})}),
    }),
}

-- The scripts tell the panels apart by `id`, which is the number of the line for a subtitle.
local LETTERBOX = 100
local function panel(name, from, to, id)
    return {kind = "panel", name = name, template = templates[name], from = from, to = to, id = id or 0}
end

-- The timeline -------------------------------------------------------------------------------------------------------

-- The hero ends where the game places him, and the camera where the game puts it.
local heroPlace, stagPlace, toadstoolPlace = {32, 0, 28}, {34.7, 0, 28.6}, {29.9, 0, 26.9}
local twoShot, closeShot, gameView = {33, 1.5, 23.4}, {32.3, 1.35, 23.2}, {32, 4.01, 19}

-- The camera moves in one take, because the map creates only one of the props that come into view in each frame.
cutscene{
    id = 145000001, name = "opening", length = LENGTH, playerRole = HERO,
    {kind = "camera", from = 0, to = LENGTH, fieldOfView = 50,
     position = {{0, {30.5, 0.6, 46}, {31, 0.9, 42}, {33, 3.4, 23.6}}, {7.5, twoShot, twoShot, closeShot},
                 {13, closeShot, closeShot, gameView}, {15.8, gameView}},
     rotation = {{0, {-6, -2, 0}}, {3.5, {4, 6, 0}}, {6.5, {6, 0, 0}}, {8, {4, 2, 0}}, {11, {3, -3, 0}},
                 {13.3, {3, -3, 0}}, {15.5, {12, 0, 0}}}},
    {kind = "role", role = HERO, name = "hero", from = 0, to = LENGTH,
     position = {{0, {20.5, 0, 30.6}, hold = true}, {4.4, {20.5, 0, 30.6}, {27.5, 0, 31}}, {7.4, heroPlace}},
     rotation = {{0, "path"}, {7.4, {0, 123, 0}}, {7.7, {0, 95, 0}, hold = true}, {11.1, {0, 95, 0}},
                 {11.5, {0, 235, 0}, hold = true}, {14.6, {0, 235, 0}}, {15.2, {0, 150, 0}}},
     animation = {{0, STAND}, {4.4, RUN}, {7.4, STAND}}},
    {kind = "role", role = STAG, display = 10, name = "stag", from = 0, to = LENGTH,
     position = {{0, stagPlace, hold = true}, {13.2, stagPlace, {38, 0, 29}}, {LENGTH, {48, 0, 32}}},
     rotation = {{0, {0, 250, 0}, hold = true}, {12.7, {0, 250, 0}}, {13.2, {0, 83, 0}}, {13.21, "path"}},
     animation = {{0, STAND}, {12.7, RUN}}},
    {kind = "role", role = TOADSTOOL, display = 20, name = "toadstool", from = 10.3, to = LENGTH,
     position = {{10.3, {25.5, 0, 26}, {28, 2.6, 26.5}}, {11.1, toadstoolPlace, hold = true},
                 {13.4, toadstoolPlace, {27, 0, 24.5}}, {LENGTH, {21, 0, 22}}},
     rotation = {{10.3, {0, 115, 0}, hold = true}, {13.1, {0, 115, 0}}, {13.4, {0, 230, 0}}, {13.41, "path"}},
     animation = {{10.3, STAND}, {11.9, ATTACK}, {13.1, RUN}}},
    {kind = "shake", from = 11.1, to = 11.7, strength = 5, decay = 8},
    panel("letterbox", 0, LENGTH, LETTERBOX),
    panel("title", 0.3, 3),
    panel("subtitle", 5, 7.6, 1),
    panel("subtitle", 7.8, 10.8, 2),
    panel("subtitle", 11.4, 14.8, 3),
}
