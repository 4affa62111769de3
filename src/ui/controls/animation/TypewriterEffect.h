#pragma once

#include <string>
#include <vector>

#include "ui/input/EventDelegate.h"

namespace LightQz {

class UILabel;
class UIScrollView;

/// Reveals the text of its node's label character by character, in unscaled time. UI data sets it up. Each enabling
/// takes the label's current text and starts from its beginning, and disabling shows the whole text at once. A text that
/// the label is given meanwhile replaces the one that is being revealed.
class TypewriterEffect : public StreamDataBehaviour {
public:
    bool isActive() const { return mActive; }
    /// Finishes a running effect, and starts again with the label's text.
    void ResetToBeginning();
    /// Shows the whole text and runs `onFinished`, if the effect is running.
    void Finish();

    void Update() override;
    static void Describe(runtime::TypeInfo<TypewriterEffect>& type);

    /// The effect whose finish callbacks are running, or null.
    static inline TypewriterEffect* current = nullptr;

    int32_t charsPerSecond = 20;
    /// The seconds over which each character fades in.
    float fadeInTime = 0;
    // Extra seconds after a ".", "!" or "?" that ends a word, and after a line feed.
    float delayOnPeriod = 0, delayOnNewLine = 0;
    /// Its position is updated when the label changes its size.
    runtime::Ref<UIScrollView> scrollView;
    /// Print the hidden text transparently, so that the label has its final size from the start.
    bool keepFullDimensions = false;
    /// A callback may start the effect again.
    EventDelegateList onFinished;

protected:
    void OnEnable() override { mReset = mActive = true; }
    void OnDisable() override { Finish(); }

private:
    /// A character that is fading in, with the tags before it. It extends to the next entry or to `mCurrentOffset`.
    struct FadeEntry {
        std::size_t index = 0;
        float alpha = 0;
    };

    void TakeText();
    /// Whether the label was given a text since the effect last read or wrote it.
    bool HasNewText() const;
    /// Returns whether any character was due.
    bool RevealDueCharacters();
    /// Returns the position behind the character at the index, and behind any tags before that character.
    std::size_t EndOfCharacter(std::size_t index) const;
    float DelayAfter(std::size_t index) const;
    void ShowRevealedText();
    void UpdateScrollView();
    void NotifyFinished();

    runtime::Ref<UILabel> mLabel;
    std::u16string mFullText;
    /// The label's text as the effect last read or wrote it.
    std::string mShownText;
    /// The length of the revealed text.
    std::size_t mCurrentOffset = 0;
    /// The time at which the next character is due, or 0 before the first one.
    double mNextChar = 0;
    std::vector<FadeEntry> mFade;
    /// The next update starts from the beginning.
    bool mReset = true;
    bool mActive = false;
};

}  // namespace LightQz
