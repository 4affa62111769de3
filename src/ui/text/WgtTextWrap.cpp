#include <algorithm>

#include "runtime/core/Text.h"
#include "ui/text/TextUnit.h"

namespace LightQz {
namespace {

/// One run of wrapping. It scans the text and copies each word to `WgtText::outString` once its line is known.
class TextWrapper {
public:
    /// With a colour stack, each line closes and opens its colour tags.
    TextWrapper(std::u16string_view text, int lineLimit, bool keepCharCount, bool useEllipsis, ColorList* colors)
        : m_text(text),
          m_lineLimit(lineLimit),
          m_keepCharCount(keepCharCount),
          m_useEllipsis(useEllipsis),
          m_colors(colors) {}

    /// Returns whether all of the text fits without breaking a word.
    bool Run() {
        OpenColors();
        while (m_position < std::ssize(m_text) && Step()) {
        }
        CopyUpTo(m_position);
        CloseColor();
        return !m_brokeWord &&
               (m_position == std::ssize(m_text) || m_lineCount <= std::min(WgtText::maxLines, m_lineLimit));
    }

private:
    /// Handles what stands at the scan position. Returns false when there is no room for more.
    bool Step() {
        const char16_t ch = m_text[m_position];
        m_eastern = m_eastern || ch > 0x2FFF;
        if (ch == '\n') {
            if (OnLastLine()) {
                return false;
            }
            CopyUpTo(++m_position);
            BeginLine();
            return true;
        }
        if (ch == '[' && PassTag()) {
            return true;
        }
        const TextUnit unit(m_text, m_position, m_prev);
        const bool isSpace = WgtText::IsSpace(ch);
        if (!unit.TakesRoom() && !isSpace) {
            ++m_position;
            return true;
        }
        m_remaining -= unit.WidthWithSpacing();
        if (isSpace && !m_eastern && m_start < m_position) {
            CopyUpTo(OnLastLine() && m_remaining <= 0 ? m_position : m_position + 1);
            m_start = m_position + 1;
            m_lineIsEmpty = false;
        }
        if (m_remaining < 0 && runtime::RoundToInt(m_remaining) < 0) [[unlikely]] {
            return Overflow(unit, isSpace);
        }
        m_position += unit.length;
        m_prev = unit.asPrev;
        return true;
    }

    bool PassTag() {
        if (m_colors == nullptr) {
            return SkipTag(m_text, m_position);
        }
        // The tag is copied at once, so that a word which moves to the next line does not push its colour again.
        WgtText::pindex = m_position;
        if (!WgtText::encoding || !WgtText::ParseSymbolDetail(m_text, m_colors)) {
            return false;
        }
        m_position = WgtText::pindex;
        CopyUpTo(m_position);
        return true;
    }

    /// Handles a unit that does not fit on its line. Returns false when there is no room for more.
    bool Overflow(const TextUnit& unit, bool isSpace) {
        if (!m_lineIsEmpty && !OnLastLine()) {
            m_position = m_start;  // The pending word is scanned again on the next line.
            BreakLine();
            return true;
        }
        if (OnLastLine() && m_useEllipsis && m_position > 1 && EndWithEllipsis(m_remaining + unit.WidthWithSpacing())) {
            ++m_lineCount;
            return false;
        }
        m_brokeWord = m_brokeWord || !(isSpace || m_eastern);
        CopyUpTo(CharacterStart(m_position));
        CloseColor();
        if (OnLastLine()) {
            m_start = m_position;
            ++m_lineCount;
            return false;
        }
        BreakLine();
        if (isSpace) {
            m_start = m_position + 1;
        } else {
            m_remaining -= unit.WidthWithSpacing();
        }
        m_position += unit.length;
        return true;
    }

    /// Takes characters back until an ellipsis fits in the room that is free. Returns false if it cannot fit.
    bool EndWithEllipsis(float room) {
        const float needed = 3 * WgtText::GetGlyphWidth('.', '.');
        int end = m_position;
        std::size_t alreadyCopied = 0;
        for (; room < needed && end > 1; --end) {
            // A space that ended the line exactly was not copied.
            const bool wasLeftOut = room == 0 && WgtText::IsSpace(m_text[end - 1]);
            alreadyCopied += end <= m_start && !wasLeftOut ? 1 : 0;
            room += WgtText::GetGlyphWidth(m_text[end - 1], m_text[end - 2]);
        }
        if (room < needed || needed >= static_cast<float>(WgtText::regionWidth)) {
            return false;
        }
        m_out.resize(m_out.size() - std::min(alreadyCopied, m_out.size()));
        CopyUpTo(end);
        if (CharacterStart(end) != end && m_out.ends_with(m_text[end - 1])) {
            m_out.pop_back();
        }
        while (!m_out.empty() && WgtText::IsSpace(m_out.back())) {
            m_out.pop_back();
        }
        m_out += WgtText::s_strEllipsis;
        m_start = m_position = end;
        return true;
    }

    /// A line must not end between the halves of a surrogate pair.
    int CharacterStart(int index) const {
        return index > 0 && runtime::text::IsPairAt(m_text, index - 1) ? index - 1 : index;
    }

    bool OnLastLine() const { return m_lineCount == m_lineLimit; }

    void CopyUpTo(int end) {
        if (m_start < end) {
            m_out.append(m_text.data() + m_start, end - m_start);
            m_start = end;
        }
    }

    void BreakLine() {
        // The break must be written even if it adds a character, or the colour tags would be closed inside a word.
        if (m_keepCharCount && m_colors == nullptr) {
            WgtText::ReplaceSpaceWithNewline(m_out);
        } else {
            WgtText::EndLine(m_out);
        }
        BeginLine();
    }

    void BeginLine() {
        for (std::size_t i = 0; m_colors != nullptr && i < m_colors->size(); ++i) {
            m_out.insert(m_out.size() - 1, u"[-]");
        }
        OpenColors();
        ++m_lineCount;
        m_remaining = static_cast<float>(WgtText::regionWidth);
        m_prev = 0;
        m_lineIsEmpty = true;
    }

    void OpenColors() {
        for (std::size_t i = 0; m_colors != nullptr && i < m_colors->size(); ++i) {
            m_out += runtime::text::ToUtf16("[" + WgtText::EncodeColor((*m_colors)[i]) + "]");
        }
    }

    void CloseColor() {
        if (m_colors != nullptr) {
            m_out += u"[-]";
        }
    }

    const std::u16string_view m_text;
    const int m_lineLimit;
    const bool m_keepCharCount, m_useEllipsis;
    ColorList* const m_colors;
    std::u16string& m_out = WgtText::outString;

    int m_position = 0;
    /// The first character that is not yet copied.
    int m_start = 0;
    int m_prev = 0;
    int m_lineCount = 1;
    float m_remaining = static_cast<float>(WgtText::regionWidth);
    /// Whether the line has no complete word yet.
    bool m_lineIsEmpty = true;
    /// From the first eastern character on, a line may break anywhere.
    bool m_eastern = false;
    bool m_brokeWord = false;
};

}  // namespace

bool WgtText::ReplaceSpaceWithNewline(std::u16string& builder) {
    if (builder.size() < 2 || !IsSpace(builder.back())) {
        return false;
    }
    builder.back() = '\n';
    return true;
}

void WgtText::EndLine(std::u16string& builder) {
    if (!ReplaceSpaceWithNewline(builder)) {
        builder += '\n';
    }
}

bool WgtText::WrapTextEllipsis(std::u16string_view text, bool keepCharCount, bool wrapLineColors, bool useEllipsis) {
    outString.clear();
    if (regionWidth < 1 || regionHeight < 1 || finalLineHeight < 1) {
        return false;
    }
    const float linesThatFit = static_cast<float>(regionHeight) / finalLineHeight;
    const auto linesAllowed = static_cast<float>(maxLines > 0 ? maxLines : kUnlimited);
    const int lineLimit = runtime::ToInt(std::min(linesThatFit, linesAllowed) + 0.01f);
    if (lineLimit == 0) {
        return false;
    }
    text = SpaceIfEmpty(text);
    Prepare(text);
    pstyle = {};
    pHasUrlLabel = false;
    mColors.assign(1, tint);
    return TextWrapper(text, lineLimit, keepCharCount, useEllipsis, useSymbols && wrapLineColors ? &mColors : nullptr)
        .Run();
}

}  // namespace LightQz
