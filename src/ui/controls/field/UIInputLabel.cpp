// What an input field shows: the label's text, the caret and the selection.

#include <algorithm>

#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "ui/controls/field/UIInput.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UITexture.h"
#include "ui/core/panel/RealTime.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

using runtime::text::ToUtf16;
using runtime::text::ToUtf8;

// Turns the value, the composition and the selection of a field into what its label shows.
// UpdateLabel masks a password, inserts the composition at the start of the selection, scrolls the
// line with ScrollTo and then draws or hides the overlay. ScrollTo has to run before DrawOverlay,
// because it sets mDrawStart, by which the caret and the selection are shifted. Between redraws
// BlinkCaret toggles the caret, and DrawOverlay shows it again and restarts the interval.
static constexpr float kCaretBlinkSeconds = 0.5f;

const std::string& UIInput::defaultText() {
    InitFromLabel();
    return mDefaultText;
}

void UIInput::SetdefaultText(std::string_view value) {
    // Without this, the first InitFromLabel would come later and replace the new text with the
    // label's.
    InitFromLabel();
    mDefaultText = value;
    UpdateLabel();
}

runtime::Color UIInput::defaultColor() {
    InitFromLabel();
    return mDefaultColor;
}

void UIInput::SetdefaultColor(runtime::Color value) {
    InitFromLabel();
    mDefaultColor = value;
    if (label && !isSelected()) {
        label->Setcolor(value);
    }
}

UITexture* UIInput::caret() const {
    return mCaret.Get();
}

void UIInput::UpdateLabel() {
    if (!label) {
        return;
    }
    InitFromLabel();
    const bool showsDefault = mValue.empty() && !isSelected();
    label->Setcolor(showsDefault ? mDefaultColor : activeTextColor);
    std::u16string shown = MaskedValue();
    // Masking keeps the number of code units, so a position in the value is valid in the masked
    // text too.
    const int position = SnapPosition(shown, mSelectionStart);
    shown.insert(position, ToUtf16(mLastIME));
    // Called even if the default text is shown, since it also resets mDrawStart and the alignment
    // of a field that lost the focus.
    const std::string visible = ScrollTo(shown, position);
    label->Settext(showsDefault ? mDefaultText : visible);

    // Update compares this with the label's alpha and redraws when they differ.
    mLastAlpha = label->finalAlpha;
    if (DrawsCaret() && ActiveAndEnabled()) {
        DrawOverlay();
    } else {
        Cleanup();
    }
}

std::u16string UIInput::MaskedValue() const {
    std::u16string value = ToUtf16(mValue);
    if (inputType == UIEnum::eInputType::ePassword) {
        UIFont* font = label->bitmapFont();
        BMFont* glyphs = font != nullptr && !font->isDynamic() ? font->bmFont() : nullptr;
        // A bitmap font may lack the `*`, and then `x` is used. Each code unit gets one mask
        // character, so a surrogate pair shows two.
        value.assign(value.size(), glyphs != nullptr && glyphs->GetGlyph('*') == nullptr ? u'x' : u'*');
    }
    return value;
}

// Moves mDrawStart only when the position would leave the visible part. In between it stays, so
// the caret can travel through the line without scrolling it.
std::string UIInput::ScrollTo(std::u16string_view shown, int position) {
    const std::string text = ToUtf8(shown);
    const bool scrolls =
        isSelected() && label->overflowMethod() == UIEnum::eOverflow::eClampContent && !label->multiLine();
    const int offset = scrolls ? label->CalculateOffsetToFit(text) : 0;
    if (offset == 0) {
        mDrawStart = 0;
        label->Setalignment(mAlignment);
        return text;
    }
    // Offsets count visible characters only.
    const std::string before = ToUtf8(shown.substr(0, position));
    const int visibleBefore =
        label->supportEncoding() ? runtime::text::Length(WgtText::StripSymbols(before)) : position;
    // Scrolls back when the position lies left of the visible part. With 3 visible characters
    // before it and an offset of 8, a start of 8 becomes 3. The offset caps the start, so no more
    // is dropped than the end of the text needs.
    if (const int limit = std::min(visibleBefore, offset); limit < mDrawStart) {
        mDrawStart = limit;
        label->Setalignment(UIEnum::eAlignment::eA_Left);
    } else if (const int needed = label->CalculateOffsetToFit(before); needed > mDrawStart) {
        // Scrolls on when the text before the position no longer fits: if 8 characters must go and
        // the start is 0, it becomes 8.
        mDrawStart = needed;
        label->Setalignment(UIEnum::eAlignment::eA_Right);
    }
    return mDrawStart == 0
               ? text
               : label->SubstringCalculateOffset(text, mDrawStart, static_cast<int>(shown.size()) - mDrawStart);
}

// The caret and the selection.

void UIInput::DrawOverlay() {
    const int start = mSelectionStart - mDrawStart, end = mSelectionEnd - mDrawStart;
    // Without a selection no highlight widget is prepared, so mHighlight may still be null below.
    UIGeometry* highlight = start != end ? &PrepareOverlay(mHighlight, "Input Highlight").geometry : nullptr;
    UITexture& caretWidget = PrepareOverlay(mCaret, "Input Caret");
    label->PrintOverlay(start, end, &caretWidget.geometry, highlight, caretColor, selectionColor);
    if (mHighlight) {
        mHighlight->SetEnabled(highlight != nullptr && highlight->hasVertices());
    }
    // BlinkCaret may have hidden the caret, and it should be visible right after an edit or a
    // move.
    caretWidget.Transform().SetLocalScale({1, 1, 1});
    mNextBlink = RealTime::time() + kCaretBlinkSeconds;
}

UITexture& UIInput::PrepareOverlay(runtime::Ref<UITexture>& widget, std::string_view name) {
    if (!widget) {
        widget = WgtTools::AddWidget<UITexture>(&label->GetNode());
        widget->GetNode().SetName(name);
        // PrintOverlay writes the vertices, so the widget must not fill in its own.
        widget->fillGeometry = false;
        widget->SetrawPivot(label->pivot());  // Anchoring places the node by its pivot.
        widget->SetAnchorTransform(&label->Transform());
    }
    // The geometry is in the label's space, so the node must stay at the label's origin.
    widget->SetrawPivot(label->pivot());
    widget->SetTexture(runtime::Texture2D::White(), runtime::Texture2D::White());
    widget->MarkAsChanged();
    widget->SetEnabled(true);
    return *widget;
}

void UIInput::BlinkCaret() {
    if (mCaret && RealTime::time() > mNextBlink) {
        mNextBlink = RealTime::time() + kCaretBlinkSeconds;
        const bool isHidden = runtime::Length(mCaret->Transform().LocalScale()) < 0.01f;
        // Hiding by scale leaves the geometry and the enabled state alone, so a blink needs no
        // redraw of the label.
        mCaret->Transform().SetLocalScale(isHidden ? runtime::Vec3{1, 1, 1} : runtime::Vec3{});
    }
}

// Disables the widgets instead of destroying them, so PrepareOverlay can reuse them. Either is
// null if it was never drawn.
void UIInput::Cleanup() {
    for (UITexture* widget : {mHighlight.Get(), mCaret.Get()}) {
        if (widget != nullptr) {
            widget->SetEnabled(false);
        }
    }
}

}  // namespace LightQz
