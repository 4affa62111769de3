#include <algorithm>

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/core/Errors.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/controls/button/UIButton.h"
#include "ui/core/UIWidget.h"
#include "ui/widgets/button/MyUITab.h"

namespace luaBridge {

namespace {

using ZUroz::MyUITab;

/// Replaces an entry with the component at the address, or appends it if the index is -1. A missing component gives an
/// empty entry.
template <class Part>
void PutTabPart(std::vector<runtime::Ref<Part>>& list, IdPair address, int32_t index) {
    Part* part = address.Find<Part>();
    if (index == -1) {
        list.emplace_back(part);
    } else if (index >= 0 && index < std::ssize(list)) {
        list[index] = part;
    } else {
        throw runtime::IndexError("The tab bar has no entry " + std::to_string(index));
    }
}

void SetTab(MyUITab& tab, IdPair button, int32_t index) {
    PutTabPart(tab.buttons, button, index);
    tab.Layout(false);
}

void SetTabContent(MyUITab& tab, IdPair content, int32_t index) {
    PutTabPart(tab.contents, content, index);
}

void ClearTab(MyUITab& tab) {
    tab.buttons.clear();
    tab.contents.clear();
}

int32_t GetTabIndex(MyUITab& tab, IdPair button) {
    const auto found =
        std::ranges::find(tab.buttons, button.Find<LightQz::UIButton>(), &runtime::Ref<LightQz::UIButton>::Get);
    return found != tab.buttons.end() ? static_cast<int32_t>(found - tab.buttons.begin()) : -1;
}

void SetTabSelectHandler(MyUITab& tab, CallbackId callbackId) {
    tab.selectHandler = &CallBackManager::CallTabSelectHandler;
    tab.selectHandlerId = callbackId;
}

const auto kMyUITabBridge = WidgetBridge<MyUITab>("MyUITabBridge")
                                // The callback that receives the index of each selected tab.
                                .GetSet("SelectHandler", &MyUITab::selectHandlerId, &SetTabSelectHandler)
                                // SetSelectIndex(id, part, index, isForceCallback): with the flag, the callback is
                                // called even if the tab is selected already. Indexes begin at 0.
                                .GetSet("SelectIndex", &MyUITab::selectIndex, &MyUITab::SetIndex)
                                // (value): whether clicks select tabs.
                                .Setter("SetEnableSelect", &MyUITab::EnableSelect)
                                // These two select the first tab, without and with the callback.
                                .Function("ResetNoClick", &MyUITab::ResetNoClick)
                                .Function("ResetClickOne", &MyUITab::ResetClickOne)
                                .Function("ClearIndex", &MyUITab::ClearIndex)
                                // (index): these two hide and show a tab.
                                .Function("InActiveTab", &MyUITab::InActiveTab)
                                .Function("ActiveTab", &MyUITab::ActiveTab)
                                // (isChange): shows the selection on the buttons, or takes it back.
                                .Function("SetCurIndexBtnEnable", &MyUITab::SetCurIndexBtnEnable)
                                .Function("Layout", [](MyUITab& tab) { tab.Layout(false); })
                                // (buttonId, buttonPart, index): sets a button, or adds one if the index is -1.
                                .Function("SetTab", &SetTab)
                                // (contentId, contentPart, index): the same for what a tab shows.
                                .Function("SetTabContent", &SetTabContent)
                                .Function("ClearTab", &ClearTab)
                                .Function("Destory", &MyUITab::Destory)
                                // (buttonId, buttonPart): returns the button's index, or -1.
                                .Function("GetTabIndex", &GetTabIndex)
                                // (callbackId, index): calls the callback.
                                .Static("SelectTabCallback", &CallBackManager::CallTabSelectHandler);

}  // namespace

}  // namespace luaBridge
