// Text with markup through measuring, wrapping, character positions and printing. The first eight bytes are settings.

#include "fuzz/Driver.h"
#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "tests/support/FixedFont.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

namespace {

using namespace LightQz;

/// Bytes below 16, except the line break, stand for tags and characters that random input would rarely form.
std::string ExpandMarkup(std::span<const uint8_t> bytes) {
    // The byte is the index into this table, so the bytes 1, 65, 0 become "[b]A[-]". The line feed
    // has to stay at index 10, its own code, to keep its meaning. Byte 7 leaves its tag open, and
    // the input must supply the address and the closing bracket.
    constexpr std::string_view kPieces[] = {"[-]",    "[b]", "[u]", "[s]", "[sub]", "[ff0000]", "[00ff0080]", "[url=",
                                            "[/url]", ":)",  "\n",  "中",  "😀",     "\u2009",   "http://",    " "};
    std::string text;
    for (const uint8_t byte : bytes) {
        if (byte < std::size(kPieces)) {
            text += kPieces[byte];
        } else {
            // Bytes from 16 up are copied unchanged, so the text may be invalid UTF-8.
            text += static_cast<char>(byte);
        }
    }
    return text;
}

/// A font of the runtime with stored glyphs, which spares the rasteriser.
runtime::Font* MakeStoredFont() {
    std::vector<runtime::Glyph> glyphs;
    for (const char16_t character : std::u16string_view(u" ).-_a口😀")) {
        runtime::Glyph& glyph = glyphs.emplace_back();
        glyph.character = character;
        // The view holds UTF-16 units, so the emoji takes two glyphs. Its first half, 0xD83D, gets
        // no width and the second carries it all: 0xDE00 % 7 is 6, which gives 11. The other
        // widths lie between 5 and 11 too.
        glyph.advance = glyph.maxX = glyph.maxY = character == 0xD83D ? 0 : 5 + character % 7;
    }
    return runtime::Font::FromGlyphs("stored", nullptr, std::move(glyphs), 20, 20);
}

void CheckMarkup(bool condition) {
    if (!condition) {
        __builtin_trap();
    }
}

// The two numbers serve as indices, offsets and coordinates and may be negative or beyond the
// text. A replacement character in the processed text is tolerated only if converting the whole
// input yields one as well.
void RunLabelOperations(UILabel& label, const std::string& text, int first, int second) {
    label.Settext(text);
    // Wrapping never splits a character.
    CheckMarkup(label.processedText().find("\uFFFD") == text.npos ||
                runtime::text::ToUtf16(text).find(u'\uFFFD') != text.npos);
    UIGeometry filled, caret, highlight;
    label.OnFill(filled.verts, filled.uvs, filled.cols);
    CheckMarkup(filled.verts.size() == filled.uvs.size() && filled.verts.size() == filled.cols.size());
    label.PrintOverlay(first, second, &caret, &highlight, {}, {});
    // The caret is at most one quad, while the highlight may have several or none.
    CheckMarkup(filled.verts.size() % 4 == 0 && caret.verts.size() <= 4 && highlight.verts.size() % 4 == 0);
    const runtime::Vec2 point{static_cast<float>(first), static_cast<float>(second)};
    label.GetUrlAtPositionVec2(point);
    label.GetCharacterIndexAtPositionVec2(point, false);
    label.GetOverUrlAtCharacterIndex(first);
    CheckMarkup(label.CalculateOffsetToFit(text) <= runtime::text::Length(text));

    label.UpdateWgtText();
    const std::u16string units = runtime::text::ToUtf16(text);
    WgtText::WrapTextEllipsis(units, (first & 1) != 0, true, (second & 1) != 0);
    WgtText::SubstringLinkCalculateOffset(units, first, second);
    WgtText::isbbCode(units, first, second);
    WgtText::StripSymbols(WgtText::ReplaceLinks(text));
}

const FuzzTarget fuzzMarkup("Markup", [](std::span<const uint8_t> bytes) {
    constexpr std::size_t kSettings = 8;
    // Exactly eight bytes are enough and give an empty text.
    if (bytes.size() < kSettings) {
        return;
    }
    static runtime::Ref<UIFont> bitmapFont;
    static runtime::Ref<runtime::Font> storedFont;
    // Both fonts are built for the first input that is long enough, and the static references keep
    // them for later ones.
    if (!bitmapFont || !storedFont) {
        bitmapFont = MakeFixedFont();
        storedFont = MakeStoredFont();
    }
    runtime::Node* node = runtime::Node::Create("label");
    UILabel& label = *node->Add<UILabel>();
    // Bits 0 to 5 of the first byte are switches and the top two hold the line limit, 0 to 3. Thus
    // 0x41 turns the markup off, as bit 0 is inverted, and allows one line.
    const auto flag = [&](int bit) { return (bytes[0] >> bit & 1) != 0; };
    label.SetsupportEncoding(!flag(0));
    label.SetoverflowEllipsis(flag(1));
    label.SetapplyGradient(flag(2));
    label.mMultiplyColor = flag(3);
    label.SetmaxLineCount(bytes[0] >> 6);
    label.SetDimensions(bytes[1], bytes[2]);
    label.SetfontSize(bytes[3] % 32);
    label.Setalignment(static_cast<UIEnum::eAlignment>(bytes[3] >> 5));
    // The low half of the byte gives -12 to 3 and the high half -8 to 7, so 0x5C means 0 across
    // and -3 down.
    label.SetspacingX(bytes[4] % 16 - 12);
    label.SetspacingY((bytes[4] >> 4) - 8);
    label.SetoverflowMethod(static_cast<UIEnum::eOverflow>(bytes[5] % 4));
    label.SeteffectStyle(static_cast<UIEnum::eEffect>(flag(5)));
    // The cast gives both branches a common type, as the two fonts are of different classes.
    label.SetambigiousFont(flag(4) ? static_cast<runtime::Object*>(storedFont.Get()) : bitmapFont.Get());

    RunLabelOperations(label, ExpandMarkup(bytes.subspan(kSettings)), static_cast<int8_t>(bytes[6]),
                       static_cast<int8_t>(bytes[7]));
    // WgtText keeps its settings outside the label, so they are reset before the next input.
    WgtText::Reset();
    runtime::Destroy(node);
    runtime::ObjectTable::Collect();
});

}  // namespace
