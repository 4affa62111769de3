#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/graphics/Mesh.h"
#include "runtime/text/Font.h"

namespace runtime {

/// Lays one line of text into the mesh, in place of what it held: a quad for each character, with the pen's start on
/// the baseline at `position`, x to the right, y up, a pixel of the font being one unit. Draw it with the font's
/// material, and lay it again after `Font::Rebuilt`. Returns the width.
float LayText(Mesh& mesh, Font& font, std::string_view text, Vec2 position, int32_t size = 0, Color color = kWhite,
              FontStyle style = FontStyle::Normal);

}  // namespace runtime
