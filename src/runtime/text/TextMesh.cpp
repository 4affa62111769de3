/*
 * Turns a line of text into a mesh with one quad for each visible glyph. LayOutText moves a pen
 * along the baseline, and GlyphQuads collects the vertices and gives them to the mesh at the end.
 */
#include "runtime/text/TextMesh.h"

#include "runtime/core/Text.h"

namespace runtime {

void GlyphQuads::Add(const Glyph& glyph, Vec2 pen, Color color) {
    if (glyph.maxX <= glyph.minX) {
        return;
    }
    const float left = pen.x + float(glyph.minX), right = pen.x + float(glyph.maxX);
    const float bottom = pen.y + float(glyph.minY), top = pen.y + float(glyph.maxY);
    // Indices count from the first vertex of this quad. The second quad starts at 4 and gets the
    // triangles 4, 5, 6 and 4, 6, 7.
    const auto first = uint32_t(positions_.size());
    positions_.insert(positions_.end(), {{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}});
    uvs_.insert(uvs_.end(), {glyph.bottomLeft, glyph.topLeft, glyph.topRight, glyph.bottomRight});
    colors_.insert(colors_.end(), 4, color);
    triangles_.insert(triangles_.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void GlyphQuads::MoveTo(Mesh& mesh) {
    mesh.Clear();
    mesh.SetColors(std::move(colors_));
    mesh.SetUvs(0, uvs_);
    mesh.SetPositions(std::move(positions_));
    mesh.SetTriangles(std::move(triangles_));
}

float LayOutText(Mesh& mesh, Font& font, std::string_view text, Vec2 position, int32_t size, Color color,
                 FontStyle style) {
    font.Request(text, size, style);
    GlyphQuads quads;
    Vec2 pen = position;
    Glyph glyph;
    for (const char16_t unit : text::ToUtf16(text)) {
        // A unit without a glyph adds no quad and leaves the pen where it is.
        if (font.GetGlyph(unit, glyph, size, style)) {
            quads.Add(glyph, pen, color);
            pen.x += float(glyph.advance);
        }
    }
    quads.MoveTo(mesh);
    return pen.x - position.x;
}

}  // namespace runtime
