/*
 * Turns a text into textured, coloured quads. Print() walks the text: a tag changes the style and
 * the current colours, while a symbol or character becomes a quad at the pen, which then moves on.
 * Quads collect in a fixed batch that Flush() moves to the output lists. The settings come from
 * static members of WgtText and have to be in place before a printer is constructed, since the
 * constructor already reads the tint, the gradient and the bitmap font.
 */
#include "ui/text/GlyphPrinter.h"

#include <algorithm>

#include "ui/text/TextUnit.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {
namespace {

/// Vertices that are not yet in the output lists.
struct VertexBatch {
    // Room for 64 quads. The batch is shared but each printer counts its own vertices, so two
    // printers must not hold unflushed vertices at the same time.
    static constexpr std::size_t kSize = 256;

    std::array<runtime::Vec3, kSize> verts;
    std::array<runtime::Vec2, kSize> uvs;
    std::array<runtime::Color, kSize> cols;
} vertexBatch;

// The order matches the vertices of AddQuad(): the first corner, the one at the other y, the
// opposite corner, the one at the other x.
std::array<runtime::Vec2, 4> CornersOf(runtime::Vec2 first, runtime::Vec2 opposite) {
    return {first, runtime::Vec2{first.x, opposite.y}, opposite, runtime::Vec2{opposite.x, first.y}};
}

}  // namespace

GlyphPrinter::GlyphPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, bool multiplyColor)
    : m_colorStack(colorStack), m_multiplyColor(multiplyColor), m_verts(verts), m_uvs(uvs), m_cols(cols) {
    WgtText::mAlpha = 1;
    WgtText::pHasUrlLabel = false;
    m_style = {};
    const Color base = multiplyColor ? WgtText::tint : runtime::kWhite;
    SetGradient(base * WgtText::gradientBottom, base * WgtText::gradientTop, WgtText::tint.a);
    // ReadMarkup() can multiply the top of the stack by the tint if m_multiplyColor is set, so the
    // stack starts with white there. Otherwise the tint itself is the base colour.
    m_colorStack.assign(1, multiplyColor ? runtime::kWhite : WgtText::tint);
    if (UIFont* font = WgtText::bitmapFont.Get()) {
        const runtime::Rect area = font->uvRect();
        m_isBitmap = true;
        m_uvOrigin = {area.x, area.Top()};
        m_uvPerPixel = {area.width / static_cast<float>(font->texWidth()),
                        -area.height / static_cast<float>(font->texHeight())};
    }
}

// Walking through the text.

void GlyphPrinter::Print(std::u16string_view text) {
    WgtText::Prepare(text);
    for (int p = 0; p < std::ssize(text);) {
        const char16_t ch = text[p];
        int length = 1;
        if (ch == '\n') {
            EndLine();
            m_prev = 0;
        } else if (ch < ' ') {
            m_prev = ch;
        } else if (const int tagLength = ch == '[' && WgtText::encoding ? ReadMarkup(text, p) : 0) {
            // A tag is tried before a symbol, and a '[' that starts no tag is handled like other
            // text.
            length = tagLength;
        } else if (const BMSymbol* symbol = TextUnit::SymbolAt(text, p)) {
            if (!PrintSymbol(*symbol)) {
                return;
            }
            length = symbol->length();
        } else if (!PrintCharacter(ch)) {
            return;
        }
        p += length;
    }
    EndLine();
}

// The flush comes first, because AlignLine() works on the vertices in m_verts and takes its size
// as the start of the next line.
void GlyphPrinter::EndLine() {
    Flush();
    AlignLine(m_verts, m_lineStart, m_x, m_groupSize);
    m_x = 0;
    m_y += WgtText::finalLineHeight;
}

inline bool GlyphPrinter::MakeRoom(float width) {
    if (ExceedsRegion(m_x + width)) [[unlikely]] {
        // A new line would give no more room here. The flush is needed because Print() returns
        // without its final EndLine().
        if (m_x == 0) {
            Flush();
            return false;
        }
        EndLine();
    }
    return true;
}

bool GlyphPrinter::PrintSymbol(const BMSymbol& symbol) {
    const auto scaled = [](int pixels) { return static_cast<float>(pixels) * WgtText::fontScale; };
    if (!MakeRoom(scaled(symbol.advance()))) {
        return false;
    }
    const float left = m_x + scaled(symbol.offsetX()), top = -(m_y + scaled(symbol.offsetY()));
    const runtime::Rect uv = symbol.uvRect();
    const bool colored = WgtText::symbolStyle == UIEnum::eSymbolStyle::eColored;
    const Color color = colored ? m_color : Color{1, 1, 1, m_color.a};
    AddSymbol({{left, top - scaled(symbol.height())},
               {left + scaled(symbol.width()), top},
               0,
               CornersOf({uv.x, uv.y}, {uv.Right(), uv.Top()}),
               color,
               color});
    m_x += WgtText::finalSpacingX + scaled(symbol.advance());
    m_prev = 0;
    return true;
}

inline bool GlyphPrinter::PrintCharacter(char16_t ch) {
    constexpr float kScriptScale = 0.75f, kSubscriptShift = -0.4f, kSuperscriptShift = 0.05f;
    const GlyphInfo* glyph = WgtText::GetGlyph(ch, m_prev);
    // A character without a glyph is skipped: the pen and m_prev stay, and printing goes on.
    if (glyph == nullptr) {
        return true;
    }
    // Negative spacing counts towards the fit and positive spacing does not: an advance of 10
    // needs 8 with a spacing of -2, and 10 with a spacing of 2.
    if (!MakeRoom(glyph->advance + std::min(WgtText::finalSpacingX, 0.0f))) {
        return false;
    }
    Vec2 v0 = glyph->v0, v1 = glyph->v1;
    const float advance = WgtText::finalSpacingX + glyph->advance;
    float nextX = m_x + advance;
    if (m_style.sub != MarkupStyle::Script::Normal) [[unlikely]] {
        const float shift = m_style.sub == MarkupStyle::Script::Sub ? kSubscriptShift : kSuperscriptShift;
        // With a font size of 20 and a scale of 1, a subscript moves down by 8 and a superscript
        // up by 1.
        const Vec2 offset{0, shift * WgtText::fontScale * static_cast<float>(WgtText::fontSize)};
        v0 = v0 * kScriptScale + offset;
        v1 = v1 * kScriptScale + offset;
        nextX = m_x + advance * kScriptScale;
        if (m_roundsScriptPen) {
            nextX = static_cast<float>(runtime::RoundToInt(nextX));
        }
    }
    const bool hasLine = m_style.underline || m_style.strike;
    if (hasLine || !WgtText::IsSpace(ch)) {
        PrintGlyph(*glyph, v0, v1);
    }
    if (hasLine) [[unlikely]] {
        if (const GlyphInfo* dash = WgtText::GetGlyph(m_style.strike ? '-' : '_', ch)) {
            PrintLine(*dash, nextX);
        }
    }
    m_x = nextX;
    m_prev = ch;
    return true;
}

// Colours.

int GlyphPrinter::ReadMarkup(std::u16string_view text, int index) {
    // ParseSymbolDetail() starts at pindex and moves it behind the tag: a [b] at index 5 leaves 8,
    // so the length is 3.
    WgtText::pindex = index;
    if (!WgtText::ParseSymbolDetail(text, &m_colorStack)) {
        return 0;
    }
    const Color tint = WgtText::tint;
    const bool tinted = m_multiplyColor && !m_style.ignoreColor;
    m_color = WithTagAlphas(tinted ? m_colorStack.back() * tint : Faded(m_colorStack.back(), tint.a));
    if (m_multiplyColor) {
        // m_color already carries the tint's alpha, so the gradient is not faded again.
        SetGradient(WgtText::gradientBottom * m_color, WgtText::gradientTop * m_color, 1);
    } else if (m_colorStack.size() > 1) {
        SetGradient(m_color, m_color, tint.a);  // A colour tag replaces the gradient.
    } else {
        SetGradient(WgtText::gradientBottom, WgtText::gradientTop, tint.a);
    }
    return WgtText::pindex - index;
}

runtime::Color GlyphPrinter::WithTagAlphas(Color color) const {
    color.a *= WgtText::mAlpha;
    // Adding 2 to the index, not subtracting it from the unsigned size, keeps a stack of one entry
    // from wrapping around. With four entries the first two count.
    for (std::size_t i = 0; i + 2 < m_colorStack.size(); ++i) {
        color.a *= m_colorStack[i].a;
    }
    return color;
}

void GlyphPrinter::SetGradient(Color bottom, Color top, float alphaFactor) {
    m_gradientBottom = Faded(bottom, alphaFactor);
    m_gradientTop = Faded(top, alphaFactor);
}

float GlyphPrinter::GradientFactor(float y) {
    const float size = WgtText::pixelDensity * static_cast<float>(WgtText::finalSize);
    // With a size of 20 and a scale of 1, y = 0 gives 1, -5 gives 0.75 and -20 gives 0.
    return (size + y / WgtText::fontScale) / size;
}

/// The shader of packed fonts takes the colour from the lower half of each channel's range, and reads the glyph from
/// the channel that is in the upper half.
runtime::Color GlyphPrinter::PackedColor(int channel) const {
    const auto mark = [channel](int mask) { return channel == mask ? 0.51f : 0.0f; };
    // For channel 4, white becomes 1 in red and 0.49 elsewhere. Colours from 0 to 1 thus keep a
    // marked channel at 0.51 or more.
    return m_color * 0.49f + Color{mark(4), mark(2), mark(1), mark(8)};
}

// Glyphs and lines.

GlyphPrinter::PrintedQuad GlyphPrinter::GlyphQuad(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) const {
    constexpr float kItalicSlant = 0.1f;
    const Vec2 pen{m_x, -m_y};
    const Color color = IsPacked(glyph) ? PackedColor(glyph.channel) : m_color;
    std::array<Vec2, 4> uv = TextureCorners(glyph);
    if (glyph.border != Vec2{}) [[unlikely]] {
        // The quad and its texture area grow by the same fraction, so the glyph image keeps its
        // scale: a border of 0.1 adds 1 to each side of a width of 10.
        const Vec2 border = Scale(v1 - v0, glyph.border), uvBorder = Scale(uv[2] - uv[0], glyph.border);
        v0 -= border;
        v1 += border;
        uv = CornersOf(uv[0] - uvBorder, uv[2] + uvBorder);
    }
    // AddQuad() moves the two edges in opposite directions, so a height of 20 gives a slant of 2
    // and a total lean of 4.
    return {pen + v0, pen + v1, m_style.italic ? kItalicSlant * (v1.y - v0.y) : 0, uv, color, color};
}

[[gnu::flatten]] void GlyphPrinter::PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) {
    PrintedQuad quad = GlyphQuad(glyph, v0, v1);
    if (WgtText::gradient && !IsPacked(glyph)) {
        // v0 and v1 are relative to the line, as GradientAt() needs, while the corners of the quad
        // already include the pen. A packed glyph keeps its colour because that selects the
        // channel.
        quad.color0 = GradientAt(v0.y);
        quad.color1 = GradientAt(v1.y);
    }
    AddStyledQuad(quad);
}

void GlyphPrinter::PrintLine(const GlyphInfo& dash, float endX) {
    const float top =
        m_style.strike ? dash.v0.y - m_y : std::max(dash.v0.y, dash.v1.y) - m_y - WgtText::offsetUnderLine;
    const Color color = Faded(m_color, WgtText::mBoldAlpha);
    PrintedQuad quad{{m_x, top}, {endX, top - WgtText::lineSizeHeight}, 0, MiddleColumnOf(dash), color, color};
    if (WgtText::gradient) {
        quad.color0 = GradientAt(dash.v0.y);
        quad.color1 = GradientAt(dash.v1.y);
        quad.color0.a = quad.color1.a = WgtText::mBoldAlpha;
    }
    AddStyledQuad(quad);
}

std::array<runtime::Vec2, 4> GlyphPrinter::TextureCorners(const GlyphInfo& glyph) const {
    if (!m_isBitmap) {
        return {glyph.u0, glyph.u1, glyph.u2, glyph.u3};
    }
    // Pixel rows count down from the top of the area, hence the negative y factor. If the area is
    // a whole 256 by 256 texture, pixel (64, 32) becomes (0.25, 0.875).
    return CornersOf(m_uvOrigin + Scale(glyph.u0, m_uvPerPixel), m_uvOrigin + Scale(glyph.u2, m_uvPerPixel));
}

std::array<runtime::Vec2, 4> GlyphPrinter::MiddleColumnOf(const GlyphInfo& glyph) const {
    const std::array<Vec2, 4> uv = TextureCorners(glyph);
    const float middle = (uv[0].x + uv[2].x) * 0.5f;
    return CornersOf({middle, uv[0].y}, {middle, uv[2].y});
}

// Output.

void GlyphPrinter::AddStyledQuad(const PrintedQuad& quad) {
    if (!m_style.bold) [[likely]] {
        AddQuad(quad);
        return;
    }
    for (const Vec2 offset : WgtText::mBoldOffset) {
        PrintedQuad copy = quad;
        copy.v0 += offset;
        copy.v1 += offset;
        AddQuad(copy);
    }
}

void GlyphPrinter::AddQuad(const PrintedQuad& quad) {
    if (m_batchSize + 4 > VertexBatch::kSize) [[unlikely]] {
        Flush();
    }
    runtime::Vec3* verts = &vertexBatch.verts[m_batchSize];
    verts[0] = {quad.v0.x - quad.slant, quad.v0.y, 0};
    verts[1] = {quad.v0.x + quad.slant, quad.v1.y, 0};
    verts[2] = {quad.v1.x + quad.slant, quad.v1.y, 0};
    verts[3] = {quad.v1.x - quad.slant, quad.v0.y, 0};
    std::ranges::copy(quad.uv, &vertexBatch.uvs[m_batchSize]);
    Color* cols = &vertexBatch.cols[m_batchSize];
    cols[0] = cols[3] = quad.color0;
    cols[1] = cols[2] = quad.color1;
    m_batchSize += 4;
}

void GlyphPrinter::AddStyledVertices(std::span<const PrintedVertex> vertices) {
    if (!m_style.bold) {
        AddVertices(vertices);
        return;
    }
    for (const Vec2 offset : WgtText::mBoldOffset) {
        AddVertices(vertices, offset);
    }
}

void GlyphPrinter::AddVertices(std::span<const PrintedVertex> vertices, Vec2 offset) {
    // A flush makes room for kSize vertices, so one span must not be longer than that.
    if (m_batchSize + vertices.size() > VertexBatch::kSize) {
        Flush();
    }
    for (const PrintedVertex& vertex : vertices) {
        vertexBatch.verts[m_batchSize] = {vertex.position.x + offset.x, vertex.position.y + offset.y, 0};
        vertexBatch.uvs[m_batchSize] = vertex.uv;
        vertexBatch.cols[m_batchSize++] = vertex.color;
    }
}

[[gnu::noinline]] void GlyphPrinter::Flush() {
    const auto append = [this](auto* list, const auto& batch) {
        if (list != nullptr) {
            list->insert(list->end(), batch.begin(), batch.begin() + m_batchSize);
        }
    };
    append(&m_verts, vertexBatch.verts);
    append(m_uvs, vertexBatch.uvs);
    append(m_cols, vertexBatch.cols);
    // VertexCount() is the same before and after, because the vertices just move from the batch to
    // the list.
    m_batchSize = 0;
}

}  // namespace LightQz
