#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/list/MyMenuList.h"

namespace luaBridge {

namespace {

using LightQz::MyMenuList;

const auto kMyMenuListBridge = WidgetBridge<MyMenuList>("MyMenuListBridge")
                                   .GetSet("IsAutoCreatePos", &MyMenuList::isAutoCreatePos)
                                   .GetSet("State", &MyMenuList::curState)
                                   .Function("DoMenuActive", &MyMenuList::MenuActive)
                                   .Function("DoMenuActiveEX", &MyMenuList::MenuActiveEX)
                                   .Function("DoAgainstMenuActive", &MyMenuList::AgainstMenuActive);

}  // namespace

}  // namespace luaBridge
