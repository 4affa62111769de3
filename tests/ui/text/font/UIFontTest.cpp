/*
 * Tests the font component that is read from a binary record and then linked to an atlas, a
 * material, a dynamic font or another font. ReadFont builds a font on a node named "digits", and
 * the tests change its links and check what it answers for glyphs, symbols, size and texture. Once
 * a font has a replacement, questions go along that chain, which is why cycles and nesting depth
 * are tested too.
 */
#include "ui/text/font/UIFont.h"

#include "kernel/core/EngineErrors.h"
#include "runtime/text/Font.h"
#include "tests/support/AtlasMaker.h"
#include "tests/support/FontWriter.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class UIFontTest : public SceneFixture {
protected:
    static UIFont* ReadFont(const UIFontRecord& record = {}) {
        UIFont* font = Node::Create("digits")->Add<UIFont>();
        RuvoStream stream = record.Write().Stream();
        font->UnSerializable(stream);
        // A remainder would mean that reader and record disagree about the layout.
        EXPECT_EQ(stream.GetRest(), 0u);
        return font;
    }
};

TEST_F(UIFontTest, APaddedGlyphImageTrimsTheGlyphs) {
    UIFont* font = ReadFont();
    EXPECT_EQ(font->defaultSize(), 20);
    EXPECT_EQ(font->bmFont()->GetGlyph('B'), nullptr);
    EXPECT_EQ(font->bmFont()->GetGlyph('A')->GetKerning('V'), -2);
    EXPECT_EQ(font->bmFont()->GetGlyph('A')->GetKerning('W'), 0);

    // The atlas has no sprite "glyphs", so the node's name is used. It has kept 6 by 8 pixels from (3, 4).
    font->Setatlas(MakeAtlas({MakeSpriteData("digits", {35, 68, 6, 8}, {}, {3, 20, 23, 4})}));
    EXPECT_EQ(font->uvRect(), (Rect{0.25f, 0.25f, 0.25f, 0.25f}));
    const BMGlyph& glyph = *font->bmFont()->GetGlyph('A');
    // The glyph is cut down to exactly the area that was kept.
    EXPECT_EQ((std::array{glyph.x, glyph.y, glyph.width, glyph.height, glyph.offsetX, glyph.offsetY}),
              (std::array{3, 4, 6, 8, 5, 6}));

    font->Setatlas(MakeAtlas({}));
    EXPECT_EQ(font->spriteName(), "");
    EXPECT_EQ(font->uvRect(), (Rect{0, 0, 1, 1}));
}

TEST_F(UIFontTest, TheFirstSymbolWithASpriteMatches) {
    UIFont* font = ReadFont();
    font->AddSymbol("笑:", "missing");
    font->AddSymbol("笑:)", "smile");
    font->AddSymbol(":))", "smile");
    // Without an atlas no symbol has a sprite, so nothing matches.
    EXPECT_EQ(font->MatchSymbol(u":)", 0, 2), nullptr);
    UIAtlas* atlas = MakeAtlas({MakeSpriteData("smile", {0, 0, 16, 16}, {}, {1, 0, 2, 0})});
    font->Setatlas(atlas);

    const std::u16string text = u"笑:))";
    // "笑:" comes first in the list but its sprite is not in the atlas, so the next entry wins.
    EXPECT_EQ(font->MatchSymbol(text, 0, 4)->length(), 3);
    // ":)" is found before the longer ":))", so order decides and not length.
    EXPECT_EQ(font->MatchSymbol(text, 1, 4)->sequence, ":)");
    // The advance includes the padding: 1 + 16 + 2.
    EXPECT_EQ(font->MatchSymbol(text, 1, 4)->advance(), 19);
    // The last argument is an end index, so just ":" is in range here.
    EXPECT_EQ(font->MatchSymbol(text, 1, 2), nullptr);
    EXPECT_EQ(font->MatchSymbol(text, 9, 99), nullptr);

    font->RenameSymbolBefore(":)", ")");
    atlas->Setreplacement(MakeAtlas({MakeSpriteData("smile", {0, 0, 30, 30})}));
    // The sprite now comes from the atlas's replacement, so a size remembered from the old one
    // would be wrong.
    EXPECT_EQ(font->MatchSymbol(text, 3, 4)->advance(), 30);
}

TEST_F(UIFontTest, AReplacementAnswersForTheFontWithoutFormingACycle) {
    UIFont *a = ReadFont(), *b = ReadFont(), *c = ReadFont({.charSize = 30});
    c->Setmaterial(MakeUIMaterial(nullptr, "Unlit/Premultiplied Colored"));
    a->Setreplacement(b);
    b->Setreplacement(c);
    EXPECT_EQ(a->defaultSize(), 30);
    EXPECT_TRUE(a->premultipliedAlpha());
    EXPECT_FALSE(a->isValid());

    c->Setreplacement(a);
    // Closing the ring cuts the link from b to c, so a lookup that starts at c comes to an end.
    EXPECT_EQ(b->replacement(), nullptr);
    EXPECT_EQ(c->bmFont(), nullptr);
    EXPECT_EQ(c->texWidth(), 1);
    EXPECT_EQ(c->defaultSize(), 24);
}

TEST_F(UIFontTest, ADynamicFontLendsItsTextureToTheMaterial) {
    UIFont *a = ReadFont(), *b = ReadFont();
    a->SetdynamicFont(Font::Load("DejaVu Sans"));
    b->SetdynamicFont(Font::Load("DejaVu Sans"));
    // Two separate components count as related when they use the same dynamic font.
    EXPECT_TRUE(UIFont::CheckIfRelated(a, b));
    EXPECT_EQ(a->material(), a->dynamicFont()->Material());
    a->Setmaterial(MakeUIMaterial(nullptr));
    // The material was made without a texture, so the one of the dynamic font is used.
    EXPECT_EQ(a->texture(), a->dynamicTexture());
    EXPECT_EQ(a->defaultSize(), 24);
}

TEST_F(UIFontTest, NestedFontsAreBoundedAndDestroyedWithTheirOwner) {
    UIFont* font = ReadFont({.replacements = 2});
    EXPECT_EQ(font->defaultSize(), 22);
    Destroy(&font->GetNode());
    // The nested fonts have to go with their owner, or they would still be found here.
    EXPECT_TRUE(Loaded<UIFont>().empty());
    EXPECT_THROW(ReadFont({.replacements = 33}), OutOfRanceError);
}

}  // namespace
