#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/guide/FilterScript.h"

namespace luaBridge {
namespace {

using LightQz::FilterScript;

// The size of the mask, as a multiple of the size of the widget that it leaves free.
const auto kFilterScriptBridge = WidgetBridge<FilterScript>("FilterScriptBridge")
                                     .GetSet("ScaleVal", &FilterScript::ScaleVal, &FilterScript::SetScaleVal);

}  // namespace
}  // namespace luaBridge
