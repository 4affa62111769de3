/*
 * Reveals a label's text character by character on the unscaled clock. A run starts with
 * ResetToBeginning, which makes Update take the label's text as `mFullText`; further updates
 * advance `mCurrentOffset` through it and write the visible part back to the label. Since the
 * effect writes to the label it reads from, `mShownText` remembers what the label is expected to
 * hold, and any difference counts as a new text that restarts the run. A run ends in Update or in
 * Finish, and both notify the listeners.
 */
#include "ui/controls/animation/TypewriterEffect.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Scope.h"
#include "runtime/core/Text.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

namespace LightQz {

static const runtime::Described<TypewriterEffect> describedTypewriterEffect;

void TypewriterEffect::Describe(runtime::TypeInfo<TypewriterEffect>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.TypewriterEffect")
        .Base<StreamDataBehaviour>()
        .Field("charsPerSecond", &TypewriterEffect::charsPerSecond)
        .Field("fadeInTime", &TypewriterEffect::fadeInTime)
        .Field("delayOnPeriod", &TypewriterEffect::delayOnPeriod)
        .Field("delayOnNewLine", &TypewriterEffect::delayOnNewLine)
        .Field("scrollView", &TypewriterEffect::scrollView)
        .Field("keepFullDimensions", &TypewriterEffect::keepFullDimensions)
        .Field("onFinished", &TypewriterEffect::onFinished)
        .Message("ResetToBeginning", &TypewriterEffect::ResetToBeginning)
        .Message("Finish", &TypewriterEffect::Finish);
}

void TypewriterEffect::ResetToBeginning() {
    // A run still in progress is completed first, so its listeners hear of its end before the new
    // one begins. The direct Update then takes the text at once instead of on the next frame.
    Finish();
    mReset = mActive = true;
    Update();
}

void TypewriterEffect::Finish() {
    if (!std::exchange(mActive, false)) {
        return;
    }
    // The full text is written only if it is still the label's own. With a reset pending it has
    // not been taken yet, and a text set from outside must not be overwritten by the old one.
    if (!mReset && mLabel && !HasNewText()) {
        mLabel->Settext(runtime::text::ToUtf8(mFullText));
    }
    if (keepFullDimensions) {
        UpdateScrollView();
    }
    NotifyFinished();
}

void TypewriterEffect::Update() {
    if (!mActive) {
        return;
    }
    if (std::exchange(mReset, false) || (!mFullText.empty() && HasNewText())) {
        TakeText();
    }
    if (mFullText.empty()) {
        return;
    }
    // The call must stay first in the condition, since it advances the reveal even when characters
    // fade. Fading text is shown further down, as it changes on every update.
    if (RevealDueCharacters() && fadeInTime == 0) {
        ShowRevealedText();
        if (!keepFullDimensions) {
            UpdateScrollView();
        }
    }
    if (mCurrentOffset >= mFullText.size()) {
        // Cleared before the notification, so a listener can start a new run without Finish ending
        // this one again. Fades still under way are cut short by the full text.
        mActive = false;
        mLabel->Settext(runtime::text::ToUtf8(mFullText));
        NotifyFinished();
    } else if (!mFade.empty()) {
        for (FadeEntry& entry : mFade) {
            entry.alpha += runtime::Time::UnscaledDelta() / fadeInTime;
        }
        // The negated test also removes an alpha that is not a number, which a fade time of 0 set
        // during a run can produce. Removal comes before the text is rebuilt, so completed
        // characters lose their alpha tag.
        std::erase_if(mFade, [](const FadeEntry& entry) { return !(entry.alpha < 1); });
        ShowRevealedText();
    }
}

void TypewriterEffect::TakeText() {
    mCurrentOffset = 0;
    // Zero means that no character is due yet, so the first one appears at once and starts the
    // timing.
    mNextChar = 0;
    mFade.clear();
    mLabel = GetNode().Get<UILabel>();
    mShownText = mLabel->textWithoutHover();
    mFullText = runtime::text::ToUtf16(mLabel->processedText());
    if (keepFullDimensions) {
        UpdateScrollView();
    }
}

bool TypewriterEffect::HasNewText() const {
    return mLabel && mLabel->textWithoutHover() != mShownText;
}

bool TypewriterEffect::RevealDueCharacters() {
    const double now = runtime::Time::UnscaledNow();
    const std::size_t before = mCurrentOffset;
    // Several characters may fall due in one frame. Each due time builds on the previous one and
    // not on the current time, so the pace does not depend on the frame rate: at 20 characters per
    // second, a frame of 0.1 seconds reveals about two.
    while (mCurrentOffset < mFullText.size() && mNextChar <= now) {
        const std::size_t last = std::exchange(mCurrentOffset, EndOfCharacter(mCurrentOffset));
        mNextChar = (mNextChar == 0 ? now : mNextChar) + DelayAfter(last);
        if (fadeInTime != 0) {
            mFade.push_back({.index = last});
        }
    }
    return mCurrentOffset != before;
}

std::size_t TypewriterEffect::EndOfCharacter(std::size_t index) const {
    auto position = static_cast<int>(index);
    MarkupStyle style;
    bool atTag = mLabel->supportEncoding();
    // Tags in front of a character are revealed together with it, so no half tag shows as text. If
    // a tag fills units 0 to 2, the character at 3 ends at 4. A surrogate pair counts as one
    // character, and the limit covers a text that ends in a tag.
    while (atTag && position < std::ssize(mFullText)) {
        atTag = WgtText::ParseSymbol(mFullText, position, nullptr, false, style);
    }
    return std::min<std::size_t>(position + (runtime::text::IsPairAt(mFullText, position) ? 2 : 1), mFullText.size());
}

float TypewriterEffect::DelayAfter(std::size_t index) const {
    const float delay = 1 / static_cast<float>(std::max(1, charsPerSecond));
    const char16_t character = mFullText[index];
    if (character == '\n') {
        return delay + delayOnNewLine;
    }
    // Only a mark before a space, a control character or the end pauses, so "3.5" runs on and
    // "..." waits once. With 20 characters per second and a period delay of 0.5, the wait is 0.55
    // seconds.
    const bool endsWord = index + 1 == mFullText.size() || mFullText[index + 1] <= ' ';
    return endsWord && (character == '.' || character == '!' || character == '?') ? delay + delayOnPeriod : delay;
}

void TypewriterEffect::ShowRevealedText() {
    const auto piece = [this](std::size_t begin, std::size_t end) {
        return runtime::text::ToUtf8(std::u16string_view(mFullText).substr(begin, end - begin));
    };
    std::string text;
    std::size_t position = 0;
    // This needs the entries in text order, which appending and erase_if preserve. An alpha tag
    // holds until the next one, and older entries complete first, so the text before the first
    // entry is opaque.
    for (const FadeEntry& entry : mFade) {
        text += piece(position, entry.index) + '[' + WgtText::EncodeAlpha(entry.alpha) + ']';
        position = entry.index;
    }
    text += piece(position, mCurrentOffset);
    if (keepFullDimensions) {
        // The unrevealed rest is kept at zero alpha, so the label has its final size from the
        // start.
        text += "[00]" + piece(mCurrentOffset, mFullText.size());
    }
    mLabel->Settext(text);
    // Remembered so that the next update does not take the effect's own output for a new text.
    mShownText = std::move(text);
}

void TypewriterEffect::UpdateScrollView() {
    if (scrollView) {
        scrollView->UpdatePosition();
    }
}

void TypewriterEffect::NotifyFinished() {
    // `current` names this effect while the listeners run.
    const runtime::ScopedAssign announcing(current, this);
    EventDelegate::Execute(onFinished);
}

}  // namespace LightQz
