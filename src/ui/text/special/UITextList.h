#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UILabel;
class UIProgressBar;

struct UITextListParagraph {
    int EndLine() const { return firstLine + static_cast<int>(lines.size()); }

    std::string text;
    /// The text as it was last wrapped. It is empty before that.
    std::vector<std::string> lines;
    /// The number of its first line. The lines of all paragraphs are numbered in a row.
    int firstLine = 0;
};

/// Shows a log or a chat in one label, and scrolls it line by line when the user drags, turns the wheel or moves the
/// scroll bar. The paragraphs outlive the list: all lists on nodes of the same name share them.
class UITextList : public StreamDataBehaviour {
public:
    using Paragraphs = std::deque<UITextListParagraph>;

    /// Appends a paragraph, and drops the oldest one if the history is full.
    void Add(std::string text);
    void Clear();
    const Paragraphs& paragraphs();
    bool isValid() const;

    /// From 0, which shows the first line, to 1.
    float scrollValue() const { return mScroll; }
    void SetscrollValue(float value);
    // Messages of the event camera.
    void OnScroll(float amount);
    void OnDrag(runtime::Vec2 delta);

    void Start() override;
    void Update() override;
    /// Forgets the paragraphs of all names. For tests.
    static void Reset();
    static void Describe(runtime::TypeInfo<UITextList>& type);

    /// If none is set, the list takes the first label at or below its node when it starts.
    runtime::Ref<UILabel> textLabel;
    runtime::Ref<UIProgressBar> scrollBar;
    /// A chat grows from the bottom and starts at its last line.
    UIEnum::eUITextListStyle style = UIEnum::eUITextListStyle::eText;
    int paragraphHistory = 100;

private:
    struct History;

    History& SharedHistory();
    void OnScrollBar(int32_t id);
    /// Wraps the paragraphs that have not been wrapped with the label's settings.
    void Rebuild();
    void UpdateVisibleText();
    float lineHeight() const;
    int VisibleLineCount() const;
    /// The number of lines that do not fit.
    int scrollHeight();
    int TotalLines();

    std::shared_ptr<History> mHistory;
    float mScroll = 0;
    int mLastWidth = 0, mLastHeight = 0;
};

}  // namespace LightQz
