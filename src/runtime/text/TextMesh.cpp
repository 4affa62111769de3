#include "runtime/text/TextMesh.h"

#include "runtime/core/Text.h"

namespace runtime {

float LayText(Mesh& mesh, Font& font, std::string_view text, Vec2 position, int32_t size, Color color,
              FontStyle style) {
    font.Request(text, size, style);
    std::vector<Vec3> places;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;
    float pen = position.x;
    Glyph glyph;
    for (const char16_t unit : text::ToUtf16(text)) {
        if (!font.GetGlyph(unit, glyph, size, style)) {
            continue;
        }
        if (glyph.maxX > glyph.minX) {
            const float left = pen + float(glyph.minX), right = pen + float(glyph.maxX);
            const float bottom = position.y + float(glyph.minY), top = position.y + float(glyph.maxY);
            const uint32_t first = uint32_t(places.size());
            places.insert(places.end(), {{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}});
            uvs.insert(uvs.end(), {glyph.bottomLeft, glyph.topLeft, glyph.topRight, glyph.bottomRight});
            triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        }
        pen += float(glyph.advance);
    }
    mesh.Clear();
    mesh.SetColors(std::vector<Color>(places.size(), color));
    mesh.SetUvs(0, uvs);
    mesh.SetPositions(std::move(places));
    mesh.SetTriangles(std::move(triangles));
    return pen - position.x;
}

}  // namespace runtime
