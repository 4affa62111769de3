#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "ui/text/TextUnit.h"

namespace LightQz {
namespace {

/// Writes the quads of a caret and of a selection while a text is scanned line by line.
class SelectionPrinter {
public:
    SelectionPrinter(int start, int end, VertexList* caret, VertexList* highlight)
        : m_caretIndex(end),
          m_first(std::min(start, end)),
          m_last(std::max(start, end)),
          m_caret(caret),
          m_highlight(highlight) {}

    void Print(std::u16string_view text) {
        int prev = 0, p = 0;
        while (p < std::ssize(text)) {
            if (p >= m_caretIndex) {
                PlaceCaret();
            }
            if (text[p] < ' ') {
                if (text[p] == '\n') {
                    EndLine(IsSelected(p));
                }
                prev = 0;
                ++p;
                continue;
            }
            if (SkipTag(text, p)) {
                continue;
            }
            const TextUnit unit(text, p, prev);
            if (unit.width != 0) {
                if (ExceedsRegion(m_x + unit.WidthWithSpacing())) {
                    if (m_x == 0) {
                        EndHighlight();
                        return;
                    }
                    EndLine(IsSelected(p));
                }
                AddCharacter(unit, IsSelected(p));
                prev = unit.asPrev;
            }
            p += unit.length;
        }
        PlaceCaret();
        EndLine(m_first < p && p == m_last);
    }

private:
    bool IsSelected(int index) const { return m_first <= index && index < m_last; }

    // A quad is a left edge followed by a right edge.
    void AddLeftEdge(VertexList& verts, float x) const {
        verts.insert(verts.end(), {{x, -m_y - m_height, 0}, {x, -m_y, 0}});
    }
    void AddRightEdge(VertexList& verts, float x) const {
        verts.insert(verts.end(), {{x, -m_y, 0}, {x, -m_y - m_height, 0}});
    }

    void PlaceCaret() {
        if (m_caret != nullptr && !std::exchange(m_caretSet, true)) {
            AddLeftEdge(*m_caret, m_x - 1);
            AddRightEdge(*m_caret, m_x + 1);
        }
    }

    void AddCharacter(const TextUnit& unit, bool selected) {
        if (!selected) {
            EndHighlight();
        } else if (m_highlight != nullptr && !std::exchange(m_highlighting, true)) {
            AddLeftEdge(*m_highlight, m_x);
        }
        m_lastRight = m_x + unit.width;
        m_x += unit.WidthWithSpacing();
    }

    /// Returns whether a highlight was running.
    bool EndHighlight() {
        if (m_highlighting) {
            AddRightEdge(*m_highlight, m_lastRight);
        }
        return std::exchange(m_highlighting, false);
    }

    /// A selected line end without a running highlight gets a narrow mark.
    void EndLine(bool selected) {
        if (m_caret != nullptr) {
            AlignLine(*m_caret, m_caretLineStart, m_x, 4);
        }
        if (m_highlight != nullptr) {
            if (!EndHighlight() && selected) {
                AddLeftEdge(*m_highlight, m_x);
                AddRightEdge(*m_highlight, m_x + 2);
            }
            AlignLine(*m_highlight, m_highlightLineStart, m_x, 4);
        }
        m_x = 0;
        m_y += WgtText::finalLineHeight;
    }

    const int m_caretIndex, m_first, m_last;
    VertexList* const m_caret;
    VertexList* const m_highlight;
    const float m_height = static_cast<float>(WgtText::fontSize) * WgtText::fontScale;
    int m_caretLineStart = m_caret != nullptr ? static_cast<int>(m_caret->size()) : 0;
    int m_highlightLineStart = m_highlight != nullptr ? static_cast<int>(m_highlight->size()) : 0;
    float m_x = 0, m_y = 0, m_lastRight = 0;
    bool m_caretSet = false, m_highlighting = false;
};

/// Appends either a box for each character (`exact`) or a point for each caret position.
void PrintCharacterPositions(std::u16string_view text, bool exact, VertexList& verts, std::vector<int>& indices) {
    text = SpaceIfEmpty(text);
    WgtText::Prepare(text);
    const float height = static_cast<float>(WgtText::fontSize) * WgtText::fontScale;
    int lineStart = static_cast<int>(verts.size());
    float x = 0, y = 0;
    const auto endLine = [&] {
        AlignLine(verts, lineStart, x, exact ? 2 : 1);
        x = 0;
        y += WgtText::finalLineHeight;
    };
    const auto addPoint = [&](int index) {
        if (!exact) {
            verts.push_back({x, -y - height * 0.5f, 0});
            indices.push_back(index);
        }
    };

    addPoint(0);
    for (int p = 0, prev = 0; p < std::ssize(text);) {
        if (text[p] < ' ') {
            if (text[p] == '\n') {
                endLine();
                addPoint(p + 1);
            }
            prev = 0;
            ++p;
            continue;
        }
        if (SkipTag(text, p)) {
            if (WgtText::pIsSpeEndFlag) {
                addPoint(p);
            }
            continue;
        }
        const TextUnit unit(text, p, prev);
        if (!unit.TakesRoom()) {
            ++p;
            continue;
        }
        const float width = unit.WidthWithSpacing();
        if (ExceedsRegion(x + width)) {
            if (x == 0) {
                return;
            }
            endLine();
            if (exact) {
                prev = 0;  // The character is measured again without kerning.
                continue;
            }
        }
        if (exact) {
            verts.insert(verts.end(), {{x, -y - height, 0}, {x + width, -y, 0}});
            indices.push_back(p);
        }
        x += width;
        addPoint(p + 1);
        p += unit.length;
        prev = unit.asPrev;
    }
    endLine();
}

}  // namespace

void WgtText::PrintApproximateCharacterPositions(std::u16string_view text, VertexList& verts,
                                                 std::vector<int>& indices) {
    PrintCharacterPositions(text, false, verts, indices);
}

void WgtText::PrintExactCharacterPositions(std::u16string_view text, VertexList& verts, std::vector<int>& indices) {
    PrintCharacterPositions(text, true, verts, indices);
}

int WgtText::GetApproximateCharacterIndex(const VertexList& verts, const std::vector<int>& indices, runtime::Vec2 pos) {
    constexpr float kFar = std::numeric_limits<float>::max();
    std::pair best{kFar, kFar};
    std::size_t nearest = 0;
    for (std::size_t i = 0; i < verts.size(); ++i) {
        const std::pair distance{std::abs(pos.y - verts[i].y), std::abs(pos.x - verts[i].x)};
        if (distance <= best) {
            best = distance;
            nearest = i;
        }
    }
    return nearest < indices.size() ? indices[nearest] : 0;
}

int WgtText::GetExactCharacterIndex(const VertexList& verts, const std::vector<int>& indices, runtime::Vec2 pos) {
    for (std::size_t i = 0; i < indices.size(); ++i) {
        const runtime::Vec3 &low = verts.at(2 * i), &high = verts.at(2 * i + 1);
        if (low.x <= pos.x && pos.x <= high.x && low.y <= pos.y && pos.y <= high.y) {
            return indices[i];
        }
    }
    return -1;
}

void WgtText::PrintCaretAndSelection(std::u16string_view text, int start, int end, VertexList* caret,
                                     VertexList* highlight) {
    text = SpaceIfEmpty(text);
    Prepare(text);
    SelectionPrinter(start, end, caret, highlight).Print(text);
}

}  // namespace LightQz
