#include <algorithm>
#include <span>

#include "runtime/core/Text.h"
#include "ui/text/TextUnit.h"

namespace LightQz {
namespace {

void MoveLine(std::span<runtime::Vec3> line, float x) {
    for (runtime::Vec3& vertex : line) {
        vertex.x += x;
    }
}

/// Moves the characters apart without changing their widths. The first one stays.
void JustifyLine(std::span<runtime::Vec3> line, float scale, int elements) {
    const int count = static_cast<int>(line.size()) / elements;
    const int firstRight = elements / 2;
    for (int k = 1; k < count; ++k) {
        const std::span<runtime::Vec3> character = line.subspan(k * elements, elements);
        const float x0 = character[0].x, x1 = character[firstRight].x, width = x1 - x0;
        const float progress = static_cast<float>(k) * (1 / static_cast<float>(count - 1));
        const int left = runtime::RoundToInt(runtime::Lerp(x0 * scale, x1 * scale - width, progress));
        const int right = runtime::RoundToInt(runtime::Lerp(x0 * scale + width, x1 * scale, progress));
        for (int i = 0; i < elements; ++i) {
            // A group of six is a quad, followed by a left and a right corner.
            const bool isLeft = elements == 6 ? i < 2 || i == 4 : i == 0 || i < firstRight;
            character[i].x = static_cast<float>(isLeft ? left : right);
        }
    }
}

}  // namespace

void WgtText::Align(VertexList& verts, int indexOffset, float printedWidth, int elements) {
    using enum UIEnum::eAlignment;
    const std::span<runtime::Vec3> line = std::span(verts).subspan(indexOffset);
    const auto width = static_cast<float>(rectWidth);
    const float room = width - printedWidth;
    if (room < 0) {
        return;
    }
    if (alignment == eA_Right) {
        MoveLine(line, room);
    } else if (alignment == eA_Center) {
        // The extra half pixel keeps the glyphs on whole pixels.
        const bool parityDiffers = ((runtime::RoundToInt(room) ^ rectWidth) & 1) != 0;
        MoveLine(line, room * 0.5f + (parityDiffers ? 0.5f * fontScale : 0));
    } else if (alignment == eA_Justified && printedWidth >= width * 0.65f && room >= 2) {
        JustifyLine(line, width / printedWidth, elements);
    }
}

runtime::Vec2 WgtText::CalculatePrintedSize(std::u16string_view text) {
    if (text.empty()) {
        return {};
    }
    if (encoding && text.find('[') != text.npos) {
        static std::u16string stripped;
        StripSymbols(text, stripped);
        text = stripped;
    }
    Prepare(text);
    float x = 0, y = 0, maxX = 0;
    int prev = 0;
    for (int p = 0; p < std::ssize(text); ++p) {
        if (text[p] < ' ') {
            if (text[p] == '\n') {
                maxX = std::max(maxX, x);
                x = 0;
                y += finalLineHeight;
            }
            continue;
        }
        const TextUnit unit(text, p, prev);
        if (!unit.TakesRoom()) {
            continue;
        }
        if (ExceedsRegion(x + unit.WidthWithSpacing())) {
            maxX = x > maxX ? x - finalSpacingX : maxX;
            x = 0;
            y += finalLineHeight;
        }
        x += unit.WidthWithSpacing();
        p += unit.length - 1;
        prev = unit.asPrev;
    }
    return {x > maxX ? x - finalSpacingX : maxX, y + finalLineHeight};
}

int WgtText::OffsetToFit(std::u16string_view text, bool skipMarkup) {
    if (text.empty() || regionWidth < 1) {
        return 0;
    }
    struct Entry {
        float width;
        bool startsPair;
    };
    static std::vector<Entry> entries;
    entries.clear();
    Prepare(text);
    int prev = 0;
    for (int p = 0; p < std::ssize(text);) {
        if (skipMarkup && SkipTag(text, p)) {
            continue;
        }
        const TextUnit unit(text, p, prev);
        // The first half of a surrogate pair has no width, but it counts in the offset.
        const bool startsPair = !unit.isSymbol && runtime::text::IsPairAt(text, p);
        if (unit.TakesRoom() || startsPair) {
            entries.push_back({unit.TakesRoom() ? unit.WidthWithSpacing() : 0, startsPair});
            entries.insert(entries.end(), unit.length - 1, {0, false});
        }
        p += unit.length;
        prev = unit.asPrev;
    }

    auto remaining = static_cast<float>(regionWidth);
    int offset = static_cast<int>(entries.size());
    while (offset > 0 && (remaining > 0 || (remaining == 0 && entries[offset - 1].startsPair))) {
        remaining -= entries[--offset].width;
    }
    return remaining < 0 ? offset + 1 : offset;
}

std::u16string WgtText::GetEndOfLineThatFits(std::u16string_view text) {
    return std::u16string(text.substr(CalculateOffsetToFit(text)));
}

std::u16string WgtText::SubstringLinkCalculateOffset(std::u16string_view text, int startIndex, int length) {
    std::u16string result;
    int count = 0;
    for (int p = 0; p < std::ssize(text);) {
        if (ParseSymbol(text, p)) {
            result.append(text, p, pindex - p);
            p = pindex;
            continue;
        }
        const BMSymbol* symbol = TextUnit::SymbolAt(text, p);
        const int unitLength = symbol != nullptr ? symbol->length() : 1;
        if (count < int64_t{startIndex} + length) {
            count += unitLength;
            if (count > startIndex) {
                result.append(text, p, unitLength);
            }
        }
        p += unitLength;
    }
    return result;
}

}  // namespace LightQz
