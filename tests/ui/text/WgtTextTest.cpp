#include "ui/text/WgtText.h"

#include <gmock/gmock.h>

#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "tests/support/FixedFont.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::Each;
using testing::ElementsAre;

/// The engine with the fixed font, markup and symbols.
class WgtTextTest : public SceneFixture {
protected:
    // Update() comes last because it derives values such as finalSize from the settings above it.
    WgtTextTest() {
        WgtText::Reset();
        WgtText::bitmapFont = MakeFixedFont();
        WgtText::fontSize = 20;
        WgtText::encoding = true;
        WgtText::symbolStyle = UIEnum::eSymbolStyle::eNormal;
        WgtText::Update();
    }
    ~WgtTextTest() override { WgtText::Reset(); }

    static void UseDynamicFont() {
        WgtText::bitmapFont = nullptr;
        WgtText::dynamicFont = Font::Load("DejaVu Sans");
        WgtText::Update();
    }
    void Print(std::u16string_view text, bool multiplyColor = false) {
        // Cleared first so that a test can print several times and count from zero.
        verts.clear(), uvs.clear(), cols.clear();
        WgtText::Print(text, verts, &uvs, &cols, multiplyColor);
    }
    /// The colour of the first vertex of each quad.
    ColorList QuadColors() const {
        ColorList firsts;
        for (std::size_t i = 0; i < cols.size(); i += 4) {
            firsts.push_back(cols[i]);
        }
        return firsts;
    }

    VertexList verts;
    UvList uvs;
    ColorList cols;
    std::vector<int> indices;
};

TEST_F(WgtTextTest, DerivedValuesAndBitmapGlyphs) {
    // Kerning after "A" takes 2 off the width of 10 and moves the left edge from 1 to -1.
    EXPECT_EQ(WgtText::GetGlyphWidth('V', 'A'), 8);
    EXPECT_EQ(WgtText::GetGlyph('V', 'A')->v0, (Vec2{-1, -18}));
    EXPECT_EQ(WgtText::GetGlyphWidth(0x2009, 'a'), 5);
    EXPECT_EQ(WgtText::GetGlyphWidth(0x2009, 0), 10);
    EXPECT_EQ(WgtText::GetGlyph(0x2009, 0)->advance, 5);
    EXPECT_EQ(WgtText::GetGlyph(u'é', 0), nullptr);

    WgtText::fontSize = 13;
    WgtText::pixelDensity = WgtText::fontScale = 2;
    WgtText::spacingY = 4;
    WgtText::Update();
    // Half of 13 is 6.5, which ends up as 6. The line height is 13 * 2 + 4, and the glyph's corner
    // (9, -2) is doubled by the scale.
    EXPECT_EQ(WgtText::finalSize, 6);
    EXPECT_EQ(WgtText::finalLineHeight, 30);
    EXPECT_EQ(WgtText::GetGlyph('a', 0)->v1, (Vec2{18, -4}));
}

TEST_F(WgtTextTest, ADynamicFontDrawsAStandInForAMissingCharacter) {
    UseDynamicFont();
    const GlyphInfo missing = *WgtText::GetGlyph(0xFFFF, 0);
    EXPECT_GT(missing.advance, 0);
    EXPECT_EQ(missing.u0, WgtText::GetGlyph(u'口', 0)->u0);
    EXPECT_EQ(WgtText::GetGlyphWidth('\r', 0), 0);
    // The baseline puts a parenthesis into the middle of the line.
    const GlyphInfo& parenthesis = *WgtText::GetGlyph(')', 0);
    EXPECT_NEAR((parenthesis.v0.y + parenthesis.v1.y) / 2, -10, 0.5f);
}

// Tag names count in all lower or all upper case but not mixed, and an opening url tag has to be
// lower case. A url tag with some address but no closing bracket swallows the rest of the text.
TEST_F(WgtTextTest, OnlyExactTagsAreMarkup) {
    EXPECT_EQ(WgtText::StripSymbols("[b][ff0000]中[-][/B][80][FF00ff80][SUB][/sup][url=a]y[/URL][c][i][u][s]"), "中y");
    EXPECT_EQ(WgtText::StripSymbols("a[url=no end"), "a");
    // Removing the inner tag leaves "[b]", which is not scanned again.
    EXPECT_EQ(WgtText::StripSymbols("[[b]b]"), "[b]");
    for (const char* plain :
         {"[fg0000]", "[8g]", "[Sub]", "[g]", "[/g]", "[URL=a]", "[url]", "[url=", "[]", "x[b", "[abc]"}) {
        EXPECT_EQ(WgtText::StripSymbols(plain), plain);
    }
    // The last argument is a length, and the range has to be exactly one tag. Alpha tags and an
    // empty url do not count here.
    EXPECT_TRUE(WgtText::isbbCode(u"x[/url]", 1, 6));
    EXPECT_FALSE(WgtText::isbbCode(u"[b]x", 0, 4));
    EXPECT_FALSE(WgtText::isbbCode(u"[80]", 0, 4));
    EXPECT_FALSE(WgtText::isbbCode(u"[url=]", 0, 6));
    EXPECT_FALSE(WgtText::isbbCode(u"[b]", -1, 0));
}

TEST_F(WgtTextTest, TheParserWithArgumentsKeepsAColourStack) {
    ColorList stack{{1, 1, 1, 0.5f}};
    MarkupStyle style;
    int index = 0;
    const auto next = [&] { return WgtText::ParseSymbol(u"[ff0000][g][-][-]x", index, &stack, true, style); };
    EXPECT_TRUE(next() && next());
    // Red takes the alpha 0.5 from the stack, and premultiplying scales all four parts by it, so
    // alpha becomes 0.5 * 0.5 = 0.25.
    EXPECT_EQ(stack.back(), (Color{0.5f, 0, 0, 0.25f}));
    EXPECT_TRUE(style.ignoreGradient);
    // The fifth call meets "x", returns false and leaves the index at 17, behind the four tags.
    EXPECT_TRUE(next() && next() && !next());
    EXPECT_EQ(stack.size(), 1u);
    EXPECT_EQ(index, 17);
}

TEST_F(WgtTextTest, ColoursAndLinksAreEncoded) {
    EXPECT_EQ(WgtText::EncodeColorText("hi", {1, 0, 0, 1}), "[c][FF0000]hi[-][/c]");
    // The offset counts characters and not bytes: "中" takes three bytes in UTF-8 but is passed
    // with 1.
    EXPECT_EQ(WgtText::EncodeColor32(WgtText::ParseColor32("中80c0ff10", 1)), "80C0FF10");
    EXPECT_EQ(WgtText::ParseColor("ffffff", 0), kWhite);
    EXPECT_EQ(WgtText::EncodeAlpha(WgtText::ParseAlpha("[7f]", 0)), "7F");
    EXPECT_THROW(WgtText::ParseColor24("fffff", 0), IndexError);
    EXPECT_EQ(WgtText::ReplaceLinks("http:// 看 https://b.org/x and http://a.org now"),
              "http:// 看 [url=https://b.org/x][u]b.org[/u][/url] and [url=http://a.org][u]a.org[/u][/url] now");
}

TEST_F(WgtTextTest, LinesAreAligned) {
    using enum UIEnum::eAlignment;
    const auto aligned = [](UIEnum::eAlignment alignment, float printedWidth) {
        WgtText::alignment = alignment;
        WgtText::rectWidth = 100;
        // Three glyphs of two vertices each, 10 wide and with gaps of 25; the result holds the
        // left edges of the first two and the right edge of the last.
        VertexList boxes{{0, 0, 0}, {10, 0, 0}, {35, 0, 0}, {45, 0, 0}, {70, 0, 0}, {80, 0, 0}};
        WgtText::Align(boxes, 0, printedWidth, 2);
        return std::array{boxes[0].x, boxes[2].x, boxes[5].x};
    };
    EXPECT_THAT(aligned(eA_Right, 80), ElementsAre(20, 55, 100));
    // A line wider than the rectangle is not moved, as it would start left of it.
    EXPECT_THAT(aligned(eA_Right, 101), ElementsAre(0, 35, 80));
    // Half of the free 59 is 29.5, which is rounded to 30.
    EXPECT_THAT(aligned(eA_Center, 41), ElementsAre(30, 65, 110));
    // The free 20 pixels are split over two gaps, so the second glyph moves by 10 and the third by
    // 20.
    EXPECT_THAT(aligned(eA_Justified, 80), ElementsAre(0, 45, 100));
    // A line that fills too little of the rectangle, here 64 of 100, is not stretched.
    EXPECT_THAT(aligned(eA_Justified, 64), ElementsAre(0, 35, 80));
}

TEST_F(WgtTextTest, TextIsMeasured) {
    WgtText::regionWidth = 35;
    EXPECT_EQ(WgtText::GetEndOfLineThatFits(u"0123456789"), u"789");
    // Three of the five characters fit, so two have to be skipped; the tags are not counted.
    EXPECT_EQ(WgtText::CalculateOffsetToFitUrl(u"[b]01234[/b]"), 2);
    // Start and length count visible items, with ":)" as one, and the tags around them are kept.
    EXPECT_EQ(WgtText::SubstringLinkCalculateOffset(u"a[b]b:)c[/b]d", 1, 2), u"[b]b:)[/b]");

    WgtText::spacingX = 2;
    WgtText::Update();
    // The font has no "é", so it adds neither width nor spacing: 10 + 2 + 10.
    EXPECT_EQ(WgtText::CalculatePrintedSize(u"[b]aéb"), (Vec2{22, 20}));
    EXPECT_EQ(WgtText::CalculatePrintedSize(u"ab\ncd"), (Vec2{24, 40}));
    // The symbol is 16 wide, so 16 + 2 + 10 = 28 fits into 35 and "b" moves to a second line.
    EXPECT_EQ(WgtText::CalculatePrintedSize(u":)ab"), (Vec2{28, 40}));
    EXPECT_EQ(WgtText::CalculatePrintedSize(u""), Vec2{});
}

// The result is false when a word had to be broken or text was cut off. Chinese text may break
// between any two characters, so that counts as a fit. With maxLines 0 the lines are not limited.
TEST_F(WgtTextTest, TextIsWrappedInFiveColumns) {
    const struct {
        std::u16string_view text;
        int maxLines;
        bool ellipsis;
        std::string_view wrapped;
        bool fits;
    } cases[] = {
        {u"aaa bbb", 0, false, "aaa\nbbb", true},
        {u"aaaaa bb cc", 0, false, "aaaaa\nbb cc", true},
        {u"aa [b]bbb[/b]", 0, false, "aa\n[b]bbb[/b]", true},
        {u"aaaaaaa", 0, false, "aaaaa\naa", false},
        {u"中文中文中文", 0, false, "中文中文中\n文", true},
        {u"aaaa:)", 0, false, "aaaa\n:)", false},
        {u"aaa bbb ccc", 2, false, "aaa\nbbb c", false},
        {u"aaaaaaa", 1, true, "aa...", false},
        {u"a bbbbbb", 1, true, "a...", false},
        {u"aaaa bbb", 1, true, "aa...", false},
        {u"aaaaa bbb", 1, true, "aa...", false},
        {u"aaaaa", 1, true, "aaaaa", true},
        {u"\n", 2, false, "\n", true},
        {u"\n", 1, false, "", true},
        {u"", 0, false, " ", true},
    };
    WgtText::regionWidth = 50;
    for (const auto& [source, maxLines, ellipsis, wrapped, fits] : cases) {
        SCOPED_TRACE(text::ToUtf8(source));
        WgtText::maxLines = maxLines;
        EXPECT_EQ(WgtText::WrapTextEllipsis(source, false, false, ellipsis), fits);
        EXPECT_EQ(text::ToUtf8(WgtText::outString), wrapped);
    }
    // One pixel less than a line is high, so not even one line fits.
    WgtText::regionHeight = 19;
    EXPECT_FALSE(WgtText::WrapText(u"a"));
    EXPECT_EQ(WgtText::outString, u"");
}

TEST_F(WgtTextTest, WrappedLinesCarryTheirColours) {
    WgtText::regionWidth = 50;
    EXPECT_TRUE(WgtText::WrapText(u"[ff0000]aaa bbb[-]\nc", true));
    // Each line opens with the tint, closes its open tags at its end, and the next one opens them
    // again. The last line has no red because the text closed it before the break.
    EXPECT_EQ(text::ToUtf8(WgtText::outString), "[FFFFFF][ff0000]aaa[-][-]\n[FFFFFF][FF0000]bbb[-][-]\n[FFFFFF]c[-]");
}

// Each face takes two UTF-16 units, so offsets have to be even. Half a pair would not survive the
// trip through UTF-8 and back.
TEST_F(WgtTextTest, ACharacterBeyond16BitsIsNeverCutInHalf) {
    UseDynamicFont();
    const std::u16string_view faces = u"😀😁😂😃😄";
    for (WgtText::regionWidth = 25; WgtText::regionWidth < 100; WgtText::regionWidth += 1) {
        EXPECT_EQ(WgtText::CalculateOffsetToFit(faces) % 2, 0);
        for (const int maxLines : {0, 1}) {
            WgtText::maxLines = maxLines;
            WgtText::WrapTextEllipsis(faces, false, false, true);
            EXPECT_EQ(text::ToUtf16(text::ToUtf8(WgtText::outString)), WgtText::outString);
        }
    }
}

TEST_F(WgtTextTest, PositionsMapToIndexes) {
    WgtText::regionWidth = 30;
    WgtText::PrintExactCharacterPositions(u"a[b]bc[/b]d", verts, indices);
    // One index per visible character, counted with the tags: "b" stands behind "[b]" at 4, and
    // "d" at 10 wraps to the second line.
    EXPECT_THAT(indices, ElementsAre(0, 4, 5, 10));
    EXPECT_EQ(WgtText::GetExactCharacterIndex(verts, indices, {5, -30}), 10);
    // The exact lookup needs a character under the point, while the approximate one below takes
    // the nearest position.
    EXPECT_EQ(WgtText::GetExactCharacterIndex(verts, indices, {15, -30}), -1);

    verts.clear(), indices.clear();
    WgtText::PrintApproximateCharacterPositions(u"a[b]bc[/b]d", verts, indices);
    EXPECT_THAT(indices, ElementsAre(0, 1, 5, 6, 10, 11));
    EXPECT_EQ(WgtText::GetApproximateCharacterIndex(verts, indices, {99, 0}), 10);  // Behind the end tag.
    EXPECT_EQ(WgtText::GetApproximateCharacterIndex(verts, indices, {99, -25}), 11);
}

// The selection is given backwards, from 6 to 1, and the caret stands at the second index, at x =
// 80 in the right-aligned "abc". The empty line still gets a strip 2 wide, from 100 to 102, so
// that it shows as selected.
TEST_F(WgtTextTest, TheCaretAndTheSelectionFollowTheLines) {
    WgtText::alignment = UIEnum::eAlignment::eA_Right;
    WgtText::rectWidth = 100;
    VertexList caret;
    WgtText::PrintCaretAndSelection(u"abc\n\nde", 6, 1, &caret, &verts);
    EXPECT_THAT(caret, ElementsAre(Vec3{79, -20, 0}, Vec3{79, 0, 0}, Vec3{81, 0, 0}, Vec3{81, -20, 0}));
    ASSERT_EQ(verts.size(), 12u);
    EXPECT_THAT((std::array{verts[0], verts[2], verts[4], verts[6], verts[8], verts[10]}),
                ElementsAre(Vec3{80, -20, 0}, Vec3{100, 0, 0}, Vec3{100, -40, 0}, Vec3{102, -20, 0}, Vec3{80, -60, 0},
                            Vec3{90, -40, 0}));
}

TEST_F(WgtTextTest, GlyphsAndSymbolsArePrintedAndWrapped) {
    WgtText::regionWidth = 40;
    WgtText::tint = {1, 0, 0, 0.5f};
    Print(u"a :)b");
    // Three quads, as the space draws none. The symbol ends at 36, so "b" would pass 40 and moves
    // to the next line.
    ASSERT_EQ(verts.size(), 12u);
    EXPECT_THAT(std::span(verts).first(4),
                ElementsAre(Vec3{1, -18, 0}, Vec3{1, -2, 0}, Vec3{9, -2, 0}, Vec3{9, -18, 0}));
    EXPECT_EQ(verts[6], (Vec3{36, 0, 0}));
    EXPECT_EQ(verts[8], (Vec3{1, -38, 0}));
    EXPECT_EQ(uvs[0], (Vec2{0.125f, 0.75f}));
    EXPECT_EQ(uvs[2], (Vec2{0.1875f, 0.875f}));
    // A symbol keeps its own colours and takes just the alpha of the tint.
    EXPECT_THAT(QuadColors(), ElementsAre(WgtText::tint, Color{1, 1, 1, 0.5f}, WgtText::tint));

    WgtText::regionWidth = 9;
    Print(u"ab");
    EXPECT_TRUE(verts.empty());
}

TEST_F(WgtTextTest, StylesChangeTheQuads) {
    Print(u"[b]a");
    EXPECT_THAT((std::array{verts.size(), uvs.size(), cols.size()}), Each(16u));
    Print(u"[i]a");
    // The slant is 0.2 of the glyph's height of 16.
    EXPECT_FLOAT_EQ(verts[1].x - verts[0].x, 3.2f);
    Print(u"[sub]a[/sub]b");
    // Subscript scales by 0.75, so the corner (1, -2) becomes (0.75, -1.5), and then lies 8 lower.
    // The advance of 7.5 is rounded to 8, which puts the next glyph's edge at 9.
    EXPECT_EQ(verts[1], (Vec3{0.75f, -9.5f, 0}));
    EXPECT_EQ(verts[4].x, 9);
    Print(u"[u] ");
    // A space has no quad of its own, so these belong to the underline.
    ASSERT_EQ(verts.size(), 8u);
    EXPECT_EQ(verts[6], (Vec3{10, -2 - 3.4f - 1.5f, 0}));
    EXPECT_EQ(cols[4].a, 2);

    WgtText::bitmapFont->bmFont()->GetGlyph('a')->channel = 2;
    Print(u"a");
    // Green keeps its 1 for channel 2, and the other three parts lose 0.51.
    EXPECT_EQ(cols[0], (Color{0.49f, 1, 0.49f, 0.49f}));
}

TEST_F(WgtTextTest, TagColoursCombineWithTheTintAndTheGradient) {
    constexpr Color kYellow{1, 1, 0, 1}, kCyan{0, 1, 1, 1}, kGreen{0, 1, 0, 1};
    WgtText::tint = kYellow;
    Print(u"a[00ffff]b[c]c[/c][-]d[00]e");
    // A tag's colour replaces the tint here, whereas multiplying below turns cyan and yellow into
    // green, except inside [c].
    EXPECT_THAT(QuadColors(), ElementsAre(kYellow, kCyan, kCyan, kYellow, Color{1, 1, 0, 0}));
    Print(u"a[00ffff]b[c]c[/c][-]d", true);
    EXPECT_THAT(QuadColors(), ElementsAre(kYellow, kGreen, kCyan, kYellow));

    WgtText::gradient = true;
    WgtText::gradientBottom = kBlack;
    Print(u"a[00ffff]b[-]\nc");
    // The glyph's corners lie 18 and 2 below the top of a line of 20, so blue is 1 - 0.9 and 1 -
    // 0.1. Each line starts the gradient anew, and tagged text keeps its flat colour.
    EXPECT_FLOAT_EQ(cols[0].b, 0.1f);
    EXPECT_FLOAT_EQ(cols[1].b, 0.9f);
    EXPECT_THAT(QuadColors(), ElementsAre(cols[0], kCyan, cols[0]));
}

}  // namespace
