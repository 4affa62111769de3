// The Lua module for wrapping lists. A script registers one callback id for a list, and receives it with the two
// indexes of each item that it must fill.

#include "lua_api/ui/WidgetBridge.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/controls/scroll/UIWrapContent.h"

namespace luaBridge {
namespace {

using LightQz::UIWrapContent;

/// The callback id for the node of each registered list.
UIWrapContent::CallbackIds& WrapCallbackIds() {
    static UIWrapContent::CallbackIds sceneNode2Id;
    return sceneNode2Id;
}

void OnWrapItemInitialized(runtime::Node* item, int32_t index, int32_t realIndex) {
    const auto found = WrapCallbackIds().find(item->Parent() != nullptr ? item->Parent()->Id() : 0);
    if (found != WrapCallbackIds().end()) {
        CallBackManager::CallItemInit(found->second, {.param1 = index, .param2 = realIndex});
    }
}

UIWrapContent& WrapContentOnNode(IdPair address) {
    return *static_cast<UIWrapContent*>(
        address.FindOnNode(runtime::TypeOf<UIWrapContent>(), RootIndex::BelowOne, Checked::No));
}

void RegOnInitializeItem(IdPair address, CallbackId callbackId) {
    UIWrapContent& list = WrapContentOnNode(address);
    list.onInitializeItem = &OnWrapItemInitialized;
    WrapCallbackIds()[list.GetNode().Id()] = callbackId;
}

void UnRegOnInitializeItem(IdPair address) {
    WrapCallbackIds().erase(WrapContentOnNode(address).GetNode().Id());
}

const auto kUIWrapContentBridge = WidgetBridge<UIWrapContent>("UIWrapContentBridge")
                                      .Function("SortAlphabetically", &UIWrapContent::SortAlphabetically)
                                      // (callbackId)
                                      .Static("RegOnInitializeItem", &RegOnInitializeItem)
                                      .Static("UnRegOnInitializeItem", &UnRegOnInitializeItem);

}  // namespace
}  // namespace luaBridge
