#pragma once

#include <array>
#include <span>
#include <string_view>

#include "ui/text/WgtText.h"

namespace LightQz {

/// One run of `WgtText::Print`: the pen, the current colours and the lists that receive the vertices. The other print
/// operations of `WgtText` derive from it, and replace how tags, glyphs and lines become colours and vertices.
class GlyphPrinter {
public:
    using Color = runtime::Color;
    using Vec2 = runtime::Vec2;

    GlyphPrinter(VertexList& verts, UvList* uvs, ColorList* cols, ColorList& colorStack, bool multiplyColor);
    virtual ~GlyphPrinter() = default;

    void Print(std::u16string_view text);

protected:
    struct PrintedQuad {
        /// The first vertex and the one opposite to it.
        Vec2 v0, v1;
        /// Moves the edge at `v1.y` to the right, and the other one to the left.
        float slant;
        std::array<Vec2, 4> uv;
        /// The colours of the edges at `v0.y` and `v1.y`.
        Color color0, color1;
    };
    struct PrintedVertex {
        Vec2 position, uv;
        Color color;
    };

    /// Applies the tag at the index and returns its length, or 0 if there is none.
    virtual int ReadMarkup(std::u16string_view text, int index);
    virtual void AddSymbol(const PrintedQuad& quad) { AddQuad(quad); }
    /// The corners are relative to the pen.
    virtual void PrintGlyph(const GlyphInfo& glyph, Vec2 v0, Vec2 v1);
    /// Prints the underline or strike-through from the pen to `endX`. It stretches the middle column of a dash glyph.
    virtual void PrintLine(const GlyphInfo& dash, float endX);

    /// Returns the glyph at the pen in the current style and the current colour, without the gradient.
    PrintedQuad GlyphQuad(const GlyphInfo& glyph, Vec2 v0, Vec2 v1) const;
    std::array<Vec2, 4> TextureCorners(const GlyphInfo& glyph) const;
    std::array<Vec2, 4> MiddleColumnOf(const GlyphInfo& glyph) const;
    static bool IsPacked(const GlyphInfo& glyph) { return glyph.channel != 0 && glyph.channel != 15; }
    static Color Faded(Color color, float factor) { return {color.r, color.g, color.b, color.a * factor}; }
    /// Multiplies the alpha by the last alpha tag and by all colours of the stack but the two topmost.
    Color WithTagAlphas(Color color) const;
    /// Returns 1 for the top of the line and 0 for its bottom. y is relative to the line.
    static float GradientFactor(float y);
    Color GradientAt(float y) const { return runtime::Lerp(m_gradientBottom, m_gradientTop, GradientFactor(y)); }

    // The styled forms add bold text once for each bold offset.
    void AddQuad(const PrintedQuad& quad);
    void AddStyledQuad(const PrintedQuad& quad);
    void AddVertices(std::span<const PrintedVertex> vertices, Vec2 offset = {});
    void AddStyledVertices(std::span<const PrintedVertex> vertices);
    /// The number of vertices so far, including those that the list held before.
    std::size_t VertexCount() const { return m_verts.size() + m_batchSize; }

    ColorList& m_colorStack;
    MarkupStyle& m_style = WgtText::pstyle;
    const bool m_multiplyColor;
    Color m_color = WgtText::tint;
    Color m_gradientBottom, m_gradientTop;
    /// The pen. y grows downwards.
    float m_x = 0, m_y = 0;
    /// The number of vertices that justified alignment moves together.
    int m_groupSize = 4;
    /// Whether the pen stops at a whole pixel after a subscript or superscript.
    bool m_roundsScriptPen = true;

private:
    void SetGradient(Color bottom, Color top, float alphaFactor);
    void EndLine();
    /// Starts a new line if this width does not fit. Returns false if it does not fit on an empty line.
    bool MakeRoom(float width);
    // These return false if the printing must stop.
    bool PrintSymbol(const BMSymbol& symbol);
    bool PrintCharacter(char16_t ch);
    Color PackedColor(int channel) const;
    /// Appends the collected vertices to the lists, which is much faster than appending each quad on its own.
    void Flush();

    VertexList& m_verts;
    UvList* const m_uvs;
    ColorList* const m_cols;
    std::size_t m_batchSize = 0;

    bool m_isBitmap = false;
    /// These map the pixels of a bitmap font's glyph image to texture coordinates.
    Vec2 m_uvOrigin, m_uvPerPixel;
    int m_prev = 0;
    int m_lineStart = static_cast<int>(m_verts.size());
};

}  // namespace LightQz
