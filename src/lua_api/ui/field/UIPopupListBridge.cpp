// The Lua module through which scripts fill, style and open popup lists, and listen to their selection.

#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/popup/UIPopupList.h"

namespace luaBridge {
namespace {

using LightQz::UIPopupList;

/// The address must name an instance, although the answer is about all lists.
bool IsAnyPopupListOpen(IdPair address) {
    address.Find<UIPopupList>(Checked::Component);
    return UIPopupList::isOpen();
}

const auto kUIPopupListBridge =
    WidgetBridge<UIPopupList>("UIPopupListBridge")
        .GetSet("FontSize", &UIPopupList::fontSize)
        .Function("GetBackgroundSprite", &UIPopupList::backgroundSprite)
        .Setter("SetBackGroundSprite", &UIPopupList::backgroundSprite)
        .GetSet("HighlightSprite", &UIPopupList::highlightSprite)
        .GetSet("Position", &UIPopupList::position)
        .GetSet("Alignment", &UIPopupList::alignment)
        // An array of texts.
        .GetSet("Items", &UIPopupList::items)
        // The space around and between the items, in pixels.
        .GetSet("Padding", &UIPopupList::padding)
        .GetSet("TextColor", &UIPopupList::textColor)
        .GetSet("BackgroundColor", &UIPopupList::backgroundColor)
        .GetSet("HighlightColor", &UIPopupList::highlightColor)
        .GetSet("IsAnimated", &UIPopupList::isAnimated)
        // Whether the items are keys for the translation.
        .GetSet("IsLocalized", &UIPopupList::isLocalized)
        .GetSet("SeparatePanel", &UIPopupList::separatePanel)
        // The pixels by which the open list covers its own node.
        .GetSet("Overlap", &UIPopupList::overlap)
        .GetSet("OpenOn", &UIPopupList::openOn)
        .GetSet("KeepValue", &UIPopupList::keepValue)
        .GetSet("StartingPosition", &UIPopupList::startingPosition)
        // These two are the text of the selected item.
        .GetSet("Value", &UIPopupList::Value, &UIPopupList::SetValue)
        .GetSet("Selection", &UIPopupList::selection, &UIPopupList::Setselection)
        .Function("isColliderEnabled", &UIPopupList::isColliderEnabled)
        .Static("GetIsOpen", &IsAnyPopupListOpen)
        .Static("Close", &UIPopupList::Close)
        .Function("CloseSelf", &UIPopupList::CloseSelf)
        // Opens the list, or closes it if it is open.
        .Function("Show", &UIPopupList::Show)
        .Function("OnClick", &UIPopupList::OnClick)
        .Function("OnDoubleClick", &UIPopupList::OnDoubleClick)
        // (key)
        .Function("OnNavigate", &UIPopupList::OnNavigate)
        .Function("Clear", &UIPopupList::Clear)
        .Function("AddItem", &UIPopupList::AddItem)
        .Function("RemoveItem", &UIPopupList::RemoveItem)
        .Function("Start", &UIPopupList::Start)
        // (callbackId): called when another item is selected.
        .Function("AddEventHandler", &AddEventHandler<&UIPopupList::onChange, UIPopupList>)
        .Function("RemoveEventHandler", &RemoveEventHandler<&UIPopupList::onChange, UIPopupList>);

}  // namespace
}  // namespace luaBridge
