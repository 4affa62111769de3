/*
 * Keeps one selected index for a set of buttons, and derives from it which button is disabled and
 * which content is active. Clicks and outside calls go through SetselectIndex, which stores the
 * index, shows it or leaves that to SetCurIndexBtnEnable, and then calls the handler. Hidden tabs
 * are listed by index and skipped when the selection is shown. Layout must run before clicks can
 * select, because it registers the listeners that Destory removes.
 */
#include "ui/widgets/button/MyUITab.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "ui/controls/button/UIButton.h"
#include "ui/core/UIWidget.h"
#include "ui/input/UIEventListener.h"

template const runtime::Type& runtime::TypeOf<ZUroz::MyUITab>();

namespace ZUroz {

static const runtime::Described<MyUITab> describedMyUITab;

using LightQz::UIButton;
using LightQz::UIEventListener;

void MyUITab::Describe(runtime::TypeInfo<MyUITab>& type) {
    type.Name("WgtExtend.List.MyUITab")
        .Base<StreamDataBehaviour>()
        .Field("defaultIndex", &MyUITab::defaultIndex)
        .Field("tabSpace", &MyUITab::tabSpace)
        .Field("isSpaceAddBtnSize", &MyUITab::isSpaceAddBtnSize)
        .Field("direction", &MyUITab::direction)
        .Field("isSetPos", &MyUITab::isSetPos)
        .Field("buttons", &MyUITab::buttons)
        .Field("contents", &MyUITab::contents)
        .Field("hideIndexs", &MyUITab::hideIndexs)
        .Field("selectHandlerId", &MyUITab::selectHandlerId)
        .Field("isUseDefaultPading", &MyUITab::isUseDefaultPading)
        .Field("isDelaySetBtnState", &MyUITab::isDelaySetBtnState)
        .Field("EnableSelect", &MyUITab::EnableSelect)
        .Field("xPadding", &MyUITab::xPadding)
        .Field("yPadding", &MyUITab::yPadding)
        .Message("ClearIndex", &MyUITab::ClearIndex)
        .Message("ResetNoClick", &MyUITab::ResetNoClick)
        .Message("ResetClickOne", &MyUITab::ResetClickOne)
        .Message("InActiveTab", &MyUITab::InActiveTab)
        .Message("ActiveTab", &MyUITab::ActiveTab)
        .Message("Preview", &MyUITab::Preview)
        .Message("Destory", &MyUITab::Destory);
}

void MyUITab::Destory() {
    for (const runtime::Ref<UIButton>& button : buttons) {
        if (auto* listener = button ? button->GetNode().Get<UIEventListener>() : nullptr) {
            listener->RemoveonClick(runtime::Bind<&MyUITab::OnButtonClick>(this));
        }
    }
    buttons.clear();
    contents.clear();
    selectHandler = nullptr;
}

// The selection.

void MyUITab::SetselectIndex(int32_t index) {
    if (index == _mIndex) {
        return;
    }
    // An index past the end becomes 0, so 5 in a bar of three buttons selects the first. A
    // negative one is kept and means no selection. The old index is saved for
    // SetCurIndexBtnEnable.
    preSelectIndex = std::exchange(_mIndex, index < ButtonCount() ? index : 0);
    if (!isSetPos || !isDelaySetBtnState) {
        ShowSelection();
    }
    // The handler runs from a copy, as it may replace or clear `selectHandler` during the call,
    // for example through Destory.
    if (const TabSelectHandler handler = selectHandler) {
        handler(selectHandlerId, _mIndex);
    }
    // The range is tested after the handler, which may have changed the selection or emptied the
    // bar.
    if (_mIndex >= 0 && _mIndex < ButtonCount() && s_onButtonClick != nullptr) {
        const runtime::Vec3 position = buttons[_mIndex]->Transform().Position();
        s_onButtonClick(position.x, position.y);
    }
}

void MyUITab::SetIndex(int32_t index, bool isForceCallback) {
    if (index != _mIndex) {
        SetselectIndex(index);
    } else if (const TabSelectHandler handler = selectHandler; handler && isForceCallback) {
        handler(selectHandlerId, index);
    }
}

void MyUITab::ResetNoClick() {
    // This silences the handler alone; `s_onButtonClick` still receives the position.
    const runtime::ScopedAssign silent(selectHandler, nullptr);
    ResetClickOne();
}

void MyUITab::ResetClickOne() {
    // Without this, SetselectIndex would return at once if the first tab is already selected.
    ClearIndex();
    SetselectIndex(0);
}

void MyUITab::SetCurIndexBtnEnable(bool isChange) {
    if (isChange) {
        ShowSelection();
    } else {
        // After selecting 1 and then 3, this goes back to 1. If nothing was selected before, or
        // that button is gone, it takes the first. Buttons and contents are not touched.
        _mIndex = preSelectIndex != -1 && preSelectIndex < ButtonCount() ? preSelectIndex : 0;
    }
}

void MyUITab::ShowSelection() {
    for (int32_t i = 0; i < ButtonCount(); ++i) {
        if (!IsHidden(i)) {
            buttons[i]->SetIsEnabled(i != _mIndex);
        }
    }
    // A tab without a content leaves the contents as they are: with five buttons and three
    // contents, selecting index 4 changes none of them. An index of -1 passes, and the loop then
    // turns off those of the visible tabs.
    if (_mIndex >= std::ssize(contents)) {
        return;
    }
    for (int32_t i = 0; i < std::ssize(contents); ++i) {
        if (!IsHidden(i)) {
            SetContentActive(i, i == _mIndex);
        }
    }
}

void MyUITab::SetContentActive(int32_t index, bool active) {
    if (index < std::ssize(contents)) {
        contents[index]->GetNode().SetActive(active);
    }
}

void MyUITab::OnButtonClick(runtime::Node* node, int32_t /*useID*/) {
    if (!EnableSelect) {
        runtime::Log::Information(GetNode().Name() + " EnableSelect = " + runtime::ToText(EnableSelect));
        return;
    }
    const auto found = std::ranges::find_if(
        buttons, [node](const runtime::Ref<UIButton>& button) { return button && &button->GetNode() == node; });
    // A node that belongs to none of the buttons clears the selection.
    SetselectIndex(found != buttons.end() ? static_cast<int32_t>(found - buttons.begin()) : -1);
}

// Hidden tabs.

bool MyUITab::IsHidden(int32_t index) const {
    return std::ranges::find(hideIndexs, index) != hideIndexs.end();
}

void MyUITab::InActiveTab(int32_t index) {
    if (index < 0 || index >= ButtonCount() || IsHidden(index)) {
        return;
    }
    hideIndexs.push_back(index);
    buttons[index]->GetNode().SetActive(false);
    SetContentActive(index, false);
    // If the selected tab was hidden, a bar that is laid out selects its first active button. The
    // button has to be inactive by now, or PlaceButtons could choose it again.
    Layout(index == _mIndex);
}

void MyUITab::ActiveTab(int32_t index) {
    if (index < 0 || index >= ButtonCount() || std::erase(hideIndexs, index) == 0) {
        return;
    }
    UIButton& button = *buttons[index];
    button.GetNode().SetActive(true);
    // ShowSelection skipped this tab while it was hidden, so its button and content are brought up
    // to date here.
    button.SetIsEnabled(index != _mIndex);
    SetContentActive(index, index == _mIndex);
    Layout(false);
}

// The layout.

void MyUITab::Preview() {
    isSetPos = true;
    Layout(false);
}

void MyUITab::Layout(bool isAutoSelectFirst) {
    if (isUseDefaultPading && (direction == eOrientaton || direction == eVertical)) {
        tabSpace = direction == eVertical ? yPadding : xPadding;
    }
    if (isSetPos && direction != eDefault && !buttons.empty()) {
        PlaceButtons(isAutoSelectFirst);
    }
    for (const runtime::Ref<UIButton>& button : buttons) {
        UIEventListener::Get(&button->GetNode())->RegistonClick(runtime::Bind<&MyUITab::OnButtonClick>(this));
    }
}

void MyUITab::PlaceButtons(bool isAutoSelectFirst) {
    // The layout starts where the first button of the list stands, even if that one is inactive;
    // the first active button moves there.
    runtime::Vec3 next = buttons[0]->Transform().LocalPosition();
    bool isFirst = true;
    for (int32_t i = 0; i < ButtonCount(); ++i) {
        UIButton* button = buttons[i].Get();
        if (button == nullptr || !button->GetNode().Active()) {
            continue;
        }
        runtime::Transform& transform = button->Transform();
        if (isFirst) {
            transform.SetLocalPosition(next);
        } else if (direction == eOrientaton || direction == eVertical) {
            transform.SetLocalPosition({next.x, next.y, transform.LocalPosition().z});
        }
        const runtime::Vec2 step = StepAfter(*button);
        next += direction == eVertical ? runtime::Vec3{0, -step.y, 0} : runtime::Vec3{step.x, 0, 0};
        if (std::exchange(isFirst, false) && isAutoSelectFirst) {
            SetselectIndex(i);
        }
    }
}

// With a `tabSpace` of -1 and a width of 126, the step in a row is 125, so two such buttons
// overlap by one unit. Without the flag or a widget, it is `tabSpace` alone.
runtime::Vec2 MyUITab::StepAfter(const UIButton& button) const {
    runtime::Vec2 step{static_cast<float>(tabSpace), static_cast<float>(tabSpace)};
    if (const auto* widget = isSpaceAddBtnSize ? button.GetNode().Get<LightQz::UIWidget>() : nullptr) {
        step += runtime::Vec2{static_cast<float>(widget->width()), static_cast<float>(widget->height())};
    }
    return step;
}

}  // namespace ZUroz
