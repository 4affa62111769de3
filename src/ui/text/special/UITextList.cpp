#include "ui/text/special/UITextList.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

namespace LightQz {
namespace {

/// Maps the name of a node to its paragraphs.
auto& ParagraphHistory() {
    static std::unordered_map<std::string, std::shared_ptr<UITextList::Paragraphs>> mHistory;
    return mHistory;
}

}  // namespace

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
    ParagraphHistory().clear();
}

void UITextList::Start() {
    if (!textLabel) {
        textLabel = GetNode().GetBelow<UILabel>();
    }
    if (scrollBar) {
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

UITextList::Paragraphs& UITextList::paragraphs() {
    if (mParagraphs == nullptr) {
        std::shared_ptr<Paragraphs>& shared = ParagraphHistory()[GetNode().Name()];
        if (shared == nullptr) {
            shared = std::make_shared<Paragraphs>();
        }
        mParagraphs = shared;
    }
    return *mParagraphs;
}

void UITextList::Add(std::string text) {
    Paragraphs& all = paragraphs();
    if (std::ssize(all) >= std::max(paragraphHistory, 1)) {
        all.pop_front();
    }
    all.push_back({std::move(text), {}});
    Rebuild();
}

void UITextList::Clear() {
    paragraphs().clear();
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
    WgtText::rectHeight = WgtText::regionHeight = WgtText::kUnlimited;
    // Each wrapped line opens with a tag of this colour.
    WgtText::tint = textLabel->mMultiplyColor ? runtime::kWhite : textLabel->color();
    mTotalLines = 0;
    for (UITextListParagraph& paragraph : paragraphs()) {
        WgtText::WrapText(runtime::text::ToUtf16(paragraph.text), true);
        paragraph.lines = runtime::text::Split(runtime::text::ToUtf8(WgtText::outString), "\n");
        mTotalLines += static_cast<int>(paragraph.lines.size());
    }
    WgtText::ClearFonts();
    if (auto* bar = dynamic_cast<UIScrollBar*>(scrollBar.Get())) {
        bar->SetbarSize(mTotalLines == 0 ? 1
                                         : 1 - static_cast<float>(scrollHeight()) / static_cast<float>(mTotalLines));
    }
    UpdateVisibleText();
}

void UITextList::UpdateVisibleText() {
    if (!isValid()) {
        return;
    }
    const int first = runtime::RoundToInt(mScroll * static_cast<float>(scrollHeight()));
    const int count = VisibleLineCount();
    std::string visible;
    int row = -first;
    for (const UITextListParagraph& paragraph : paragraphs()) {
        for (const std::string& line : paragraph.lines) {
            if (row >= 0 && row < count) {
                visible.append(row > 0 ? "\n" : "").append(line);
            }
            ++row;
        }
    }
    textLabel->Settext(visible);
}

// Scrolling.

float UITextList::lineHeight() const {
    return textLabel ? static_cast<float>(textLabel->fontSize()) + textLabel->effectiveSpacingY() : 20;
}

int UITextList::VisibleLineCount() const {
    return std::max(0, runtime::ToInt(static_cast<float>(textLabel->height()) / lineHeight()));
}

int UITextList::scrollHeight() const {
    return isValid() ? std::max(0, mTotalLines - VisibleLineCount()) : 0;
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
        SetscrollValue(mScroll - amount * lineHeight() / static_cast<float>(hidden));
    }
}

void UITextList::OnDrag(runtime::Vec2 delta) {
    if (const int hidden = scrollHeight()) {
        SetscrollValue(mScroll + delta.y / lineHeight() / static_cast<float>(hidden));
    }
}

void UITextList::OnScrollBar(int32_t /*id*/) {
    if (const UIProgressBar* bar = UIProgressBar::current) {
        mScroll = bar->Value();
        UpdateVisibleText();
    }
}

}  // namespace LightQz
