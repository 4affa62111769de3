#pragma once

#include <string_view>

#include "runtime/core/Numbers.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/BMSymbol.h"

namespace LightQz {

/// The glyph or symbol at one position of a text, measured with the settings of `WgtText`. The engine's operations step
/// through a text with it.
struct TextUnit {
    TextUnit(std::u16string_view text, int index, int prev) {
        const BMSymbol* symbol = SymbolAt(text, index);
        if (symbol == nullptr) [[likely]] {
            width = WgtText::GetGlyphWidth(text[index], prev);
            asPrev = text[index];
        } else {
            width = WgtText::fontScale * static_cast<float>(symbol->advance());
            length = symbol->length();
            isSymbol = true;
        }
    }

    static const BMSymbol* SymbolAt(std::u16string_view text, int index) {
        const bool mayBeSymbol = WgtText::useSymbols && WgtText::bUseBmpUIFont;
        return mayBeSymbol ? WgtText::GetSymbol(text, index, static_cast<int>(text.size())) : nullptr;
    }

    /// False for a character without a glyph.
    bool TakesRoom() const { return isSymbol || width != 0; }
    float WidthWithSpacing() const { return width + WgtText::finalSpacingX; }

    float width;
    /// The number of characters.
    int length = 1;
    /// What counts as the previous character for the kerning of the next one.
    int asPrev = 0;
    bool isSymbol = false;
};

/// Whether a pen position, rounded to whole pixels, lies beyond the region of `WgtText`.
inline bool ExceedsRegion(float x) {
    return x > static_cast<float>(WgtText::regionWidth) && runtime::RoundToInt(x) > WgtText::regionWidth;
}

/// Whether markup is on and a tag starts at the index. If so, the index is moved behind the tag.
inline bool SkipTag(std::u16string_view text, int& index) {
    if (text[index] != '[' || !WgtText::encoding || !WgtText::ParseSymbol(text, index)) {
        return false;
    }
    index = WgtText::pindex;
    return true;
}

/// Aligns the line that starts at `lineStart` and ends at the pen position x. The next line starts behind it.
inline void AlignLine(VertexList& verts, int& lineStart, float x, int elements) {
    WgtText::Align(verts, lineStart, x - WgtText::finalSpacingX, elements);
    lineStart = static_cast<int>(verts.size());
}

/// Layout treats an empty text as one space, so that it has a line and a caret position.
inline std::u16string_view SpaceIfEmpty(std::u16string_view text) {
    return text.empty() ? u" " : text;
}

}  // namespace LightQz
