/*
 * Checks fonts through the cycle that drawn text goes through: characters are requested at a size
 * and style, glyphs are looked up, and the pixels of the material's texture are read back to see
 * that a picture is really there. A glyph can be measured before it has a picture;
 * Font::RebuildFullAtlases, called here as the end of a frame, then makes room for it. The Rebuilt
 * and Collecting events are static, so the fixture clears them after each test. Time is frozen,
 * and tests about ageing glyphs advance it by hand.
 */
#include "runtime/text/Font.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/text/TextMesh.h"

namespace runtime {
namespace {

// Looks up only the last character of the text, so the text must not be empty: the index would be
// -1. A missing glyph is recorded as a failure, but the test runs on.
Glyph Get(Font& font, std::string_view text, int32_t size = 32, FontStyle style = FontStyle::Normal) {
    font.Request(text, size, style);
    Glyph glyph;
    EXPECT_TRUE(font.GetGlyph(text::At(text, text::Length(text) - 1), glyph, size, style)) << text;
    return glyph;
}

/// How much of the glyph's cell is covered, 0 to 1.
float Ink(Font& font, const Glyph& glyph) {
    auto* texture = static_cast<Texture2D*>(font.Material()->MainTexture());
    // Texture coordinates run from 0 to 1. Adding a half before the cut to an integer rounds to
    // the nearest pixel, so that 12.9999 becomes 13 and not 12.
    const auto x = int32_t(glyph.bottomLeft.x * float(texture->Width()) + 0.5f);
    const auto y = int32_t(glyph.bottomLeft.y * float(texture->Height()) + 0.5f);
    float ink = 0;
    // The cell's size comes from the metrics, so this fits only glyphs stored at full size. A
    // glyph without area, such as a space, would end in 0 / 0.
    for (int32_t row = 0; row < glyph.maxY - glyph.minY; ++row) {
        for (int32_t column = 0; column < glyph.maxX - glyph.minX; ++column) {
            ink += texture->Pixel(x + column, y + row).a;
        }
    }
    return ink / float((glyph.maxY - glyph.minY) * (glyph.maxX - glyph.minX));
}

/// Asks for `count` characters so large that thirty-two fill the largest sheet.
std::string Large(int count, char32_t first = U'一') {
    std::string text;
    for (int i = 0; i < count; ++i) {
        // Successive code points make the characters differ, so each needs a cell of its own.
        // Large(20) runs from U+4E00 to U+4E13, the first character plus 19.
        text += text::ToUtf8(first + char32_t(i));
    }
    return text;
}

class FontTest : public testing::Test {
protected:
    void SetUp() override { Time::Freeze(100); }
    void TearDown() override {
        // Handlers capture local variables of the test by reference, so they must not outlive its
        // body.
        Font::Rebuilt().Clear();
        Font::Collecting().Clear();
        Time::Thaw();
    }
    Ref<Font> font = Font::Load("DejaVu Sans");
};

TEST_F(FontTest, GlyphsStandOnTheBaseline) {
    const Glyph p = Get(*font, "p"), t = Get(*font, "T"), space = Get(*font, " "), minus = Get(*font, "-");
    EXPECT_LT(p.minY, 0);
    EXPECT_EQ(t.minY, 0);
    EXPECT_GT(t.maxY, 20);
    EXPECT_LE(t.maxY, font->Ascent(32));
    EXPECT_GT(minus.minY, 0);
    EXPECT_GT(p.advance, p.maxX - p.minX);
    EXPECT_EQ(space.maxX, space.minX);
    EXPECT_GT(space.advance, 0);
    EXPECT_GE(font->LineHeight(32), 32);
    // Metrics are whole pixels at both sizes, so doubling the size may miss twice the height by a
    // little.
    EXPECT_NEAR(Get(*font, "T", 64).maxY, 2 * t.maxY, 2);

    // The letter's foot lies at the bottom of the picture: a T has ink in the middle there and none beside it.
    auto* texture = static_cast<Texture2D*>(font->Material()->MainTexture());
    const auto at = [&](float x, float y) {
        const Vec2 uv{t.bottomLeft.x + (t.topRight.x - t.bottomLeft.x) * x,
                      t.bottomLeft.y + (t.topRight.y - t.bottomLeft.y) * y};
        return texture->Pixel(int32_t(uv.x * float(texture->Width())), int32_t(uv.y * float(texture->Height()))).a;
    };
    EXPECT_GT(at(0.5f, 0.1f), 0.9f);
    EXPECT_EQ(at(0.1f, 0.1f), 0);
    // Only the bar at the top reaches this far to the left, so a picture stored upside down would
    // fail here.
    EXPECT_GT(at(0.1f, 0.95f), 0.9f);
}

TEST_F(FontTest, OnlyWhatWasRequestedIsThere) {
    Glyph glyph;
    EXPECT_FALSE(font->GetGlyph('a', glyph));
    font->Request("a");
    EXPECT_TRUE(font->GetGlyph('a', glyph));
    // Leaving out the size and naming the font's own size find the same glyph, but another size or
    // style has to be requested separately.
    EXPECT_TRUE(font->GetGlyph('a', glyph, font->Size()));
    EXPECT_FALSE(font->GetGlyph('a', glyph, 40));
    EXPECT_FALSE(font->GetGlyph('a', glyph, 0, FontStyle::Bold));
    font->Request("\n\xEE\x80\x81");  // a line's end and a character that no font has
    EXPECT_FALSE(font->GetGlyph(u'\n', glyph));
    // U+E001 is what the three bytes EE 80 81 above encode. Requesting it is allowed and simply
    // yields no glyph.
    EXPECT_FALSE(font->GetGlyph(u'\uE001', glyph));
    EXPECT_FALSE(font->Has(u'\uE001'));
}

TEST_F(FontTest, OtherFontsHelpOutWithCharactersItLacks) {
    EXPECT_TRUE(font->Has(u'你'));
    const Glyph han = Get(*font, "你");
    EXPECT_NEAR(han.advance, 32, 1);
    EXPECT_GT(Ink(*font, han), 0.1f);
}

TEST_F(FontTest, BoldAndItalicAreMadeWhereTheFamilyHasNone) {
    for (const char* name : {"DejaVu Sans", "WenQuanYi Micro Hei"}) {
        Ref<Font> family = Font::Load(name);
        // An upright stroke shows both effects in its box: bold makes it thicker, and the slant
        // moves its top sideways.
        const Glyph plain = Get(*family, "l", 60), bold = Get(*family, "l", 60, FontStyle::Bold);
        const Glyph italic = Get(*family, "l", 60, FontStyle::Italic);
        const Glyph both = Get(*family, "l", 60, FontStyle::BoldAndItalic);
        EXPECT_GT(bold.maxX - bold.minX, plain.maxX - plain.minX) << name;
        EXPECT_GT(italic.maxX - italic.minX, plain.maxX - plain.minX + 5) << name;
        // The slanted stroke has about the same ink in a wider box, so the covered share falls.
        EXPECT_LT(Ink(*family, italic), 0.8f * Ink(*family, plain)) << name;
        EXPECT_GT(both.maxX - both.minX, italic.maxX - italic.minX) << name;
    }
}

TEST_F(FontTest, CharactersBeyond16BitsAreReadByTheirHalves) {
    font->Request("𝔸", 32);
    Glyph first, second;
    // U+1D538 is the pair D835 DD38 in UTF-16. The first half takes no room and the second carries
    // the picture, so code that adds up advances unit by unit counts the character once.
    ASSERT_TRUE(font->GetGlyph(0xD835, first, 32));
    ASSERT_TRUE(font->GetGlyph(0xDD38, second, 32));
    EXPECT_EQ(first.advance, 0);
    EXPECT_EQ(first.maxX, first.minX);
    EXPECT_GT(second.advance, 16);
    EXPECT_GT(Ink(*font, second), 0.1f);
}

TEST_F(FontTest, AFullSheetGrowsAndIsRefilledAtTheEndOfTheFrame) {
    int rebuilt = 0;
    const std::string text = Large(20);
    const Ref<Texture> texture = font->Material()->MainTexture();
    const Glyph before = Get(*font, "A");
    const float ink = Ink(*font, before);
    font->Request(text, 480);
    Glyph glyph;
    ASSERT_TRUE(font->GetGlyph(u'一' + 19, glyph, 480));
    EXPECT_GT(glyph.maxX, 300);  // measured, though blank
    EXPECT_EQ(glyph.topRight, Vec2());
    // Glyphs that already have a place keep it until the rebuild, so coordinates handed out
    // earlier in the frame stay right.
    EXPECT_EQ(Get(*font, "A").bottomLeft, before.bottomLeft);

    Font::Rebuilt().Add([&](Font& changed) {
        EXPECT_EQ(&changed, font.Get());
        ++rebuilt;
        // Plays the part of a text on the screen, which must ask for its characters again when the
        // sheet is rebuilt.
        font->Request(text, 480);
    });
    Font::RebuildFullAtlases();
    EXPECT_GT(rebuilt, 0);
    EXPECT_TRUE(font->GetGlyph(u'一' + 19, glyph, 480));
    EXPECT_GT(Ink(*font, glyph), 0.02f);
    // The A is requested anew, because its old coordinates need not hold after the rebuild; its
    // picture must be the same.
    EXPECT_FLOAT_EQ(Ink(*font, Get(*font, "A")), ink);
    EXPECT_EQ(texture, font->Material()->MainTexture());
    rebuilt = 0;
    Font::RebuildFullAtlases();
    EXPECT_EQ(rebuilt, 0);
}

TEST_F(FontTest, TextsThatCannotFitDoNotRebuildForEver) {
    int rebuilt = 0;
    Font::Rebuilt().Add([&](Font& changed) {
        ++rebuilt;
        // Sixty characters are more than the thirty-two that fit, so each rebuild leads to a
        // request that fails again. The number of rebuilds must therefore be limited.
        changed.Request(Large(60), 480);
    });
    font->Request(Large(60), 480);
    Font::RebuildFullAtlases();
    const int first = rebuilt;
    EXPECT_LE(first, 5);
    for (int frame = 0; frame < 50; ++frame) {
        Time::Advance(0.01);
        Font::RebuildFullAtlases();
    }
    EXPECT_EQ(rebuilt, first);

    // Once the crowd is gone, other texts are served again.
    Font::Rebuilt().Clear();
    Time::Advance(1);
    Font::RebuildFullAtlases();
    EXPECT_GT(Ink(*font, Get(*font, "国", 480)), 0.02f);
}

TEST_F(FontTest, UnusedGlyphsGoBeforeTheSheetIsFull) {
    char32_t next = U'一';
    const auto showMore = [&] {
        font->Request(Large(20, next), 100);
        // Now next lies one past the newest character, which is why the loop below looks up next -
        // 1. A hundred rounds ask for 2000 different characters.
        next += 20;
        Time::Advance(0.5);
        Font::RebuildFullAtlases();
    };
    const Glyph shown = Get(*font, "A", 100);
    const float ink = Ink(*font, shown);
    int rebuilt = 0, collected = 0;
    Font::Rebuilt().Add([&](Font&) { ++rebuilt; });
    Font::Collecting().Add([&](Font& crowded) {
        ++collected;
        // Keep receives the top right corner of the A's cell, which tells the font that this glyph
        // is still shown. The span points into a local variable that lives as long as the handler
        // is used.
        crowded.Keep({&shown.topRight, 1});
    });
    for (int i = 0; i < 100; ++i) {
        showMore();
        const Glyph latest = Get(*font, Large(1, next - 1), 100);
        ASSERT_GT(Ink(*font, latest), 0.01f);
        ASSERT_EQ(Get(*font, "A", 100).bottomLeft, shown.bottomLeft);
        // Reads through the coordinates from the start, so the pixels there must not have been
        // given to another character.
        ASSERT_EQ(Ink(*font, shown), ink);
    }
    EXPECT_GT(collected, 3);
    EXPECT_EQ(rebuilt, 0);
    Glyph gone;
    EXPECT_FALSE(font->GetGlyph(u'一', gone, 100));
}

TEST_F(FontTest, AReducedGlyphHasTheSameMetricsAndASmallerImage) {
    const Glyph whole = Get(*font, "A", 60);
    // The last argument divides the picture's width and height, here by 3, while the metrics stay
    // those of the full size, so layout does not depend on it.
    const Glyph* reduced = font->Find('A', 60, FontStyle::Normal, 3);
    EXPECT_EQ((std::array{reduced->minX, reduced->maxX, reduced->minY, reduced->maxY, reduced->advance}),
              (std::array{whole.minX, whole.maxX, whole.minY, whole.maxY, whole.advance}));
    EXPECT_NEAR((whole.topRight.x - whole.bottomLeft.x) / (reduced->topRight.x - reduced->bottomLeft.x), 3, 0.01f);
    EXPECT_NEAR((whole.topRight.y - whole.bottomLeft.y) / (reduced->topRight.y - reduced->bottomLeft.y), 3, 0.01f);
    EXPECT_EQ(Get(*font, "A", 60).bottomLeft, whole.bottomLeft);
}

TEST_F(FontTest, AMissingFontIsReplacedAndLoggedOnce) {
    Log::Capture log;
    Ref<Font> replaced = Font::Load("No Such Font 7");
    replaced = Font::Load("No Such Font 7");
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_GT(Get(*replaced, "好").advance, 0);
}

TEST_F(FontTest, FontsComeFromFilesAndBytes) {
    const std::string file = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
    if (!Files::Exists(file)) {
        GTEST_SKIP() << "fonts-wqy-microhei is not installed";
    }
    Ref<Font> fromFile = Font::Load(file);
    std::vector<uint8_t> bytes = Files::Read(file);
    Ref<Font> fromBytes = Font::FromBytes(bytes, "hei");
    EXPECT_EQ(fromBytes->Name(), "hei");
    EXPECT_EQ(Get(*fromFile, "国", 30, FontStyle::Bold).maxX, Get(*fromBytes, "国", 30, FontStyle::Bold).maxX);
    bytes.resize(1000);
    EXPECT_THROW(Font::FromBytes(bytes, "cut"), ParseError);
    EXPECT_THROW(Font::FromBytes({}, "empty"), ParseError);
}

TEST_F(FontTest, StoredGlyphsServeEverySizeAndStyle) {
    Glyph a;
    a.character = 'a';
    a.maxY = 9;
    a.advance = 7;
    Ref<Font> stored = Font::FromGlyphs("digits", nullptr, {a}, 12, 15);
    stored->Request("ab");
    Glyph glyph;
    EXPECT_TRUE(stored->GetGlyph('a', glyph, 33, FontStyle::Bold));
    EXPECT_EQ(glyph.advance, 7);
    EXPECT_FALSE(stored->GetGlyph('b', glyph));
    EXPECT_FALSE(stored->Dynamic());
    EXPECT_EQ(stored->LineHeight(), 15);
    // No ascent was passed in: the 9 is the maxY of the only glyph.
    EXPECT_EQ(stored->Ascent(), 9);
}

TEST_F(FontTest, ALineOfTextBecomesAMesh) {
    Ref<Mesh> mesh = Make<Mesh>();
    const float width = LayOutText(*mesh, *font, "T T", {100, 50}, 32, {1, 0, 0, 1});
    const Glyph t = Get(*font, "T"), space = Get(*font, " ");
    EXPECT_EQ(width, float(2 * t.advance + space.advance));
    // The space moves the pen but adds no corners, so two letters give 2 * 4 vertices and 2 * 6
    // indices.
    ASSERT_EQ(mesh->VertexCount(), 8);
    EXPECT_EQ(mesh->Triangles().size(), 12u);
    EXPECT_EQ(mesh->Positions()[0], (Vec3{100 + float(t.minX), 50, 0}));
    EXPECT_EQ(mesh->Positions()[6].y, 50 + float(t.maxY));
    EXPECT_EQ(mesh->Colors()[7], (Color{1, 0, 0, 1}));
    LayOutText(*mesh, *font, "", {});
    EXPECT_EQ(mesh->VertexCount(), 0);
}

}  // namespace
}  // namespace runtime
