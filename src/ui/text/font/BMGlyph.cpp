/*
 * Looks up and sets the kerning of one glyph, trims its rectangle and reads it from a stream.
 * Kerning is a flat list in which a character code is followed by its amount, so the methods walk
 * it in steps of two.
 */
#include "ui/text/font/BMGlyph.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace LightQz {

static const runtime::Described<BMGlyph> describedBMGlyph;

// A `previousChar` of 0 means no previous character and gives 0 at once. With the list 65, -1, 86,
// -2, the character 86 gives -2.
int BMGlyph::GetKerning(int previousChar) const {
    for (std::size_t i = 0; previousChar != 0 && i + 1 < kerning.size(); i += 2) {
        if (kerning[i] == previousChar) {
            return kerning[i + 1];
        }
    }
    return 0;
}

void BMGlyph::SetKerning(int previousChar, int amount) {
    for (std::size_t i = 0; i + 1 < kerning.size(); i += 2) {
        if (kerning[i] == previousChar) {
            kerning[i + 1] = amount;
            return;
        }
    }
    kerning.push_back(previousChar);
    kerning.push_back(amount);
}

void BMGlyph::Trim(int xMin, int yMin, int xMax, int yMax) {
    // The values come from files, so they are added as doubles, which cannot overflow.
    const auto trim = [](int& start, int& length, int& offset, int min, int max) {
        // The end is fixed before the start moves, or the far edge would move too. With start 2,
        // length 10, offset 1 and bounds 5 to 9, the end is 9, the offset 4, the start 5 and the
        // length 4.
        const double end = std::min<double>(double(start) + length, max);
        if (start < min) {
            offset = runtime::ToInt(double(offset) + min - start);
            start = min;
        }
        length = runtime::ToInt(end - start);
    };
    trim(x, width, offsetX, xMin, xMax);
    trim(y, height, offsetY, yMin, yMax);
}

bool BMGlyph::UnSerializable(RuvoStream& stream) {
    // The order of this list is the order of the values in the stream.
    for (int* field : {&index, &x, &y, &width, &height, &offsetX, &offsetY, &advance, &channel}) {
        *field = stream.ReadInt();
    }
    kerning.resize(ReadCountOrZero(stream, RuvoStream::s_IntSize));
    for (int& value : kerning) {
        value = stream.ReadInt();
    }
    return true;
}

void BMGlyph::Describe(runtime::TypeInfo<BMGlyph>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.BMGlyph")
        .Field("index", &BMGlyph::index)
        .Field("x", &BMGlyph::x)
        .Field("y", &BMGlyph::y)
        .Field("width", &BMGlyph::width)
        .Field("height", &BMGlyph::height)
        .Field("offsetX", &BMGlyph::offsetX)
        .Field("offsetY", &BMGlyph::offsetY)
        .Field("advance", &BMGlyph::advance)
        .Field("channel", &BMGlyph::channel)
        .Field("kerning", &BMGlyph::kerning);
}

}  // namespace LightQz
