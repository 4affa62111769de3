#pragma once

#include <vector>

#include "ui/core/IUIScriptDataStruct.h"

namespace runtime {
template <class T>
class TypeInfo;
}

namespace LightQz {

/// One character of a bitmap font, as the text engine reads it. All values are pixels, with y counted downwards.
class BMGlyph : public IUIScriptDataStruct {
public:
    /// Returns the extra advance after that character, or 0.
    int GetKerning(int previousChar) const;
    void SetKerning(int previousChar, int amount);
    /// Cuts the glyph's rectangle to the bounds, and moves its offset so that the rest is drawn where it was.
    void Trim(int xMin, int yMin, int xMax, int yMax);

    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<BMGlyph>& type);

    /// The character code.
    int index = 0;
    /// The rectangle in the glyph image.
    int x = 0, y = 0, width = 0, height = 0;
    /// The offset of that rectangle from the pen position and from the top of the line.
    int offsetX = 0, offsetY = 0;
    int advance = 0;
    /// The mask of the colour channel that holds the glyph in a packed image.
    int channel = 0;
    /// Pairs of a previous character and an amount.
    std::vector<int> kerning;
};

}  // namespace LightQz
