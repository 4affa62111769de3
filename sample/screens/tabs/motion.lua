-- Tweens, a sprite animation, label effects and a bar that grows.
local TweenBezier = component "WgtExtend.Tween.TweenBezier"
local MyUISlider = component "WgtExtend.List.MyUISlider"
local TweenLetters = toolkit "Tweening.TweenLetters"
local TweenPosition = toolkit "Tweening.TweenPosition"
local TypewriterEffect = toolkit "Interaction.TypewriterEffect"
local UISpriteAnimation = toolkit "UI.UISpriteAnimation"

-- The frames of a spinning coin.
for frame = 0, 7 do
    local width = math.max(0.12, math.abs(math.cos(frame * math.pi / 8)))
    art("coin_" .. frame, image.paint(48, 48, function(x, y)
        local radius = math.sqrt(((x - 24) / width) ^ 2 + (y - 24) ^ 2)
        local shade = (math.abs(radius - 17) < 1.5 and 0.7 or 1) * (0.75 + 0.25 * width)
        return shade, shade, shade, 0.5 - (radius - 23) * math.sqrt(width)
    end))
end

-- A tween runs while it is enabled, so one that waits for the script starts disabled.
local function lane(name, text, y, method)
    return group(name, {
        at = {-360, y},
        label("text", {text = text, at = {-140, 30}, pivot = "eLeft", fontSize = 18, color = colors.faint}),
        sprite("track", {size = {280, 20}, depth = 4, color = colors.plain}),
        sprite("ball", {
            sprite = "circle", at = {-130, 0}, size = {30, 30}, depth = 5, color = colors.gold,
            bind = {[name] = "TweenPosition"},
            TweenPosition{enabled = false, method = method, from = {-130, 0, 0}, to = {130, 0, 0}},
        }),
    })
end

local function coin(name, spec)
    spec.sprite, spec.size, spec.color = "coin_0", {48, 48}, colors.gold
    return sprite(name, spec)
end

tab("motion", {
    title = "Motion",
    heading("Tweens", -360),
    lane("linear", "Linear", 140, "eLinear"),
    lane("eased", "Ease in and out", 60, "eEaseInOut"),
    lane("bounce", "Bounce", -20, "eBounceIn"),
    button("race", {text = "Play", at = {-360, -130}, bind = "race"}),
    label("status", {text = "At the start.", at = {-360, -190}, color = colors.faint, bind = "status"}),

    heading("Sprites and bars", 0),
    coin("spinner", {at = {-110, 120}, depth = 5, UISpriteAnimation{mPrefix = "coin_", mFPS = 12}}),
    coin("thrown", {
        at = {-110, 120}, depth = 7, active = false, bind = {thrown = "TweenBezier"},
        TweenBezier{duration = 0.6, from = {-110, 120, 0}, controlPoint = {110, 240, 0}, to = {110, -20, 0}},
    }),
    group("purse", {
        at = {0, -20}, bind = {purse = "MyUISlider"},
        MyUISlider{m_FG = here "fill", m_BG = here "track", m_lblText = here "value", m_GrowTime = 0.4},
        sprite("track", {size = {280, 32}, depth = 4, color = colors.plain}),
        sprite("fill", {at = {-140, 0}, size = {280, 32}, depth = 5, color = {0.3, 0.6, 0.38, 1},
                        fields = {mPivot = "eLeft"}}),
        label("value", {text = "", bind = "coins"}),
    }),
    button("throw", {text = "Throw a coin", at = {0, -130}, bind = "throw"}),

    heading("Labels", 360),
    group("story", {
        at = {360, 0}, bind = "story",
        label("title", {
            text = "Chapter One", at = {0, 150}, fontSize = 36, bind = {letters = "TweenLetters"},
            TweenLetters{duration = 1.2, hoverOver = {animationOrder = "eALO_Forward", overlap = 0.8, pos = {0, 40, 0},
                                                      rot = {0, 0, 60}, alpha = 0}},
        }),
        label("text", {
            text = "The lake lay still. Then, far out on the water, a [ffcc73]lantern[-] began to glow.",
            at = {-140, 100}, size = {280, 170}, pivot = "eTopLeft", fontSize = 22, fields = {mSpacingY = 8},
            bind = "text",
            TypewriterEffect{charsPerSecond = 30, delayOnPeriod = 0.4},
        }),
    }),
    button("again", {text = "Again", at = {360, -130}, bind = "again"}),
})
