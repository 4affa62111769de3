#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/guide/FilterScript.h"

namespace luaBridge {
namespace {

using LightQz::FilterScript;

const auto kFilterScriptBridge = WidgetBridge<FilterScript>("FilterScriptBridge")
                                     .GetSet("ScaleVal", &FilterScript::ScaleVal, &FilterScript::SetScaleVal);

}  // namespace
}  // namespace luaBridge
