#include <string>

#include "bench/Ratio.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/lua/State.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/ComponentType.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

// What a script pays for setting a widget's property by handle and index, against calling a bound function that takes
// the same arguments and does nothing.

namespace {

using LightQz::UIWidget;

constexpr int kInstances = 100;
constexpr int kWidgets = 20;

const auto kBridge =
    luaBridge::WidgetBridge<UIWidget>("Bench").Property("height", &UIWidget::height, &UIWidget::Setheight);
const auto kFloor = runtime::lua::Module("bench").Function("Nothing", [](int32_t, int32_t, int32_t) {});

/// The instance has sprites at the indexes 1 to kWidgets, so the bridge of their base class must test their type.
void AddInstance() {
    runtime::Node* root = runtime::Node::CreateTemplate();
    auto* binder = root->Add<ZUroz::TemplateBinder>();
    for (int id = 1; id <= kWidgets; ++id) {
        ZUroz::TemplateVariable& variable = binder->Variables.emplace_back();
        variable.Id = id;
        variable.gObj = runtime::Node::Create("sprite", root);
        variable.gObj->Add<LightQz::UISprite>();
        variable.TypeName = ZUroz::ComponentType::UISprite;
    }
    luaBridge::UIResFacade::inst()->CreateCellBySceneNode(*root);
}

}  // namespace

int main() {
    for (int i = 0; i < kInstances; ++i) {
        AddInstance();
    }
    runtime::lua::State state;
    state.Run(R"(
        function OneInstanceAtATime(f, instances, widgets)
            for _ = 1, 50 do for h = 1, instances do for i = 1, widgets do f(h, i, 64) end end end
        end
        function AnotherInstanceEachCall(f, instances, widgets)
            for _ = 1, 50 do for i = 1, widgets do for h = 1, instances do f(h, i, 64) end end end
        end
        setter = luaBridge.UIBridge.Bench.heightSet
        nothing = bench.Nothing
    )",
              "bench");

    bool ok = true;
    for (const char* name : {"OneInstanceAtATime", "AnotherInstanceEachCall"}) {
        const auto run = [&](const char* function) {
            state.Global(name).Call(state.Global(function), kInstances, kWidgets);
        };
        ok &= WithinRatio(
            name, 2, [&] { run("setter"); }, [&] { run("nothing"); });
    }
    return ok ? 0 : 1;
}
