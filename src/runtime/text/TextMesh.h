#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/graphics/Mesh.h"
#include "runtime/text/Font.h"

namespace runtime {

/// Collects characters as quads for a mesh, a pixel of the font being one unit.
class GlyphQuads {
public:
    /// With the pen on the baseline; what draws nothing adds nothing.
    void Add(const Glyph& glyph, Vec2 pen, Color color);
    /// In place of what the mesh held.
    void MoveTo(Mesh& mesh);

private:
    std::vector<Vec3> positions_;
    std::vector<Vec2> uvs_;
    std::vector<Color> colors_;
    std::vector<uint32_t> triangles_;
};

/// Lays one line of text into the mesh, in place of what it held: a quad for each character, with the pen's start on
/// the baseline at `position`, x to the right, y up, a pixel of the font being one unit. Draw it with the font's
/// material, and lay it again after `Font::Rebuilt`. Returns the width.
float LayOutText(Mesh& mesh, Font& font, std::string_view text, Vec2 position, int32_t size = 0, Color color = kWhite,
                 FontStyle style = FontStyle::Normal);

}  // namespace runtime
