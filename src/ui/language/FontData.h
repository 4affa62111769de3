#pragma once

#include <string>
#include <vector>

#include "runtime/text/Font.h"

namespace LightQz {

/// One pre-rendered font of a font resource. `CustomFontLoader` reads it, and the resource builds a font from it.
struct FontData {
    bool CheckSize(int size) const { return fontSize == size; }
    bool CheckName(const std::string& name) const;
    bool CheckFont(const std::string& name, int size) const { return CheckSize(size) && CheckName(name); }

    std::string fontName;
    /// Further names of the font.
    std::vector<std::string> fontNames;
    int fontSize = 0;
    std::string texName;
    /// The name and the metrics of each glyph.
    std::vector<std::string> vName;
    std::vector<runtime::Glyph> vInfo;
    /// All fonts of a resource share it.
    runtime::Ref<runtime::Texture2D> tex;
};

/// Characters that the engine facade renders into a dynamic font's texture at engine start.
struct FontConfigData {
    void CacheFont(runtime::Font& font) const { font.Request(chars, fontSize); }

    std::string fontName;
    std::vector<std::string> fontNames;
    int fontSize = 0;
    std::string chars;
};

}  // namespace LightQz
