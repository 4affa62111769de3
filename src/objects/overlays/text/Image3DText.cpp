/*
 * Turns a string into glyphs with pen positions, and those into coloured quads. The layout runs
 * when the string or the font is set, while anchor, colour and outline are read only when the
 * quads are collected, so moving or recolouring a text needs no new layout. `Update` copies the
 * anchor that `CollectData` uses, so it has to run first for the text to follow its panel.
 */
#include "objects/overlays/text/Image3DText.h"

#include "kernel/core/LDebug.h"
#include "objects/overlays/images/Image3D.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {

void Image3DCharacter::CollectData(UICombineWordDataCollection& collection, runtime::Vec2 anchor,
                                   runtime::Color color) const {
    const runtime::Vec2 unit = Image3DConst::UnitsPerPixel();
    // Converts pixels, counted from the top left, to the screen range of -1 to 1. With 0.002 units
    // per pixel, pixel 500 lands on 0 in both directions. The pen moves only x.
    const auto corner = [&](int32_t x, int32_t y, runtime::Vec2 uv) {
        return runtime::Vec4{(anchor.x + X + static_cast<float>(x)) * unit.x - 1,
                             1 - (anchor.y + static_cast<float>(y)) * unit.y, uv.x, uv.y};
    };
    const runtime::Glyph& glyph = m_info;
    collection.AddData(
        {corner(glyph.minX, glyph.maxY, glyph.topLeft), corner(glyph.minX, glyph.minY, glyph.bottomLeft),
         corner(glyph.maxX, glyph.minY, glyph.bottomRight), corner(glyph.maxX, glyph.maxY, glyph.topRight)},
        runtime::Vec4(color));
}

void Image3DText::SetText(std::string text, int32_t fontSize, runtime::FontStyle style) {
    mText = std::move(text);
    mFontSize = fontSize;
    mfontStyle = style;
    CreateAllImage();
}

void Image3DText::SetFont(runtime::Font* font) {
    mFont = font;
    CreateAllImage();
}

void Image3DText::SetEffectStyle(UIEnum::eEffect effect, runtime::Vec2 distance, runtime::Color color) {
    // An unsupported effect leaves the earlier effect, distance and colour in place.
    if (effect != UIEnum::eEffect::eNone && effect != UIEnum::eEffect::eOutline) {
        LDebug::Warning("Image3DText::不支持的效果(只支持描边eOutline)", {}, {}, 2);
        return;
    }
    mEffectStyle = effect;
    mEffectDistance = distance;
    mEffectColor = color;
}

int32_t Image3DText::Width() {
    // Five characters of size 16 with no spacing and a distance of 1 give 1 + 5 * 16 + 2 = 83. The
    // count is in UTF-16 units, so a character outside the basic plane counts twice.
    if (mWidth == 0) {
        const auto characters = static_cast<float>(runtime::text::ToUtf16(mText).size());
        const float advance = static_cast<float>(mFontSize) + static_cast<float>(mSpacingX);
        mWidth = runtime::ToInt(mEffectDistance.x + characters * advance + 2);
    }
    return mWidth;
}

int32_t Image3DText::Height() const {
    return runtime::ToInt(mEffectDistance.y + static_cast<float>(mFontSize) + 2);
}

void Image3DText::CreateAllImage() {
    // The old glyphs go first, so a text without a font draws nothing instead of an outdated
    // layout.
    mImage3Ds.clear();
    if (!mFont) {
        return;
    }
    mFont->Request(mText, mFontSize, mfontStyle);
    float pen = 0;
    for (const char16_t character : runtime::text::ToUtf16(mText)) {
        runtime::Glyph glyph;
        if (!mFont->GetGlyph(character, glyph, mFontSize, mfontStyle)) {
            LDebug::Error("没有拿到字体信息");
            // A missing glyph takes no room, because the pen does not move.
            continue;
        }
        mImage3Ds.push_back({glyph, pen});
        // With advances of 8 and 10 and a spacing of 2, the first three glyphs start at 0, 10 and
        // 22.
        pen += static_cast<float>(glyph.advance) + static_cast<float>(mSpacingX);
    }
}

void Image3DText::CollectData(UICombineWordDataCollection& collection) const {
    const float dx = mEffectDistance.x, dy = mEffectDistance.y;
    const runtime::Vec2 outline[] = {{-dx, -dy}, {-dx, dy}, {dx, -dy}, {dx, dy}};
    for (const Image3DCharacter& character : mImage3Ds) {
        // The four copies, shifted diagonally, are added before the glyph itself so that it comes
        // later in the drawing order. An outlined character therefore costs five quads instead of
        // one.
        if (mEffectStyle == UIEnum::eEffect::eOutline) {
            for (const runtime::Vec2 offset : outline) {
                character.CollectData(collection, mAnchor + offset, mEffectColor);
            }
        }
        character.CollectData(collection, mAnchor, mColor);
    }
}

void Image3DText::Destroy() {
    mImage3Ds.clear();
    mDestroyed = true;
}

}  // namespace LightQz
