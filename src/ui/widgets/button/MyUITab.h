#pragma once

#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {
class UIButton;
class UIWidget;
}  // namespace LightQz

namespace ZUroz {

using TabSelectHandler = runtime::Delegate<void(luaBridge::CallbackId handlerId, int32_t index)>;

/// A tab bar: buttons with one content widget each. The selected tab's button is disabled and only its content is
/// active. It can lay its visible buttons out in a row or a column. Clicks and Lua select tabs.
class MyUITab : public LightQz::StreamDataBehaviour {
public:
    /// The values of `direction`: a row, a column, and no layout.
    static constexpr int32_t eOrientaton = 0, eVertical = 1, eDefault = -1;

    /// It is -1 while no tab is selected.
    int32_t selectIndex() const { return _mIndex; }
    /// An index past the last button selects the first tab.
    void SetselectIndex(int32_t index);
    /// With `isForceCallback`, it calls the handler even if the tab is already selected.
    void SetIndex(int32_t index, bool isForceCallback);
    void ClearIndex() { _mIndex = -1; }
    // These select the first tab anew, without or with a call of the handler.
    void ResetNoClick();
    void ResetClickOne();
    /// True shows the selection on buttons and contents. False takes back a selection that has not been shown.
    void SetCurIndexBtnEnable(bool isChange);

    // These hide and show a tab. They ignore an index that names no button.
    void InActiveTab(int32_t index);
    void ActiveTab(int32_t index);
    /// Places the active buttons and listens to the clicks of all. Throws NullReferenceError for a missing button.
    void Layout(bool isAutoSelectFirst);
    void Preview();
    /// Stops listening to the buttons, and forgets them, the contents and the handler.
    void Destory();

    void Start() override { Layout(false); }
    static void Describe(runtime::TypeInfo<MyUITab>& type);

    /// Receives the world position of each newly selected button. The bridge for UI events installs it.
    static inline void (*s_onButtonClick)(float x, float y) = nullptr;

    std::vector<runtime::Ref<LightQz::UIButton>> buttons;
    /// It may be shorter than `buttons`.
    std::vector<runtime::Ref<LightQz::UIWidget>> contents;
    TabSelectHandler selectHandler;
    luaBridge::CallbackId selectHandlerId;
    /// Whether clicks select tabs.
    bool EnableSelect = true;

    /// Whether the buttons are laid out.
    bool isSetPos = false;
    /// In a bar that is laid out, a selection shows only after SetCurIndexBtnEnable, so that a script can refuse it.
    bool isDelaySetBtnState = true;
    int32_t direction = eOrientaton;
    /// The distance from one button to the next is `tabSpace` plus, if the flag is set, the button's size.
    int32_t tabSpace = -1;
    bool isSpaceAddBtnSize = true;
    /// Take `tabSpace` from `xPadding` in a row, and from `yPadding` in a column.
    bool isUseDefaultPading = false;
    int32_t xPadding = 126, yPadding = 110;
    /// It is loaded but not used.
    int32_t defaultIndex = 0;

private:
    int32_t ButtonCount() const { return static_cast<int32_t>(buttons.size()); }
    bool IsHidden(int32_t index) const;
    void ShowSelection();
    void SetContentActive(int32_t index, bool active);
    void PlaceButtons(bool isAutoSelectFirst);
    runtime::Vec2 StepAfter(const LightQz::UIButton& button) const;
    void OnButtonClick(runtime::Node* node, int32_t useID);

    std::vector<int32_t> hideIndexs;
    int32_t _mIndex = -1;
    int32_t preSelectIndex = 0;
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::MyUITab>();
