#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Object.h"
#include "ui/core/UIEnum.h"
#include "ui/core/UIGeometry.h"

namespace runtime {
class Font;
enum class FontStyle : int32_t;
}  // namespace runtime

namespace LightQz {

class BMSymbol;
class UIFont;

/// The quad of one character, relative to the pen on the top line of the text.
struct GlyphInfo {
    /// Opposite corners. `v0` is the bottom left corner for a bitmap font, and the top left one for a dynamic font.
    runtime::Vec2 v0, v1;
    /// Texture coordinates in vertex order, starting at `v0`. Those of a bitmap font are pixels of its glyph image.
    runtime::Vec2 u0, u1, u2, u3;
    /// The clear border of a reduced glyph, as a fraction of its size. It is drawn too, because a thin stroke at the
    /// edge of the glyph may miss the centres of all screen pixels.
    runtime::Vec2 border;
    float advance = 0;
    /// The mask of the colour channel that holds the glyph in a packed bitmap font.
    int channel = 0;
};

/// The switches that markup has set at some position of a text.
struct MarkupStyle {
    enum class Script : uint8_t { Normal, Sub, Super };

    Script sub = Script::Normal;
    bool bold = false, italic = false, underline = false, strike = false;
    /// Tag colours are not multiplied by the tint.
    bool ignoreColor = false;
    bool ignoreGradient = false;
};

/// The style that an effect label gives all of its text. Markup cannot switch it off.
struct ForcedStyle {
    bool bBold = false, bItalic = false;
    /// Italic glyphs lean to the left.
    bool bReverseItalic = false;
};

/// The text engine of the UI: it parses markup, measures and wraps text, locates characters and prints glyph quads. A
/// label writes its settings into the static fields, calls Update, runs some operations and calls ClearFonts. The
/// engine is not reentrant. It works on UTF-16, since all positions count 16-bit units.
///
/// x grows to the right from the start of the line. y is 0 at the top of the first line and negative below it.
class WgtText {
public:
    /// The size of a region without a limit.
    static constexpr int kUnlimited = 1000000;
    static constexpr std::u16string_view s_strEllipsis = u"...";
    /// Stands in for the characters that a dynamic font lacks.
    static constexpr char16_t s_strUnkonwCharDefauleChar = u'口';
    static constexpr runtime::Color mInvisible{};
    /// Bold text is printed once at each of these offsets.
    static constexpr std::array<runtime::Vec2, 4> mBoldOffset{{{-0.15f, 0}, {0.15f, 0}, {0, -0.15f}, {0, 0.15f}}};
    // The distance of the underline below the top of its glyph, and the thickness and alpha factor of all lines.
    static constexpr float offsetUnderLine = 3.4f, lineSizeHeight = 1.5f, mBoldAlpha = 2;

    // Settings.
    /// Takes precedence over the dynamic font.
    static runtime::Ref<UIFont> bitmapFont;
    static runtime::Ref<runtime::Font> dynamicFont;
    static inline int fontSize = 16;
    /// Scales glyphs, symbols and the line height.
    static inline float fontScale = 1;
    /// Scales the spacings.
    static inline float defalutfontScale = 1;
    /// A dynamic font is rasterised at the font size divided by this.
    static inline float pixelDensity = 1;
    static inline runtime::FontStyle fontStyle{};
    /// A dynamic font stores the images of the glyphs smaller by this factor.
    static inline int glyphReduction = 1;
    static inline UIEnum::eAlignment alignment = UIEnum::eAlignment::eA_Left;
    static inline runtime::Color tint = runtime::kWhite;
    /// Lines are aligned in the rectangle, and wrapped in the region.
    static inline int rectWidth = kUnlimited, rectHeight = kUnlimited;
    static inline int regionWidth = kUnlimited, regionHeight = kUnlimited;
    /// 0 or less means no limit.
    static inline int maxLines = 0;
    static inline bool gradient = false;
    static inline runtime::Color gradientBottom = runtime::kWhite, gradientMiddle = runtime::kWhite,
                                 gradientTop = runtime::kWhite;
    /// Whether markup is recognised.
    static inline bool encoding = false;
    static inline float spacingX = 0, spacingY = 0;
    static inline bool premultiply = false;
    static inline UIEnum::eSymbolStyle symbolStyle = UIEnum::eSymbolStyle::eNone;

    // Values that Update computes.
    static inline int finalSize = 0;
    static inline float finalSpacingX = 0, finalLineHeight = 0;
    static inline int baseline = 0;
    static inline bool useSymbols = false, bUseBmpUIFont = false, bUseSystemFont = false;

    // The state of the markup parser.
    static inline int pindex = 0;
    static inline MarkupStyle pstyle;
    static inline bool ppremultiply = false;
    /// A link's end tag was met.
    static inline bool pHasUrlLabel = false;
    /// An end tag was met.
    static inline bool pIsSpeEndFlag = false;
    /// The value of the last alpha tag.
    static inline float mAlpha = 1;

    /// The result of wrapping.
    static inline std::u16string outString;
    /// The result of ReplaceLink.
    static inline std::u16string s_replaceStr;
    /// The result of BackTextValue and DeleteTextValue. The end is exclusive.
    static inline int searchStartIndex = 0, searchEndIndex = 0;

    // Fonts and glyphs.
    /// Computes the derived values. The baseline of a dynamic font is computed only with `request`.
    static void Update(bool request = true);
    static void ClearFonts();
    /// Restores the initial settings. For tests.
    static void Reset();
    /// Has the dynamic font rasterise the characters beyond 16 bits. All others are rasterised when they are looked up.
    static void Prepare(std::u16string_view text);
    /// Returns the bitmap font's symbol that starts at the index, or null.
    static BMSymbol* GetSymbol(std::u16string_view text, int index, int textLength);
    /// Returns the advance without spacing, or 0 for a character without a glyph. `prev` is 0 at the start of a line.
    static float GetGlyphWidth(int ch, int prev);
    /// Returns null for a character without a glyph. The result is valid until the next call.
    static const GlyphInfo* GetGlyph(int ch, int prev);

    // Markup. A parser that finds no tag returns false and changes nothing.
    /// Parses the tag at `pindex` into the parser's state, and moves `pindex` behind it. The colour stack is optional.
    static bool ParseSymbolDetail(std::u16string_view text, ColorList* colors);
    /// Resets the parser's state and parses the tag at the index. `pindex` is then the position behind the tag.
    static bool ParseSymbol(std::u16string_view text, int index);
    /// Parses into the arguments instead of the parser's state. Only this form knows "[g]" and "[/g]".
    static bool ParseSymbol(std::u16string_view text, int& index, ColorList* colors, bool premultiplied,
                            MarkupStyle& style);
    /// Whether exactly these characters are one style, colour or end tag.
    static bool isbbCode(std::u16string_view text, int start, int len);
    static std::string StripSymbols(std::string_view text);
    static void StripSymbols(std::u16string_view text, std::u16string& stripped);
    /// Turns the next address with the prefix into a link, and moves the index behind it. Returns false if there is
    /// none.
    static bool ReplaceLink(std::u16string_view text, int& index, std::u16string_view prefix);
    /// Turns all web addresses into links that show their underlined domain.
    static std::string ReplaceLinks(std::string_view text);

    // Editing without cutting a tag or a surrogate pair in half. A tag is what `isbbCode` accepts.
    /// Returns the length of the tag that starts at the index, or 0. `includeURL` also accepts a link's start tag.
    static int CalculateIgnoreLength(std::u16string_view text, int idx, bool includeURL);
    /// Returns the length of the tag that ends just before the index, or 0.
    static int CalculateIgnoreReverseLength(std::u16string_view text, int idx);
    /// Returns the number of code units outside tags and link tags.
    static int CalculateTextValidLength(std::u16string_view text);
    /// Returns the position behind that many visible code units. A link's start tag counts as visible.
    static int CalculateTextValidIndex(std::u16string_view text, int len);
    static int CalculatePlaces(std::u16string_view text) { return static_cast<int>(text.size()); }
    // These return the caret position one visible character further, beyond any tags in between.
    static int FindPreChar(std::u16string_view text, int endIndex);
    static int FindNextChar(std::u16string_view text, int startIndex);
    // These store the range that a backspace or a forward delete removes in `searchStartIndex` and `searchEndIndex`.
    // They throw OutOfRanceError if there is no character on that side of the index.
    static void BackTextValue(std::u16string_view text, int endIndex);
    static void DeleteTextValue(std::u16string_view text, int startIndex);

    // Colours as hexadecimal digits. The parsers throw IndexError if the text is too short.
    static bool IsHex(char16_t ch);
    /// Reads the two digits that follow the index.
    static float ParseAlpha(std::string_view text, int index);
    static runtime::Color ParseColor(std::string_view text, int offset) { return ParseColor24(text, offset); }
    static runtime::Color ParseColor24(std::string_view text, int offset);
    static runtime::Color ParseColor32(std::string_view text, int offset);
    static std::string EncodeColor(runtime::Color c) { return EncodeColor24(c); }
    static std::string EncodeColor24(runtime::Color c);
    static std::string EncodeColor32(runtime::Color c);
    static std::string EncodeAlpha(float a);
    /// Encloses the text in tags that give it exactly this colour.
    static std::string EncodeColorText(std::string_view text, runtime::Color c);

    // Measuring.
    static bool IsSpace(int ch) { return ch == ' ' || (ch >= 0x2009 && ch <= 0x200B); }
    /// Aligns the line whose vertices start at `indexOffset`. `elements` is the number of vertices per character.
    static void Align(VertexList& verts, int indexOffset, float printedWidth, int elements = 4);
    static runtime::Vec2 CalculatePrintedSize(std::u16string_view text);
    /// Returns how many leading characters must be dropped for the rest to fit on one line. Characters without a glyph
    /// are not counted.
    static int CalculateOffsetToFit(std::u16string_view text) { return OffsetToFit(text, false); }
    /// The same, but markup is neither measured nor counted.
    static int CalculateOffsetToFitUrl(std::u16string_view text) { return OffsetToFit(text, encoding); }
    static std::u16string GetEndOfLineThatFits(std::u16string_view text);
    /// Cuts a range out of the visible characters, and keeps all markup.
    static std::u16string SubstringLinkCalculateOffset(std::u16string_view text, int startIndex, int length);

    // Wrapping. The result is in `outString`, which `text` must not view. They return whether all of the text fits.
    static bool WrapText(std::u16string_view text, bool wrapLineColors = false) {
        return WrapTextEllipsis(text, false, wrapLineColors, false);
    }
    /// With `keepCharCount` a line break between words only replaces a space. With `wrapLineColors` each line closes
    /// its colour tags, and the next one opens them again.
    static bool WrapTextEllipsis(std::u16string_view text, bool keepCharCount, bool wrapLineColors, bool useEllipsis);
    /// Turns a final space into a line break, or appends one.
    static void EndLine(std::u16string& builder);
    /// Turns a final space into a line break, and returns whether there was one.
    static bool ReplaceSpaceWithNewline(std::u16string& builder);

    // Character positions. The Print functions append to the lists.
    /// Gives one point for each caret position.
    static void PrintApproximateCharacterPositions(std::u16string_view text, VertexList& verts,
                                                   std::vector<int>& indices);
    /// Gives two corners for each visible character.
    static void PrintExactCharacterPositions(std::u16string_view text, VertexList& verts, std::vector<int>& indices);
    /// Returns the index of the nearest point on the nearest line.
    static int GetApproximateCharacterIndex(const VertexList& verts, const std::vector<int>& indices,
                                            runtime::Vec2 pos);
    /// Returns the index of the character that contains the position, or -1.
    static int GetExactCharacterIndex(const VertexList& verts, const std::vector<int>& indices, runtime::Vec2 pos);
    /// Gives the quad of the caret at `end`, and the quads of the selection between `start` and `end`. Both lists are
    /// optional.
    static void PrintCaretAndSelection(std::u16string_view text, int start, int end, VertexList* caret,
                                       VertexList* highlight);

    /// Appends the quads of a wrapped text; `uvs` and `cols` are optional. With `multiplyColor` the tint also
    /// multiplies tag colours and the gradient.
    static void Print(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols, bool multiplyColor);
    /// Prints with `gradientMiddle` as a third colour, in groups of six vertices.
    static void PrintForGradient3(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                                  bool multiplyColor);
    /// Prints for the effect label: the tint always multiplies, and "[g]" switches the gradient off.
    static void PrintTwoExt(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                            ForcedStyle forced);
    /// The same with a third colour, whose position must lie between 0 (bottom) and 1 (top). Each glyph is two quads.
    static void PrintThreeExt(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                              runtime::Color vCenterColor, float fColorPos, ForcedStyle forced);

    // Helpers of the printers.
    /// The factor is 0 at the bottom and 1 at the top.
    static runtime::Color LerpFor3Color(runtime::Color top, runtime::Color middle, runtime::Color bottom, float factor);
    /// The bounds may be in either order.
    static float ClampFloat(float value, float a, float b);
    static float ClampValue(float value) { return ClampFloat(value, 0, 1); }
    /// Rounds to 8 bits per channel.
    static runtime::Color Quantise(runtime::Color c);

private:
    static int OffsetToFit(std::u16string_view text, bool skipMarkup);

    /// The colour stack of the operation that is running.
    static inline ColorList mColors;
};

}  // namespace LightQz
