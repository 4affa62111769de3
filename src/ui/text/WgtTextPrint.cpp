#include <algorithm>

#include "ui/text/TextUnit.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {
namespace {

/// Vertices that are not yet in the output lists.
struct VertexBatch {
    static constexpr std::size_t kSize = 256;

    std::array<runtime::Vec3, kSize> verts;
    std::array<runtime::Vec2, kSize> uvs;
    std::array<runtime::Color, kSize> cols;
};

/// One run of printing: the pen, the current colours and the lists that receive the quads.
class GlyphPrinter {
public:
    using Color = runtime::Color;
    using Vec2 = runtime::Vec2;

    GlyphPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, bool multiplyColor)
        : m_verts(verts), m_uvs(uvs), m_cols(cols), m_colorStack(colorStack), m_multiplyColor(multiplyColor) {
        const Color base = multiplyColor ? WgtText::tint : runtime::kWhite;
        SetGradient(base * WgtText::gradientBottom, base * WgtText::gradientTop, WgtText::tint.a);
        m_colorStack.assign(1, multiplyColor ? runtime::kWhite : WgtText::tint);
        if (UIFont* font = WgtText::bitmapFont.Get()) {
            const runtime::Rect area = font->uvRect();
            m_isBitmap = true;
            m_uvOrigin = {area.x, area.Top()};
            m_uvPerPixel = {area.width / static_cast<float>(font->texWidth()),
                            -area.height / static_cast<float>(font->texHeight())};
        }
    }

    void Print(std::u16string_view text) {
        for (int p = 0; p < std::ssize(text);) {
            const char16_t ch = text[p];
            int length = 1;
            if (ch == '\n') {
                EndLine();
                m_prev = 0;
            } else if (ch < ' ') {
                m_prev = ch;
            } else if (ch == '[' && ReadMarkup(text, p)) {
                length = WgtText::pindex - p;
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

private:
    static Color Faded(Color color, float factor) { return {color.r, color.g, color.b, color.a * factor}; }

    void SetGradient(Color bottom, Color top, float alphaFactor) {
        m_gradientBottom = Faded(bottom, alphaFactor);
        m_gradientTop = Faded(top, alphaFactor);
    }

    /// Applies the tag at the index, if there is one.
    bool ReadMarkup(std::u16string_view text, int index) {
        WgtText::pindex = index;
        if (!WgtText::encoding || !WgtText::ParseSymbolDetail(text, &m_colorStack)) {
            return false;
        }
        const Color tint = WgtText::tint;
        const bool tinted = m_multiplyColor && !m_style.ignoreColor;
        m_color = tinted ? m_colorStack.back() * tint : Faded(m_colorStack.back(), tint.a);
        m_color.a *= WgtText::mAlpha;
        for (std::size_t i = 0; i + 2 < m_colorStack.size(); ++i) {
            m_color.a *= m_colorStack[i].a;
        }
        if (m_multiplyColor) {
            SetGradient(WgtText::gradientBottom * m_color, WgtText::gradientTop * m_color, 1);
        } else if (m_colorStack.size() > 1) {
            SetGradient(m_color, m_color, tint.a);  // A colour tag replaces the gradient.
        } else {
            SetGradient(WgtText::gradientBottom, WgtText::gradientTop, tint.a);
        }
        return true;
    }

    void EndLine() {
        Flush();
        AlignLine(m_verts, m_lineStart, m_x, 4);
        m_x = 0;
        m_y += WgtText::finalLineHeight;
    }

    /// Starts a new line if this width does not fit. Returns false if it does not fit on an empty line.
    bool MakeRoom(float width) {
        if (ExceedsRegion(m_x + width)) [[unlikely]] {
            if (m_x == 0) {
                Flush();
                return false;
            }
            EndLine();
        }
        return true;
    }

    bool PrintSymbol(const BMSymbol& symbol) {
        const auto scaled = [](int pixels) { return static_cast<float>(pixels) * WgtText::fontScale; };
        if (!MakeRoom(scaled(symbol.advance()))) {
            return false;
        }
        const float left = m_x + scaled(symbol.offsetX()), top = -(m_y + scaled(symbol.offsetY()));
        const runtime::Rect uv = symbol.uvRect();
        const bool colored = WgtText::symbolStyle == UIEnum::eSymbolStyle::eColored;
        const Color color = colored ? m_color : Color{1, 1, 1, m_color.a};
        AddQuad({{left, top - scaled(symbol.height())},
                 {left + scaled(symbol.width()), top},
                 0,
                 CornersOf({uv.x, uv.y}, {uv.Right(), uv.Top()}),
                 color,
                 color});
        m_x += WgtText::finalSpacingX + scaled(symbol.advance());
        m_prev = 0;
        return true;
    }

    bool PrintCharacter(char16_t ch) {
        constexpr float kScriptScale = 0.75f, kSubscriptShift = -0.4f, kSuperscriptShift = 0.05f;
        const GlyphInfo* glyph = WgtText::GetGlyph(ch, m_prev);
        if (glyph == nullptr) {
            return true;
        }
        if (!MakeRoom(glyph->advance + std::min(WgtText::finalSpacingX, 0.0f))) {
            return false;
        }
        Vec2 v0 = glyph->v0, v1 = glyph->v1;
        const float advance = WgtText::finalSpacingX + glyph->advance;
        float nextX = m_x + advance;
        if (m_style.sub != MarkupStyle::Script::Normal) [[unlikely]] {
            const float shift = m_style.sub == MarkupStyle::Script::Sub ? kSubscriptShift : kSuperscriptShift;
            const Vec2 offset{0, shift * WgtText::fontScale * static_cast<float>(WgtText::fontSize)};
            v0 = v0 * kScriptScale + offset;
            v1 = v1 * kScriptScale + offset;
            nextX = static_cast<float>(runtime::RoundToInt(m_x + advance * kScriptScale));
        }
        const bool hasLine = m_style.underline || m_style.strike;
        if (hasLine || !WgtText::IsSpace(ch)) {
            PrintGlyph(*glyph, v0, v1);
        }
        if (hasLine) [[unlikely]] {
            PrintLine(ch, nextX);
        }
        m_x = nextX;
        m_prev = ch;
        return true;
    }

    void PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) {
        constexpr float kItalicSlant = 0.1f;
        const Vec2 pen{m_x, -m_y};
        PrintedQuad quad{pen + v0, pen + v1, m_style.italic ? kItalicSlant * (v1.y - v0.y) : 0, TextureCorners(glyph),
                         m_color,  m_color};
        if (glyph.channel != 0 && glyph.channel != 15) {
            quad.color0 = quad.color1 = PackedColor(glyph.channel);
        } else if (WgtText::gradient) {
            quad.color0 = GradientAt(v0.y);
            quad.color1 = GradientAt(v1.y);
        }
        AddStyledQuad(quad);
    }

    /// Prints the underline or strike-through from the pen to `endX`. It stretches the middle column of a dash glyph.
    void PrintLine(char16_t ch, float endX) {
        const GlyphInfo* dash = WgtText::GetGlyph(m_style.strike ? '-' : '_', ch);
        if (dash == nullptr) {
            return;
        }
        const float top =
            m_style.strike ? dash->v0.y - m_y : std::max(dash->v0.y, dash->v1.y) - m_y - WgtText::offsetUnderLine;
        const std::array<Vec2, 4> uv = TextureCorners(*dash);
        const float middle = (uv[0].x + uv[2].x) * 0.5f;
        const Color color = Faded(m_color, WgtText::mBoldAlpha);
        PrintedQuad quad{{m_x, top}, {endX, top - WgtText::lineSizeHeight},
                         0,          CornersOf({middle, uv[0].y}, {middle, uv[2].y}),
                         color,      color};
        if (WgtText::gradient) {
            quad.color0 = GradientAt(dash->v0.y);
            quad.color1 = GradientAt(dash->v1.y);
            quad.color0.a = quad.color1.a = WgtText::mBoldAlpha;
        }
        AddStyledQuad(quad);
    }

    static std::array<Vec2, 4> CornersOf(Vec2 first, Vec2 opposite) {
        return {first, Vec2{first.x, opposite.y}, opposite, Vec2{opposite.x, first.y}};
    }

    std::array<Vec2, 4> TextureCorners(const GlyphInfo& glyph) const {
        if (!m_isBitmap) {
            return {glyph.u0, glyph.u1, glyph.u2, glyph.u3};
        }
        return CornersOf(m_uvOrigin + Scale(glyph.u0, m_uvPerPixel), m_uvOrigin + Scale(glyph.u2, m_uvPerPixel));
    }

    /// The shader of packed fonts takes the colour from the lower half of each channel's range, and reads the glyph
    /// from the channel that is in the upper half.
    Color PackedColor(int channel) const {
        const auto mark = [channel](int mask) { return channel == mask ? 0.51f : 0.0f; };
        return m_color * 0.49f + Color{mark(4), mark(2), mark(1), mark(8)};
    }

    /// y is relative to the line, so each line has the whole gradient.
    Color GradientAt(float y) const {
        const float size = WgtText::pixelDensity * static_cast<float>(WgtText::finalSize);
        return runtime::Lerp(m_gradientBottom, m_gradientTop, (size + y / WgtText::fontScale) / size);
    }

    struct PrintedQuad {
        /// The first vertex and the one opposite to it.
        Vec2 v0, v1;
        /// Moves the edge at `v1.y` to the right, and the other one to the left.
        float slant;
        std::array<Vec2, 4> uv;
        /// The colours of the edges at `v0.y` and `v1.y`.
        Color color0, color1;
    };

    [[gnu::always_inline]] void AddStyledQuad(const PrintedQuad& quad) {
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

    [[gnu::always_inline]] void AddQuad(const PrintedQuad& quad) {
        if (m_batchSize == m_batch.verts.size()) [[unlikely]] {
            Flush();
        }
        runtime::Vec3* verts = &m_batch.verts[m_batchSize];
        verts[0] = {quad.v0.x - quad.slant, quad.v0.y, 0};
        verts[1] = {quad.v0.x + quad.slant, quad.v1.y, 0};
        verts[2] = {quad.v1.x + quad.slant, quad.v1.y, 0};
        verts[3] = {quad.v1.x - quad.slant, quad.v0.y, 0};
        std::ranges::copy(quad.uv, &m_batch.uvs[m_batchSize]);
        Color* cols = &m_batch.cols[m_batchSize];
        cols[0] = cols[3] = quad.color0;
        cols[1] = cols[2] = quad.color1;
        m_batchSize += 4;
    }

    /// Appends the collected quads to the lists, which is much faster than appending each on its own.
    void Flush() {
        m_verts.insert(m_verts.end(), m_batch.verts.begin(), m_batch.verts.begin() + m_batchSize);
        if (m_uvs != nullptr) {
            m_uvs->insert(m_uvs->end(), m_batch.uvs.begin(), m_batch.uvs.begin() + m_batchSize);
        }
        if (m_cols != nullptr) {
            m_cols->insert(m_cols->end(), m_batch.cols.begin(), m_batch.cols.begin() + m_batchSize);
        }
        m_batchSize = 0;
    }

    static inline VertexBatch m_batch;
    std::size_t m_batchSize = 0;

    VertexList& m_verts;
    UvList* const m_uvs;
    ColorList* const m_cols;
    ColorList& m_colorStack;
    const MarkupStyle& m_style = WgtText::pstyle;
    const bool m_multiplyColor;

    bool m_isBitmap = false;
    /// These map the pixels of a bitmap font's glyph image to texture coordinates.
    Vec2 m_uvOrigin, m_uvPerPixel;
    Color m_color = WgtText::tint;
    Color m_gradientBottom, m_gradientTop;
    /// The pen. y grows downwards.
    float m_x = 0, m_y = 0;
    int m_prev = 0;
    int m_lineStart = static_cast<int>(m_verts.size());
};

}  // namespace

void WgtText::Print(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols, bool multiplyColor) {
    mAlpha = 1;
    pstyle = {};
    pHasUrlLabel = false;
    Prepare(text);
    GlyphPrinter(verts, uvs, cols, mColors, multiplyColor).Print(text);
}

}  // namespace LightQz
