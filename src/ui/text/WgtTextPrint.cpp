// The print operations of WgtText, and the printers of the complex label and the effect label.

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"
#include "ui/text/GlyphPrinter.h"

namespace LightQz {
namespace {

/// Prints a gradient of three colours. Each glyph, symbol and line is six vertices: the lower quad, and then the two
/// further corners of the upper quad.
class SixVertexPrinter final : public GlyphPrinter {
public:
    // Six vertices make two quads that share their middle edge, so the colour can change along it.
    // Without `multiplyColor` the gradient is tinted with white, which leaves its colours as they
    // are.
    SixVertexPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, bool multiplyColor)
        : GlyphPrinter(verts, uvs, cols, colorStack, multiplyColor) {
        m_groupSize = 6;
        TintGradient(multiplyColor ? WgtText::tint : runtime::kWhite);
    }

private:
    /// A horizontal edge of the six vertices.
    struct Row {
        float left, right, y;
        Vec2 leftUv, rightUv;
        Color color;
    };

    // Vertices 0 to 3 join the first and middle rows. Vertices 4 and 5 are the ends of the last
    // row, and that quad takes its other two corners from vertices 1 and 2.
    static std::array<PrintedVertex, 6> Join(const Row& first, const Row& middle, const Row& last) {
        const auto left = [](const Row& row) { return PrintedVertex{{row.left, row.y}, row.leftUv, row.color}; };
        const auto right = [](const Row& row) { return PrintedVertex{{row.right, row.y}, row.rightUv, row.color}; };
        return {left(first), left(middle), right(middle), right(first), left(last), right(last)};
    }

    /// Returns the rows at `v0.y`, in the middle and at `v1.y`. `split` is 0 at `v1.y` and 1 at `v0.y`.
    static std::array<Row, 3> Rows(const PrintedQuad& quad, float split) {
        const auto& [v0, v1, slant, uv, color0, color1] = quad;
        // The shift runs evenly from `-slant` at `v0.y` to `slant` at `v1.y`, so the slanted sides
        // stay straight. A split of 0.25 gives half the slant, and 0.5 gives none.
        const float shift = slant * (1 - 2 * split);
        return {Row{v0.x - slant, v1.x - slant, v0.y, uv[0], uv[3], color0},
                Row{v0.x + shift, v1.x + shift, v1.y + split * (v0.y - v1.y), uv[1] + (uv[0] - uv[1]) * split,
                    uv[2] + (uv[3] - uv[2]) * split, color0},
                Row{v0.x + slant, v1.x + slant, v1.y, uv[1], uv[2], color1}};
    }

    // Turns a height into the fraction that Rows expects. With `v0.y` = -20 and `v1.y` = -4, a `y`
    // of -8 gives (-8 + 4) / -16 = 0.25. A `y` outside the quad is clamped to its nearer edge, and
    // a quad without height gives 0 instead of a division by zero.
    static float SplitAt(const PrintedQuad& quad, float y) {
        const float height = quad.v0.y - quad.v1.y;
        return height != 0 ? (WgtText::ClampFloat(y, quad.v0.y, quad.v1.y) - quad.v1.y) / height : 0;
    }

    // Starts from the colours of WgtText each time, so the factors of successive tags do not pile
    // up.
    void TintGradient(Color factor) {
        m_gradientBottom = WgtText::gradientBottom * factor;
        m_gradientMiddle = WgtText::gradientMiddle * factor;
        m_gradientTop = WgtText::gradientTop * factor;
    }

    Color ColorAt(float factor) const {
        return WgtText::LerpFor3Color(m_gradientTop, m_gradientMiddle, m_gradientBottom, factor);
    }

    // Returns how many characters the tag takes, or 0 if there is no tag at `index`. The parser
    // works on the shared cursor `WgtText::pindex`, which must be set before the call and gives
    // the end of the tag after it.
    int ReadMarkup(std::u16string_view text, int index) override {
        WgtText::pindex = index;
        if (!WgtText::ParseSymbolDetail(text, &m_colorStack)) {
            return 0;
        }
        const Color tag = m_colorStack.back(), tint = WgtText::tint;
        m_color = WithTagAlphas(m_style.ignoreColor ? Faded(tag, tint.a) : m_multiplyColor ? tag * tint : tag);
        // A stack of more than one colour means that a tag is open. Once only the base colour is
        // left, the other branch brings the gradient back.
        if (!m_multiplyColor && m_colorStack.size() > 1) {
            m_gradientBottom = m_gradientMiddle = m_gradientTop = m_color;  // A colour tag replaces the gradient.
        } else {
            TintGradient(m_multiplyColor ? m_color : runtime::kWhite);
        }
        return WgtText::pindex - index;
    }

    void AddSymbol(const PrintedQuad& quad) override {
        const auto [first, middle, last] = Rows(quad, SplitAt(quad, (quad.v0.y - quad.v1.y) * 0.5f));
        AddVertices(Join(first, middle, last));
    }

    void PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) override {
        const PrintedQuad quad = GlyphQuad(glyph, v0, v1);
        // The split is aimed at half the scaled font size below the top of the line, so that
        // glyphs of different heights change colour at one level. With scale 1, size 20 and `m_y`
        // 30 this is -40. If the glyph does not reach that level, the split becomes 0 or 1 and one
        // of its two quads has no height.
        m_split = SplitAt(quad, -WgtText::fontScale * static_cast<float>(WgtText::fontSize) * 0.5f - m_y);
        auto [first, middle, last] = Rows(quad, m_split);
        // A bold glyph gets a middle row as wide as the whole slanted shape. With a slant of 0 the
        // row stays as it was.
        if (m_style.bold) {
            middle.left = quad.v0.x - quad.slant;
            middle.right = quad.v1.x + quad.slant;
        }
        // Packed glyphs keep the colours that GlyphQuad gave them.
        if (WgtText::gradient && !IsPacked(glyph)) {
            const float t0 = GradientFactor(v0.y), t1 = GradientFactor(v1.y);
            first.color = ColorAt(t0);
            // The middle row takes the gradient at its own height. With `t0` = 0.1, `t1` = 0.9 and
            // a split of 0.25, the factor is 0.9 - 0.25 * 0.8 = 0.7.
            middle.color = ColorAt(t1 + m_split * (t0 - t1));
            last.color = ColorAt(t1);
        }
        AddStyledVertices(Join(first, middle, last));
    }

    void PrintLine(const GlyphInfo& dash, float endX) override {
        // The extra offset is for an underline. A strike line stays at the height of the dash.
        const float top = dash.v0.y - m_y - (m_style.strike ? 0 : WgtText::offsetUnderLine);
        const Color color = Faded(m_color, WgtText::mBoldAlpha);
        // The slant is 0, so a line under or through italic text keeps straight ends.
        const PrintedQuad quad{{m_x, top}, {endX, top - WgtText::lineSizeHeight}, 0, MiddleColumnOf(dash), color,
                               color};
        auto [first, middle, last] = Rows(quad, m_split);
        const std::array<Vec2, 4> uv = TextureCorners(dash);
        // Both ends of the middle row read the same point, on the diagonal of the dash's texture
        // rectangle, so the texture does not vary along that row.
        middle.leftUv = middle.rightUv = uv[0] + (uv[2] - uv[0]) * m_split;
        if (WgtText::gradient) {
            // The factors use the heights of the dash without `m_y`, while its position subtracts
            // `m_y`. The gradient therefore starts afresh on each line of text.
            const float t0 = GradientFactor(dash.v0.y), t1 = GradientFactor(dash.v1.y);
            first.color = ColorAt(t0);
            // A dash that covers less than half of the gradient takes the mean factor: 0.4 and 0.5
            // give 0.45. A taller one shows the pure middle colour, at factor 0.5.
            middle.color = ColorAt(std::abs(t1 - t0) < 0.5f ? t0 + (t1 - t0) * 0.5f : 0.5f);
            last.color = ColorAt(t1);
            first.color.a = middle.color.a = last.color.a = WgtText::mBoldAlpha;
        }
        AddStyledVertices(Join(first, middle, last));
    }

    Color m_gradientMiddle;
    /// Where the last glyph was split. Its line is split at the same fraction.
    float m_split = 0;
};

/// Prints the quads of an effect label. The tint always multiplies, flat colours have 8 bits per channel, and a tag can
/// switch the gradient off.
class EffectPrinter : public GlyphPrinter {
public:
    // The flat colour is rounded, but the gradient is tinted with the unrounded tint. The style is
    // forced here too, so that text before the first tag already has it.
    EffectPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, ForcedStyle forced)
        : GlyphPrinter(verts, uvs, cols, colorStack, true), m_forced(forced) {
        m_roundsScriptPen = false;
        m_color = WgtText::Quantise(WgtText::tint);
        TintGradient(WgtText::tint);
        ForceStyle();
    }

protected:
    bool HasGradient() const { return WgtText::gradient && !m_style.ignoreGradient; }

    /// Returns the glyph without the gradient.
    PrintedQuad FlatQuad(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) const {
        PrintedQuad quad = GlyphQuad(glyph, v0, v1);
        // This mirrors the slant that the glyph already has, so upright glyphs are not affected.
        if (m_forced.bReverseItalic) {
            quad.slant = -quad.slant;
        }
        if (IsPacked(glyph)) {
            quad.color0 = quad.color1 = WgtText::Quantise(quad.color0);
        }
        return quad;
    }

    /// The colour that multiplies the gradient.
    Color m_gradientTint;

private:
    void TintGradient(Color factor) {
        // The factor is kept because SplitEffectPrinter has to tint its centre colour in the same
        // way.
        m_gradientTint = factor;
        m_gradientBottom = WgtText::gradientBottom * factor;
        m_gradientTop = WgtText::gradientTop * factor;
    }

    // Forcing can only add bold or italic. It is repeated after each tag, because parsing may have
    // changed the style.
    void ForceStyle() {
        m_style.bold = m_style.bold || m_forced.bBold;
        m_style.italic = m_style.italic || m_forced.bItalic;
    }

    int ReadMarkup(std::u16string_view text, int index) override {
        int end = index;
        if (!WgtText::ParseSymbol(text, end, &m_colorStack, WgtText::premultiply, m_style)) {
            return 0;
        }
        const Color tag = m_colorStack.back();
        const Color color = m_style.ignoreColor ? Faded(tag, WgtText::tint.a) : tag * WgtText::tint;
        // Only the flat colour is rounded and faded by `mAlpha`. The gradient gets the unrounded
        // colour through WithTagAlphas.
        m_color = WgtText::Quantise(Faded(color, WgtText::mAlpha));
        TintGradient(WithTagAlphas(color));
        ForceStyle();
        return end - index;
    }

    void PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) override {
        PrintedQuad quad = FlatQuad(glyph, v0, v1);
        if (HasGradient() && !IsPacked(glyph)) {
            quad.color0 = GradientAt(v0.y);
            quad.color1 = GradientAt(v1.y);
        }
        AddStyledQuad(quad);
    }

    void PrintLine(const GlyphInfo& dash, float endX) override {
        const auto colorAt = [this](float y) { return HasGradient() ? GradientAt(y) : m_color; };
        // The line has the full height of the dash. Its colours are taken at heights within the
        // line of text, before `m_y` is subtracted.
        AddStyledQuad({{m_x, dash.v0.y - m_y},
                       {endX, dash.v1.y - m_y},
                       0,
                       MiddleColumnOf(dash),
                       colorAt(dash.v0.y),
                       colorAt(dash.v1.y)});
    }

    const ForcedStyle m_forced;
};

/// Prints an effect label whose gradient has a middle colour. Each glyph is two quads, one for each half.
class SplitEffectPrinter final : public EffectPrinter {
public:
    SplitEffectPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, ForcedStyle forced,
                       Color centerColor, float centerPosition)
        : EffectPrinter(verts, uvs, cols, colorStack, forced),
          m_centerColor(centerColor),
          m_centerPosition(centerPosition) {}

    /// Justified alignment moves each quad on its own. This moves the second half of each glyph back to its first.
    void RejoinHalves(VertexList& verts) const {
        for (const std::size_t start : m_justifiedGlyphs) {
            // Vertices 0 and 5 were made as the same point, so their distance shows how far the
            // halves have drifted apart. If they are now at 12 and 15, vertices 4 to 7 move by -3.
            const float gap = verts[start].x - verts[start + 5].x;
            for (std::size_t i = start + 4; i < start + kGlyphSize; ++i) {
                verts[i].x += gap;
            }
        }
    }

private:
    static constexpr std::size_t kGlyphSize = 8;

    // The centre colour is tinted at each call, since a tag may have changed the tint. With the
    // centre at 0.25, a factor of 0.125 lies halfway from bottom to centre, and 0.625 gives (1 -
    // 0.625) / 0.75 = 0.5, halfway from top to centre.
    Color ColorAt(float factor) const {
        const float t = WgtText::ClampValue(factor);
        const Color center = m_centerColor * m_gradientTint;
        return t <= m_centerPosition ? runtime::Lerp(m_gradientBottom, center, t / m_centerPosition)
                                     : runtime::Lerp(m_gradientTop, center, (1 - t) / (1 - m_centerPosition));
    }

    void PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) override {
        const PrintedQuad quad = FlatQuad(glyph, v0, v1);
        // Without a gradient, all three rows have the first colour.
        Color color0 = quad.color0, middleColor = color0, color1 = color0;
        if (HasGradient() && !IsPacked(glyph)) {
            const float t0 = GradientFactor(v0.y), t1 = GradientFactor(v1.y);
            color0 = ColorAt(t0);
            middleColor = WgtText::Quantise(ColorAt((t0 + t1) * 0.5f));
            color1 = ColorAt(t1);
        }
        const std::array<Vec2, 4>& uv = quad.uv;
        const float left = quad.v0.x, right = quad.v1.x, y0 = quad.v0.y, y1 = quad.v1.y, slant = quad.slant;
        // This also holds for a glyph that is stored turned in its texture.
        const Vec2 halfUv = (uv[1] - uv[0]) * 0.5f;
        // The slants of the two outer rows are opposite and cancel halfway, so the middle row has
        // none.
        const PrintedVertex middleLeft{{left, y0 + (y1 - y0) * 0.5f}, uv[0] + halfUv, middleColor};
        const PrintedVertex middleRight{{right, middleLeft.position.y}, uv[3] + halfUv, middleColor};
        // The first four vertices are the half at `y1` and the last four the half at `y0`.
        // RejoinHalves depends on this order, with `middleLeft` at 0 and 5.
        const PrintedVertex halves[kGlyphSize] = {
            middleLeft,  {{left + slant, y1}, uv[1], color1}, {{right + slant, y1}, uv[2], color1},
            middleRight, {{left - slant, y0}, uv[0], color0}, middleLeft,
            middleRight, {{right - slant, y0}, uv[3], color0}};

        std::size_t start = VertexCount();
        AddStyledVertices(halves);
        if (WgtText::alignment == UIEnum::eAlignment::eA_Justified) {
            // The styles can add several copies of the glyph, and each copy needs its own entry.
            for (; start < VertexCount(); start += kGlyphSize) {
                m_justifiedGlyphs.push_back(start);
            }
        }
    }

    const Color m_centerColor;
    // The gradient factor at which the centre colour is reached in full.
    const float m_centerPosition;
    /// The first vertex of each glyph, if the text is justified.
    std::vector<std::size_t> m_justifiedGlyphs;
};

}  // namespace

void WgtText::Print(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols, bool multiplyColor) {
    GlyphPrinter(verts, uvs, cols, mColors, multiplyColor).Print(text);
}

void WgtText::PrintForGradient3(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                                bool multiplyColor) {
    SixVertexPrinter(verts, uvs, cols, mColors, multiplyColor).Print(text);
}

void WgtText::PrintTwoExt(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                          ForcedStyle forced) {
    EffectPrinter(verts, uvs, cols, mColors, forced).Print(text);
}

void WgtText::PrintThreeExt(std::u16string_view text, VertexList& verts, UvList* uvs, ColorList* cols,
                            runtime::Color vCenterColor, float fColorPos, ForcedStyle forced) {
    SplitEffectPrinter printer(verts, uvs, cols, mColors, forced, vCenterColor, fColorPos);
    printer.Print(text);
    printer.RejoinHalves(verts);
}

// Factor 0 gives the bottom colour, 0.5 the middle and 1 the top. A factor of 0.75 is halfway from
// middle to top.
runtime::Color WgtText::LerpFor3Color(runtime::Color top, runtime::Color middle, runtime::Color bottom, float factor) {
    return factor <= 0.5f ? runtime::Lerp(bottom, middle, factor * 2) : runtime::Lerp(middle, top, factor * 2 - 1);
}

// The bounds may come in either order: a value of 12 with bounds 10 and 2 gives 10.
float WgtText::ClampFloat(float value, float a, float b) {
    return std::min(std::max(value, std::min(a, b)), std::max(a, b));
}

// Rounds each channel to a multiple of 1/255. For example, 0.25 becomes 63.75, then 64, and so
// about 0.251.
runtime::Color WgtText::Quantise(runtime::Color c) {
    const auto channel = [](float value) {
        return static_cast<float>(runtime::RoundToInt(ClampValue(value) * 255)) / 255;
    };
    return {channel(c.r), channel(c.g), channel(c.b), channel(c.a)};
}

}  // namespace LightQz
