-- Labels with effects, a typewriter, and texts in several languages.
local UILabelExt = toolkit "UI.UILabelExt"
local UIComplexLabel = toolkit "UI.UIComplexLabel"
local TypewriterEffect = toolkit "Interaction.TypewriterEffect"

-- The script sets its text in the current language.
local function translatedHeading(name, x)
    return label(name, {at = {x, 230}, fontSize = 24, color = colors.gold, bind = name})
end

-- A large label of this class in a row of the left column.
local function styled(name, row, Label, fields)
    fields.mTrueTypeFont, fields.mFontSize, fields.mDepth = asset "main", 44, 10
    fields.mText, fields.mWidth, fields.mHeight = name, 420, 70
    return group(name, {at = {-280, 230 - 85 * row}}, Label(fields))
end

tab("labels", {
    title = "Labels",
    translatedHeading("effects", -280),
    styled("Shadow", 1, UILabelExt, {
        mEffectShadow = true, mEffectShadowColor = {0.35, 0.4, 0.9, 0.25}, mEffectShadowDistance = {3, -3},
        mEffectShadowSize = {3, 3}, mEffectShadowDensityX = 2, mEffectShadowDensityY = 2,
    }),
    styled("Outline", 2, UILabelExt, {
        mColor = colors.dark, mItalic = true, mEffectOutline = true, mEffectOutlineColor = colors.gold,
        mEffectOutlineSize = {3, 3},
    }),
    styled("Glow", 3, UILabelExt, {
        mEffectOutlight = true, mEffectOutlightColor = {0.2, 0.8, 1, 0.1}, mEffectOutlightStrength = 4,
    }),
    styled("Gradient", 4, UILabelExt, {
        mBold = true, mEffectGradient = true, mEffectCenter = true, mEffectGradientColorUp = {1, 1, 0.9, 1},
        mEffectGradientColorCenter = colors.gold, mEffectGradientColorDown = {0.9, 0.15, 0.1, 1},
    }),
    styled("Three colours", 5, UIComplexLabel, {
        mApplyGradient = true, mGradientTop = {0.2, 1, 0.5, 1}, mGradientMiddle = {1, 1, 1, 1},
        mGradientBottom = {0.3, 0.4, 1, 1},
    }),

    translatedHeading("typewriter", 260),
    sprite("page", {at = {260, 50}, size = {460, 260}, depth = 3, color = colors.well}),
    label("story", {
        at = {55, 158}, size = {410, 220}, pivot = "eTopLeft", fontSize = 24, fields = {mSpacingY = 10},
        active = false, bind = {story = "UILabel", storyNode = "SceneNode"},
        TypewriterEffect{charsPerSecond = 40, fadeInTime = 0.2, delayOnPeriod = 0.3, keepFullDimensions = true},
    }),
    button("language", {at = {260, -150}, primary = true, bind = "language"}),
    label("languageName", {at = {260, -149}, depth = 8, color = colors.dark, bind = "languageName"}),
})
