#pragma once

#include <string>
#include <vector>

#include "tests/support/Bytes.h"
#include "tests/support/TokenWriter.h"

// Atlases and fonts in the token-stream format, written from the file layout.

/// The record of a UI font with the glyph "A", whose image is the sprite "glyphs", and the symbol ":)".
struct UIFontRecord {
    int atlasId = -1, fontId = -1;
    /// The number of nested replacement fonts. The character size of each is one higher.
    int replacements = 0;
    int charSize = 20;

    Bytes Write() const {
        Bytes out;
        out.Float(0, 0, 1, 1).Int(charSize, 15, 32, 32).Text("glyphs");
        out.Int(1).Int('A', 1, 2, 10, 12, 3, 4, 11, 15).Int(2, 'V', -2);
        out.Int(atlasId).Byte(replacements > 0);
        if (replacements > 0) {
            out.Add(UIFontRecord{-1, -1, replacements - 1, charSize + 1}.Write());
        }
        return out.Int(1).Text(":)").Text("smile").Int(24, fontId, 0);
    }
};

/// The record of a sprite in an atlas section.
inline Bytes SpriteRecord(std::string_view name, int x, int y, int width, int height) {
    Bytes out;
    out.Text("LightQz.CommonSystem.UICommon.Internal.UISpriteData").Int(5).Text("name").Int(525).Text(name);
    return out.Text("x")
        .Int(522, x)
        .Text("y")
        .Int(522, y)
        .Text("width")
        .Int(522, width)
        .Text("height")
        .Int(522, height);
}

/// One pre-rendered font with the glyph "A". The glyph's advance is the size of the font.
inline Bytes PrerenderedFont(std::string_view name, int size, bool flipped = false) {
    Bytes out;
    out.Text(name).Int(size).Text("sheet").Int(1).Text("Family").Int(1).Text("A");
    return out.Int('A', 0, size, 1, 9, 7, 8, 6, 1, -3).Byte(flipped).Float(0.25f, 0.5f, 0.75f, 1, 9, 9, 9, 9);
}
