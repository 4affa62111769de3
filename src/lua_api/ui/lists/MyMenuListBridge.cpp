#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/list/MyMenuList.h"

namespace luaBridge {

namespace {

using LightQz::MyMenuList;

const auto kMyMenuListBridge = WidgetBridge<MyMenuList>("MyMenuListBridge")
                                   // Whether the menu opens at the given position.
                                   .GetSet("IsAutoCreatePos", &MyMenuList::isAutoCreatePos)
                                   // Whether the menu is open. Setting it opens or closes nothing.
                                   .GetSet("State", &MyMenuList::curState)
                                   // (isOpen)
                                   .Function("DoMenuActive", &MyMenuList::MenuActive)
                                   // (isOpen, x, y, z): opens the menu at a position on the screen. The next function
                                   // takes only the position, and closes an open menu.
                                   .Function("DoMenuActiveEX", &MyMenuList::MenuActiveEX)
                                   .Function("DoAgainstMenuActive", &MyMenuList::AgainstMenuActive);

}  // namespace

}  // namespace luaBridge
