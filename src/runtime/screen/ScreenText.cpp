/*
 * Lays out a text with colour tags as a mesh of letter quads, and keeps that mesh until something
 * it depends on changes. `GetDrawable` compares the current values with those of the last layout
 * and calls `LayOut` if they differ or the font has changed. `LayOut` reads the tags into coloured
 * letters, fetches their glyphs, breaks them into lines and places the quads. Layout happens in
 * screen pixels, not canvas units, and the matrix of the drawable undoes the canvas scale.
 */
#include "runtime/screen/ScreenText.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/text/TextMesh.h"

namespace runtime {

static const Described<ScreenText> describedScreenText;

namespace {

struct Letter {
    char16_t character = 0;
    Color color;
    Glyph glyph;  // empty when the font has none
};

struct Line {
    std::size_t begin = 0, end = 0;  // of its letters
    int32_t width = 0;               // without the spaces at its end
};

/// From "5bba5b" or "5bba5bff"; without alpha it keeps that of the text.
std::optional<Color> ReadColor(std::string_view digits, float alpha) {
    // The digits are checked first, because `std::stoi` throws on text that is not a number and
    // accepts signs and spaces. "5bba5b" gives 91 / 255, 186 / 255 and 91 / 255.
    if ((digits.size() != 6 && digits.size() != 8) ||
        digits.find_first_not_of("0123456789abcdefABCDEF") != std::string_view::npos) {
        return std::nullopt;
    }
    const auto part = [digits](std::size_t at) {
        return float(std::stoi(std::string(digits.substr(at, 2)), nullptr, 16)) / 255;
    };
    return Color{part(0), part(2), part(4), digits.size() == 8 ? part(6) : alpha};
}

/// The text without its colour tags. Malformed tags stay as text.
std::vector<Letter> ReadMarkup(std::string_view text, Color color) {
    constexpr std::string_view kBegin = "<color=#", kEnd = "</color>";
    std::vector<Letter> letters;
    // A stack of the open tags with the text's own colour at the bottom. That one is never popped,
    // so an end tag without a beginning stays as text.
    std::vector<Color> colors{color};
    while (!text.empty()) {
        if (text.starts_with(kEnd) && colors.size() > 1) {
            colors.pop_back();
            text.remove_prefix(kEnd.size());
            continue;
        }
        if (text.starts_with(kBegin)) {
            const std::size_t end = text.find('>');
            const auto inner = ReadColor(text.substr(kBegin.size(), end - kBegin.size()), color.a);
            // Without a '>' the digits would run to the end of the text, so the tag is refused
            // even if they form a colour.
            if (inner && end != text.npos) {
                colors.push_back(*inner);
                text.remove_prefix(end + 1);
                continue;
            }
        }
        // The search starts at 1, so a '<' that begins no valid tag is taken as text and the loop
        // always advances.
        const std::size_t next = std::min(text.find('<', 1), text.size());
        for (const char16_t character : text::ToUtf16(text.substr(0, next))) {
            letters.push_back({character, colors.back(), {}});
        }
        text.remove_prefix(next);
    }
    return letters;
}

/// Words stay whole; Chinese breaks anywhere, but no line starts with a mark that closes or ends with one that opens.
bool MayBreak(char16_t before, char16_t after) {
    constexpr std::u16string_view kClosing = u"，。、；：？！）》」』】”’…％,.;:?!)]}%", kOpening = u"（《「『【“‘([{";
    constexpr char16_t kFirstWide = 0x2E80;
    if (before == ' ') {
        return true;
    }
    return (before >= kFirstWide || after >= kFirstWide) && kClosing.find(after) == kClosing.npos &&
           kOpening.find(before) == kOpening.npos;
}

// Fills each line with as many letters as fit, then goes back to the last place where a break is
// allowed. With letters and spaces 10 wide and a limit of 40, "ab cd" overflows at 'd'; the line
// closes after the space with a width of 20, and the next one starts at 'c'.
std::vector<Line> BreakLines(const std::vector<Letter>& letters, int32_t widest) {
    std::vector<Line> lines;
    Line line;
    Line atBreak;       // The line up to its last possible break.
    int32_t width = 0;  // with the spaces at its end
    const auto close = [&](const Line& closed, std::size_t next) {
        // Stored before the reset, because `closed` may refer to `line` itself.
        lines.push_back(closed);
        line = atBreak = {next, next, 0};
        width = 0;
    };
    for (std::size_t i = 0; i < letters.size();) {
        const Letter& letter = letters[i];
        if (letter.character == '\n') {
            // The line break belongs to neither line. A text that ends with one gets an empty last
            // line.
            close(line, ++i);
            continue;
        }
        if (i > line.begin && MayBreak(letters[i - 1].character, letter.character)) {
            atBreak = line;
            atBreak.end = i;
        }
        // Spaces may run past the edge and never start a new line. A line takes at least one
        // letter however narrow the limit is, without which the loop would not end.
        if (letter.character != ' ' && width + letter.glyph.advance > widest && i > line.begin) {
            const Line closed = atBreak.end > line.begin ? atBreak : line;  // a word that is longer than the line
            // Reading resumes at the break, so the letters after it are measured again as part of
            // the new line.
            i = closed.end;
            close(closed, i);
            continue;
        }
        width += letter.glyph.advance;
        line.end = ++i;
        if (letter.character != ' ') {
            line.width = width;
        }
    }
    lines.push_back(line);
    return lines;
}

}  // namespace

ScreenPart::Drawable ScreenText::GetDrawable(const Placement& placement) {
    if (text.empty()) {
        // Without a mesh, `ScreenPass::Draw` skips it.
        return {};
    }
    // The text is laid out in whole pixels, so that the letters stay sharp.
    Font* used = font ? font.Get() : ScreenPass::SystemFont();
    const int32_t pixels = std::max(RoundHalfUp(float(fontSize) * placement.scale), 1);
    const Rect area{placement.area.x * placement.scale, placement.area.y * placement.scale,
                    placement.area.width * placement.scale, placement.area.height * placement.scale};
    // The tint is not compared, since it is applied when drawing. Pressing a button therefore does
    // not lay out its text again.
    if (stale_ || layout_.text != text || layout_.font != used || layout_.fontSize != pixels || layout_.area != area ||
        layout_.align != align || layout_.color != color) {
        layout_ = {text, used, pixels, area, align, color};
        // Cleared before the layout, so that a font change reported during it marks the text as
        // stale again for the next draw.
        stale_ = false;
        LayOut();
    }

    Drawable drawable;
    drawable.mesh = mesh_.Get();
    drawable.material = ScreenPass::TextMaterial();
    drawable.texture = used->Material()->MainTexture();
    drawable.color = placement.tint;
    // The mesh is in pixels already, but the placement scales canvas units up to pixels. At a
    // scale of 1.5 the factor 1 / 1.5 cancels that out.
    drawable.world = placement.world * Trs({}, kNoRotation, {1 / placement.scale, 1 / placement.scale, 1});
    // Moves the origin to a whole pixel, like the letters within the mesh.
    drawable.world.m[12] = std::round(drawable.world.m[12]);
    drawable.world.m[13] = std::round(drawable.world.m[13]);
    return drawable;
}

void ScreenText::LayOut() {
    std::vector<Letter> letters = ReadMarkup(layout_.text, layout_.color);
    std::u16string characters;
    for (const Letter& letter : letters) {
        characters += letter.character;
    }
    Font& font = *layout_.font;
    // The whole text is requested before the first glyph is read, so no request comes between two
    // reads.
    font.Request(text::ToUtf8(characters), layout_.fontSize);
    for (Letter& letter : letters) {
        font.GetGlyph(letter.character, letter.glyph, layout_.fontSize);
    }

    const Rect& area = layout_.area;
    // Rounded up, so that an area of 99.5 pixels still holds a line of 100.
    const std::vector<Line> lines = BreakLines(letters, ToInt(std::ceil(area.width)));
    const auto lineHeight = float(font.LineHeight(layout_.fontSize));
    const float height = lineHeight * float(lines.size());
    Vec2 pen;
    // Finds the top of the block, then the first baseline below it. For an area from -50 to 50,
    // two lines of 20 and an alignment of 0.5, the top is -50 + 30 + 40 = 20; an ascent of 15 puts
    // the baseline at 5.
    pen.y =
        std::round(area.y + (area.height - height) * layout_.align.y + height) - float(font.Ascent(layout_.fontSize));
    GlyphQuads quads;
    for (const Line& line : lines) {
        // Alignment divides the free space. The width leaves out spaces at the end, so lines
        // aligned to the right end at their last visible letter.
        pen.x = std::round(area.x + (area.width - float(line.width)) * layout_.align.x);
        for (std::size_t i = line.begin; i < line.end; ++i) {
            quads.Add(letters[i].glyph, pen, letters[i].color);
            pen.x += float(letters[i].glyph.advance);
        }
        pen.y -= lineHeight;
    }
    if (!mesh_) {
        mesh_ = Make<Mesh>();
    }
    quads.MoveTo(*mesh_);
}

void ScreenText::OnEnable() {
    stale_ = true;  // the font may have been rebuilt meanwhile
    Font::Rebuilt().Add(Bind<&ScreenText::OnFontChanged>(this));
    Font::Collecting().Add(Bind<&ScreenText::OnFontChanged>(this));
}

// The handlers hold a plain pointer to this text, so both have to be removed with the same binding
// that added them.
void ScreenText::OnDisable() {
    Font::Rebuilt().Remove(Bind<&ScreenText::OnFontChanged>(this));
    Font::Collecting().Remove(Bind<&ScreenText::OnFontChanged>(this));
}

// Texts are laid out when they are drawn, which is later in the frame, so they need not keep their glyphs.
void ScreenText::OnFontChanged(runtime::Font& font) {
    // Changes of other fonts are ignored, and a mark that is already set stays.
    stale_ = stale_ || layout_.font == &font;
}

void ScreenText::Describe(TypeInfo<ScreenText>& type) {
    type.Name("NativeEngine.ScreenText")
        .Base<ScreenPart>()
        .Field("text", &ScreenText::text)
        .Field("font", &ScreenText::font)
        .Field("fontSize", &ScreenText::fontSize)
        .Field("align", &ScreenText::align);
}

}  // namespace runtime
