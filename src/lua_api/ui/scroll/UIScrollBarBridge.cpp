// The Lua modules for the two kinds of scroll bar.

#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/scroll/MyUIScrollBar.h"

namespace luaBridge {
namespace {

using LightQz::MyUIScrollBar;
using LightQz::UIScrollBar;

const auto kUIScrollBarBridge = WidgetBridge<UIScrollBar>("UIScrollBarBridge")
                                    // From 0 to 1. The size is the visible part of the content.
                                    .GetSet("ScrollValue", &UIScrollBar::scrollValue, &UIScrollBar::SetscrollValue)
                                    .GetSet("BarSize", &UIScrollBar::barSize, &UIScrollBar::SetbarSize)
                                    .Function("ForceUpdate", &UIScrollBar::ForceUpdate);

const auto kMyUIScrollBarBridge =
    WidgetBridge<MyUIScrollBar>("MyUIScrollBarBridge")
        // For the scripts: by how much a step button changes the value.
        .GetSet("BtnStep", &MyUIScrollBar::btnStep)
        .Function("DoForceUpdate", &MyUIScrollBar::ForceUpdate)
        .GetSet("Value", &MyUIScrollBar::Value, &MyUIScrollBar::SetValue)
        // (value): notifies although the value is the same.
        .Function("SetValueForce", [](MyUIScrollBar& bar, float value) { bar.SetValueForce(value, true); })
        .GetSet("BarSize", &MyUIScrollBar::barSize, &MyUIScrollBar::SetbarSize);

}  // namespace
}  // namespace luaBridge
