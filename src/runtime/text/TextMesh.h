#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/graphics/Mesh.h"
#include "runtime/text/Font.h"

namespace runtime {

/// Collects glyphs as quads for a text mesh. One pixel of the font is one unit.
class GlyphQuads {
public:
    /// Adds a quad for the glyph with the pen on the baseline. An empty glyph adds nothing.
    void Add(const Glyph& glyph, Vec2 pen, Color color);
    /// Replaces the content of the mesh with the quads.
    void MoveTo(Mesh& mesh);

private:
    std::vector<Vec3> positions_;
    std::vector<Vec2> uvs_;
    std::vector<Color> colors_;
    std::vector<uint32_t> triangles_;
};

/// Replaces the content of the mesh with one line of text and returns its width. The baseline starts at `position`, y
/// points up, and one pixel of the font is one unit. Draw the mesh with the font's material, and call this again after
/// `Font::Rebuilt`.
float LayOutText(Mesh& mesh, Font& font, std::string_view text, Vec2 position, int32_t size = 0, Color color = kWhite,
                 FontStyle style = FontStyle::Normal);

}  // namespace runtime
