#pragma once

#include "tests/support/AtlasMaker.h"
#include "ui/text/font/UIFont.h"

/// A bitmap font of size 20 with the printable ASCII characters, "中" and "文". Each glyph is 8 by 16 pixels, at the
/// offset (1, 2), and advances by 10; "V" moves 2 closer to an "A" before it. The symbol ":)" is 16 pixels wide and
/// high.
inline LightQz::UIFont* MakeFixedFont() {
    LightQz::BMFont table;
    table.SetcharSize(20);
    table.SetspriteName("glyphs");
    table.SettexWidth(64);
    table.SettexHeight(64);
    const auto add = [&](int character) {
        LightQz::BMGlyph& glyph = *table.GetGlyph(character, true);
        glyph.x = glyph.y = glyph.height = 16;
        glyph.width = 8;
        glyph.offsetX = 1;
        glyph.offsetY = 2;
        glyph.advance = 10;
    };
    for (int character = ' '; character <= '~'; ++character) {
        add(character);
    }
    add(u'中');
    add(u'文');
    table.GetGlyph('V')->SetKerning('A', -2);

    auto* font = runtime::Node::Create("glyphs")->Add<LightQz::UIFont>();
    font->SetbmFont(std::move(table));
    font->Setatlas(MakeAtlas({MakeSpriteData("glyphs", {0, 0, 64, 64}), MakeSpriteData("smile", {64, 0, 16, 16})}));
    font->AddSymbol(":)", "smile");
    return font;
}
