/*
 * Holds the engine's fonts, derives the values that depend on the settings, and looks up glyphs.
 * Update has to run after the settings change and before any lookup, since a dynamic font is
 * searched with finalSize and placed with baseline. GetGlyphWidth and GetGlyph ask the bitmap font
 * first and turn to the dynamic font only if there is none. Both scale their results by fontScale,
 * and those of a dynamic font also by pixelDensity. All state is static, so one label's settings
 * hold until the next label overwrites them.
 */
#include "ui/text/WgtText.h"

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "ui/text/font/UIFont.h"

// This file has the state and the glyph lookup. The operations are in the other WgtText files.

namespace LightQz {
namespace {

constexpr int kThinSpace = 0x2009;

/// A bitmap font draws a thin space with the glyph of the space.
const BMGlyph* FindBitmapGlyph(UIFont& font, int ch) {
    BMFont* table = font.bmFont();
    return table != nullptr ? table->GetGlyph(ch == kThinSpace ? ' ' : ch) : nullptr;
}

// A thin space advances by half, rounded down, so 7 becomes 3. Kerning is added in full, and only
// after a previous character.
float BitmapAdvance(const BMGlyph& glyph, int ch, int prev) {
    const auto advance = static_cast<float>(ch == kThinSpace ? glyph.advance >> 1 : glyph.advance);
    return prev != 0 ? advance + static_cast<float>(glyph.GetKerning(prev)) : advance;
}

float BitmapGlyphWidth(UIFont& font, int ch, int prev) {
    const BMGlyph* glyph = FindBitmapGlyph(font, ch);
    if (glyph == nullptr) {
        return 0;
    }
    // At the start of a line a thin space is measured as wide as a space.
    return prev != 0 ? BitmapAdvance(*glyph, ch, prev) : static_cast<float>(glyph->advance);
}

// Leaves `info` untouched if the glyph is missing. Kerning shifts the quad as well as the advance.
bool ReadBitmapGlyph(UIFont& font, int ch, int prev, GlyphInfo& info) {
    const BMGlyph* glyph = FindBitmapGlyph(font, ch);
    if (glyph == nullptr) {
        return false;
    }
    const auto x = static_cast<float>(glyph->x), y = static_cast<float>(glyph->y);
    const auto width = static_cast<float>(glyph->width), height = static_cast<float>(glyph->height);
    const auto kerning = static_cast<float>(prev != 0 ? glyph->GetKerning(prev) : 0);
    const float left = static_cast<float>(glyph->offsetX) + kerning, top = -static_cast<float>(glyph->offsetY);
    const float scale = WgtText::fontScale;
    // The offset counts downwards while y grows upwards, hence the negative top. With left 0, an
    // offsetY of 3, a size of 8 by 10 and a scale of 2, v0 is (0, -26) and v1 is (16, -6). The
    // texture coordinates stay unscaled.
    info = {.v0 = runtime::Vec2{left, top - height} * scale,
            .v1 = runtime::Vec2{left + width, top} * scale,
            .u0 = {x, y + height},
            .u1 = {x, y},
            .u2 = {x + width, y},
            .u3 = {x + width, y + height},
            .border = {},
            .advance = BitmapAdvance(*glyph, ch, prev) * scale,
            .channel = glyph->channel};
    return true;
}

inline const runtime::Glyph* FindDynamicGlyph(int ch) {
    runtime::Font* font = WgtText::dynamicFont.Get();
    if (font == nullptr) {
        return nullptr;
    }
    const auto find = [font](char16_t character) {
        return font->Find(character, WgtText::finalSize, WgtText::fontStyle, WgtText::glyphReduction);
    };
    const runtime::Glyph* glyph = find(static_cast<char16_t>(ch));
    // Control characters are never drawn, so they need no stand-in.
    if (glyph == nullptr && ch >= ' ') [[unlikely]] {
        glyph = find(WgtText::s_strUnkonwCharDefauleChar);
    }
    return glyph;
}

/// Returns the baseline that centres a parenthesis in the font size.
int MeasureBaseline(runtime::Font& font, int size, runtime::FontStyle style) {
    const runtime::Glyph* glyph = font.Find(')', size, style, WgtText::glyphReduction);
    // Falls back to a capital A if the parenthesis is missing or does not reach above the
    // baseline.
    if (glyph == nullptr || glyph->maxY == 0) {
        glyph = font.Find('A', size, style, WgtText::glyphReduction);
    }
    if (glyph == nullptr) {
        return 0;
    }
    const auto top = static_cast<float>(glyph->maxY), bottom = static_cast<float>(glyph->minY);
    // Half of the space that the glyph leaves free goes above it. Size 20 with a top of 15 and a
    // bottom of -3 leaves 2, so the baseline is 15 + 1 = 16 and the glyph spans -1 to -19.
    return runtime::RoundToInt(top + (static_cast<float>(size) - top + bottom) * 0.5f);
}

}  // namespace

runtime::Ref<UIFont> WgtText::bitmapFont;
runtime::Ref<runtime::Font> WgtText::dynamicFont;

void WgtText::Update(bool request) {
    // The raster size shrinks by the density and the lookups multiply it back: size 30 at a
    // density of 1.5 is rasterised at 20. The line height below therefore uses fontSize. The
    // density must not be 0.
    finalSize = runtime::RoundToInt(static_cast<float>(fontSize) / pixelDensity);
    finalSpacingX = spacingX * defalutfontScale;
    finalLineHeight = fontScale * static_cast<float>(fontSize) + spacingY * defalutfontScale;
    bUseBmpUIFont = bitmapFont != nullptr;
    bUseSystemFont = dynamicFont != nullptr;
    useSymbols = (bUseBmpUIFont || bUseSystemFont) && encoding && symbolStyle != UIEnum::eSymbolStyle::eNone;
    // Without `request` the baseline of an earlier call remains, which is enough for measuring
    // widths but not for placing glyphs.
    if (bUseSystemFont && request) {
        baseline = MeasureBaseline(*dynamicFont, finalSize, fontStyle);
    }
}

// The flags and sizes from the last Update stay as they are. Until a font is set again, lookups
// find no glyph and widths are 0.
void WgtText::ClearFonts() {
    bitmapFont = nullptr;
    dynamicFont = nullptr;
}

void WgtText::Reset() {
    ClearFonts();
    fontSize = 16;
    fontScale = defalutfontScale = pixelDensity = mAlpha = 1;
    fontStyle = runtime::FontStyle::Normal;
    glyphReduction = 1;
    alignment = UIEnum::eAlignment::eA_Left;
    tint = gradientBottom = gradientMiddle = gradientTop = runtime::kWhite;
    rectWidth = rectHeight = regionWidth = regionHeight = kUnlimited;
    maxLines = baseline = 0;
    spacingX = spacingY = 0;
    gradient = encoding = premultiply = ppremultiply = false;
    symbolStyle = UIEnum::eSymbolStyle::eNone;
    pstyle = {};
    // Brings the derived values in line with the defaults, so finalSize and finalLineHeight are
    // both 16.
    Update();
}

// Requests each surrogate pair as one character, using finalSize, so Update must have run. Does
// nothing without a dynamic font.
void WgtText::Prepare(std::u16string_view text) {
    runtime::Font* font = dynamicFont.Get();
    for (std::size_t i = 0; font != nullptr && i < text.size(); ++i) {
        if (runtime::text::IsPairAt(text, i)) [[unlikely]] {
            font->Request(runtime::text::ToUtf8(text.substr(i, 2)), finalSize, fontStyle, glyphReduction);
        }
    }
}

BMSymbol* WgtText::GetSymbol(std::u16string_view text, int index, int textLength) {
    UIFont* font = bitmapFont.Get();
    // The flag alone is not enough, because it can still be true after ClearFonts has dropped the
    // font.
    return bUseBmpUIFont && font != nullptr ? font->MatchSymbol(text, index, textLength) : nullptr;
}

float WgtText::GetGlyphWidth(int ch, int prev) {
    if (UIFont* font = bitmapFont.Get()) {
        return fontScale * BitmapGlyphWidth(*font, ch, prev);
    }
    const runtime::Glyph* glyph = FindDynamicGlyph(ch);
    // The advance is measured at finalSize, so the density restores the requested size: an advance
    // of 12 at a density of 1.5 gives 18. `prev` has no effect here, as kerning is applied to
    // bitmap fonts only.
    return glyph != nullptr ? fontScale * static_cast<float>(glyph->advance) * pixelDensity : 0;
}

const GlyphInfo* WgtText::GetGlyph(int ch, int prev) {
    // One shared result for all calls, so a caller that needs two glyphs at once must copy the
    // first.
    static GlyphInfo info;
    if (UIFont* font = bitmapFont.Get()) {
        return ReadBitmapGlyph(*font, ch, prev, info) ? &info : nullptr;
    }
    const runtime::Glyph* glyph = FindDynamicGlyph(ch);
    if (glyph == nullptr) {
        return nullptr;
    }
    const float scale = fontScale * pixelDensity;
    const auto corner = [scale](int32_t x, int32_t y) {
        // Subtracting the baseline moves the origin from the baseline to the top of the line: a
        // maxY of 15 with a baseline of 16 gives -1 before scaling.
        return runtime::Vec2{static_cast<float>(x), static_cast<float>(y) - static_cast<float>(baseline)} * scale;
    };
    info = {.v0 = corner(glyph->minX, glyph->maxY),
            .v1 = corner(glyph->maxX, glyph->minY),
            .u0 = glyph->topLeft,
            .u1 = glyph->bottomLeft,
            .u2 = glyph->bottomRight,
            .u3 = glyph->topRight,
            .border = {},
            .advance = static_cast<float>(glyph->advance) * scale,
            .channel = 0};
    // Glyphs without width, such as spaces, are left out, as the width is a divisor. A reduction
    // of 2 on a glyph 20 wide gives a horizontal border of 0.1.
    if (glyph->reduction > 1 && glyph->maxX > glyph->minX) [[unlikely]] {
        const auto border = static_cast<float>(glyph->reduction);
        info.border = {border / static_cast<float>(glyph->maxX - glyph->minX),
                       border / static_cast<float>(glyph->maxY - glyph->minY)};
    }
    return &info;
}

}  // namespace LightQz
