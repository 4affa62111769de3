/*
 * Compares names exactly, case included, with a font's main and further names.
 */
#include "ui/language/FontData.h"

#include <algorithm>

namespace LightQz {

bool FontData::CheckName(const std::string& name) const {
    return fontName == name || std::find(fontNames.begin(), fontNames.end(), name) != fontNames.end();
}

}  // namespace LightQz
