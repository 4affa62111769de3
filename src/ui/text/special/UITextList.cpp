/*
 * Keeps paragraphs in a history shared by node name, wraps them with the label's settings and
 * gives the label only the lines in view. `Add` and a change of the label's size lead to
 * `Rebuild`, which wraps what is out of date, numbers the lines and ends in `UpdateVisibleText`.
 * The scroll position is a share of the hidden lines, not a line number, so a list at 1 stays at
 * its newest line as paragraphs arrive. With a scroll bar, the position is written only in
 * `OnScrollBar`; without one, `SetscrollValue` writes it.
 */
#include "ui/text/special/UITextList.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "runtime/text/Font.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

namespace {

/// What decides how the text engine wraps a text.
struct WrapSettings {
    static WrapSettings Current() {
        // The values follow the order in which the members are declared, so a new setting needs
        // the same place in both lists.
        return {WgtText::bitmapFont,       WgtText::dynamicFont, WgtText::fontStyle,
                WgtText::symbolStyle,      WgtText::tint,        WgtText::encoding,
                WgtText::fontSize,         WgtText::regionWidth, WgtText::maxLines,
                WgtText::fontScale,        WgtText::spacingX,    WgtText::spacingY,
                WgtText::defalutfontScale, WgtText::pixelDensity};
    }
    bool operator==(const WrapSettings&) const = default;

    runtime::Ref<UIFont> bitmapFont;
    runtime::Ref<runtime::Font> dynamicFont;
    runtime::FontStyle fontStyle{};
    UIEnum::eSymbolStyle symbolStyle{};
    // A colour moves no line break, but the stored lines contain it, so a new one makes them out
    // of date.
    runtime::Color tint;
    bool encoding = false;
    int fontSize = 0, regionWidth = 0, maxLines = 0;
    float fontScale = 0, spacingX = 0, spacingY = 0, defalutfontScale = 0, pixelDensity = 0;
};

}  // namespace

struct UITextList::History {
    /// Maps the name of a node to its history.
    static auto& All() {
        static std::unordered_map<std::string, std::shared_ptr<History>> mHistory;
        return mHistory;
    }

    /// The number of the first line, which grows while old paragraphs are dropped.
    int Begin() const { return paragraphs.empty() ? 0 : paragraphs.front().firstLine; }
    // The number after the last line. An empty history gives 0, so the numbering starts again
    // after `Clear`.
    int End() const { return paragraphs.empty() ? 0 : paragraphs.back().EndLine(); }

    Paragraphs paragraphs;
    WrapSettings wrappedWith;
};

static const runtime::Described<UITextList> describedUITextList;

void UITextList::Describe(runtime::TypeInfo<UITextList>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UITextList")
        .Base<StreamDataBehaviour>()
        .Field("textLabel", &UITextList::textLabel)
        .Field("scrollBar", &UITextList::scrollBar)
        .Field("style", &UITextList::style)
        .Field("paragraphHistory", &UITextList::paragraphHistory)
        .Message("OnScroll", &UITextList::OnScroll)
        .Message("OnDrag", &UITextList::OnDrag)
        .Message("Clear", &UITextList::Clear);
}

void UITextList::Reset() {
    // A list that already holds its history keeps it through its own pointer. Only later lookups
    // start empty.
    History::All().clear();
}

void UITextList::Start() {
    if (!textLabel) {
        textLabel = GetNode().GetBelow<UILabel>();
    }
    if (scrollBar) {
        // This comes before the first `SetscrollValue`, because with a bar that method relies on
        // the callback to update `mScroll`.
        EventDelegate::AddCallShot(scrollBar->onChange, runtime::Bind<&UITextList::OnScrollBar>(this),
                                   SelectCallbackId(s_DicScroll, &GetNode()), false);
    }
    const bool isChat = style == UIEnum::eUITextListStyle::eChat;
    textLabel->SetoverflowMethod(UIEnum::eOverflow::eClampContent);
    textLabel->Setpivot(isChat ? UIEnum::ePivot::eBottomLeft : UIEnum::ePivot::eTopLeft);
    SetscrollValue(isChat ? 1 : 0);
}

void UITextList::Update() {
    if (isValid() && (textLabel->width() != mLastWidth || textLabel->height() != mLastHeight)) {
        Rebuild();
    }
}

bool UITextList::isValid() const {
    return textLabel && textLabel->isValid();
}

// Paragraphs.

UITextList::History& UITextList::SharedHistory() {
    if (mHistory == nullptr) {
        // The name is read only once, so renaming the node later does not switch the list to
        // another history.
        std::shared_ptr<History>& shared = History::All()[GetNode().Name()];
        if (shared == nullptr) {
            shared = std::make_shared<History>();
        }
        mHistory = shared;
    }
    return *mHistory;
}

const UITextList::Paragraphs& UITextList::paragraphs() {
    return SharedHistory().paragraphs;
}

void UITextList::Add(std::string text) {
    History& history = SharedHistory();
    // Read before the oldest paragraph is dropped: if that is the only one, the end would fall
    // back to 0.
    const int firstLine = history.End();
    if (std::ssize(history.paragraphs) >= std::max(paragraphHistory, 1)) {
        history.paragraphs.pop_front();
    }
    history.paragraphs.push_back({std::move(text), {}, firstLine});
    Rebuild();
}

void UITextList::Clear() {
    SharedHistory().paragraphs.clear();
    UpdateVisibleText();
}

void UITextList::Rebuild() {
    if (!isValid()) {
        return;
    }
    mLastWidth = textLabel->width();
    mLastHeight = textLabel->height();
    // A label that has not been processed yet has no font size to load.
    textLabel->printedSize();
    textLabel->UpdateWgtText();
    // Wrapping must not stop at the label's height, since a paragraph is stored whole even if only
    // a part of it is in view.
    WgtText::rectHeight = WgtText::regionHeight = WgtText::kUnlimited;
    // Each wrapped line opens with a tag of this colour.
    WgtText::tint = textLabel->mMultiplyColor ? runtime::kWhite : textLabel->color();
    History& history = SharedHistory();
    Paragraphs& all = history.paragraphs;
    const WrapSettings settings = WrapSettings::Current();
    // Stores the new settings and compares the old ones in one step. A change of height alone can
    // thus keep the wrapped lines and only update the bar and the view.
    const bool wrapsAll = std::exchange(history.wrappedWith, settings) != settings;
    std::size_t index = wrapsAll ? 0 : all.size();
    // Paragraphs without lines gather at the end, for example while the label is not valid. If the
    // last two of five have none, the index stops at 3.
    while (index > 0 && all[index - 1].lines.empty()) {
        --index;
    }
    for (; index < all.size(); ++index) {
        WgtText::WrapText(runtime::text::ToUtf16(all[index].text), true);
        all[index].lines = runtime::text::Split(runtime::text::ToUtf8(WgtText::outString), "\n");
        // Paragraphs that wrap into 2, 3 and 1 lines start at 0, 2 and 5. Dropping the first one
        // later leaves the other numbers as they are.
        all[index].firstLine = index == 0 ? 0 : all[index - 1].EndLine();
    }
    WgtText::ClearFonts();
    if (auto* bar = dynamic_cast<UIScrollBar*>(scrollBar.Get())) {
        const int total = TotalLines();
        // The bar shows the visible share: with 10 lines, 6 of them hidden, its size is 0.4. The
        // case of no lines avoids dividing by 0.
        bar->SetbarSize(total == 0 ? 1 : 1 - static_cast<float>(scrollHeight()) / static_cast<float>(total));
    }
    UpdateVisibleText();
}

void UITextList::UpdateVisibleText() {
    if (!isValid()) {
        return;
    }
    const History& history = SharedHistory();
    const int first = history.Begin() + runtime::RoundToInt(mScroll * static_cast<float>(scrollHeight()));
    const int end = std::min(history.End(), first + VisibleLineCount());
    // The binary search works because the line numbers rise from paragraph to paragraph.
    auto paragraph = std::ranges::partition_point(
        history.paragraphs, [first](const UITextListParagraph& earlier) { return earlier.EndLine() <= first; });
    std::string visible;
    for (int line = first; line < end; ++line) {
        // A loop, because a paragraph may have no lines. It ends in time, as `line` stays below
        // the end of the last paragraph.
        while (paragraph->EndLine() <= line) {
            ++paragraph;
        }
        visible.append(line > first ? "\n" : "").append(paragraph->lines[line - paragraph->firstLine]);
    }
    textLabel->Settext(visible);
}

// Scrolling.

float UITextList::lineHeight() const {
    return textLabel ? static_cast<float>(textLabel->fontSize()) + textLabel->effectiveSpacingY() : 20;
}

// Needs a label: both callers check `isValid()` first.
int UITextList::VisibleLineCount() const {
    return std::max(0, runtime::ToInt(static_cast<float>(textLabel->height()) / lineHeight()));
}

int UITextList::TotalLines() {
    const History& history = SharedHistory();
    return history.End() - history.Begin();
}

int UITextList::scrollHeight() {
    return isValid() ? std::max(0, TotalLines() - VisibleLineCount()) : 0;
}

void UITextList::SetscrollValue(float value) {
    value = WgtText::ClampValue(value);
    if (!isValid() || value == mScroll) {
        return;
    }
    if (scrollBar) {
        scrollBar->SetValue(value);
    } else {
        mScroll = value;
        UpdateVisibleText();
    }
}

void UITextList::OnScroll(float amount) {
    if (const int hidden = scrollHeight()) {
        // Dividing by the hidden lines makes the step independent of the history's length. An
        // amount of 0.1 at a line height of 20 moves 2 lines, whether 10 or 100 are hidden.
        SetscrollValue(mScroll - amount * lineHeight() / static_cast<float>(hidden));
    }
}

void UITextList::OnDrag(runtime::Vec2 delta) {
    if (const int hidden = scrollHeight()) {
        // A drag by two line heights moves the text by two lines. If nothing is hidden, the check
        // above prevents a division by 0.
        SetscrollValue(mScroll + delta.y / lineHeight() / static_cast<float>(hidden));
    }
}

void UITextList::OnScrollBar(int32_t /*id*/) {
    if (const UIProgressBar* bar = UIProgressBar::current) {
        // Written directly, since `SetscrollValue` would hand the value back to the bar.
        mScroll = bar->Value();
        UpdateVisibleText();
    }
}

}  // namespace LightQz
