/*
 * Builds bridges for a small test widget and checks how they turn C++ members into Lua functions
 * that find their target by handle and component id. The bridges are constants at namespace scope,
 * so they are set up before a fixture runs, and scripts find them by name under UI. The later
 * tests use the same way of addressing for the bridges that act on nodes and on components of
 * unspecified type.
 */
#include "lua_api/ui/WidgetBridge.h"

#include <gmock/gmock.h>

#include "components/collision/Collider2DQuick.h"
#include "tests/support/WidgetBridgeFixture.h"

namespace {

using luaBridge::Checked;
using luaBridge::IdPair;
using luaBridge::WidgetBridge;
using testing::HasSubstr;

struct Gauge : LightQz::UIWidget {
    static void Describe(runtime::TypeInfo<Gauge>& type) { type.Name("Test.Gauge").Base<UIWidget>(); }
    // The factor of ten shows which override ran: an alpha of 0.5 must arrive as a level of 5.
    void SetAlpha(float value) override { level = value * 10; }
    // From Lua the vector takes two arguments, so a call passes h, id, 5, 6, 'text'.
    void Fill(runtime::Vec2 newOffset, const std::string& newText) {
        offset = newOffset;
        text = newText;
    }

    float level = 0;
    runtime::Vec2 offset;
    runtime::Rect area;
    std::string text;
    // This value outlives a test, and its Lua functions take neither handle nor id.
    static inline int32_t shared = 0;
};

// SetAlpha is named through UIRect, yet a call through a member pointer is still virtual and
// reaches Gauge. Property yields color and colorSet, while GetSet yields GetPivot and SetPivot.
const auto kGaugeBaseBridge = WidgetBridge<LightQz::UIWidget>("GaugeBaseBridge")
                                  .Function("SetAlpha", &LightQz::UIRect::SetAlpha)
                                  .Property("color", &LightQz::UIWidget::color, &LightQz::UIWidget::Setcolor)
                                  .GetSet("Pivot", &LightQz::UIWidget::rawPivot, &LightQz::UIWidget::SetrawPivot);
// The two entries named Fill are overloads, chosen by the arguments of the call. An IdPair takes
// two arguments, a handle and an id. The four setters write the same field and differ in which
// missing target they tolerate.
const auto kGaugeBridge =
    WidgetBridge<Gauge>("GaugeBridge")
        .Base("GaugeBaseBridge")
        .Property("area", &Gauge::area)
        .Function("Fill", &Gauge::Fill)
        .Function("Fill", [](Gauge& gauge, bool full) { gauge.level = full ? 1 : 0; })
        .Function("CopyLevel", [](Gauge& to, IdPair from) { return to.level = from.Get<Gauge>().level; })
        .Setter("Unchecked", &Gauge::level)
        .Setter("Checked", &Gauge::level, Checked::Component)
        .Setter("BinderChecked", &Gauge::level, Checked::Binder)
        .Setter("FullyChecked", &Gauge::level, Checked::Fully)
        .StaticProperty("shared", &Gauge::shared);
const auto kGaugeNodeBridge =
    WidgetBridge<Gauge>("GaugeNodeBridge", luaBridge::RootIndex::BelowOne).Function("level", &Gauge::level);

class WidgetBridgeTest : public WidgetBridgeFixture {
protected:
    WidgetBridgeTest() { lua.Run("G, N, C = UI.GaugeBridge, UI.SceneNodeBridge, UI.ComponentBridge"); }

    Gauge* const gauge = Bind<Gauge>(1);
    // This component is not a Gauge, so id 2 serves as a binding of the wrong type.
    LightQz::UIPanel* const other = Bind<LightQz::UIPanel>(2);
};

TEST_F(WidgetBridgeTest, ConvertsValuesAndReachesOverrides) {
    lua.Run(R"(
        G.SetAlpha(h, 1, 0.5)
        G.colorSet(h, 1, {0.25, 0.5, 0.75, 1})
        G.SetPivot(h, 1, 8)
        G.areaSet(h, 1, 1, 2, 3, 4)
        G.Fill(h, 1, 5, 6, 'text')
        G.sharedSet(7)
        assert(G.color(h, 1).b == 0.75 and G.GetPivot(h, 1) == 8 and G.area(h, 1).w == 4 and G.shared() == 7)
    )");
    EXPECT_EQ(gauge->level, 5);
    EXPECT_EQ(gauge->offset, (runtime::Vec2{5, 6}));
    EXPECT_EQ(gauge->text, "text");
    lua.Run("G.Fill(h, 1, 5, 6, nil)");
    EXPECT_EQ(gauge->text, "");

    // This Gauge sits on the root of the instance. With RootIndex::BelowOne an index such as -5
    // leads there instead of to a binding.
    instance->Add<Gauge>()->level = 3;
    Bind<Gauge>(3);
    EXPECT_EQ(lua.Eval<float>("UI.GaugeNodeBridge.level(h, -5)"), 3);
    lua.Run("G.Fill(h, 1, true)");
    // The level goes from component 1, where Fill just set it to 1, to component 3.
    EXPECT_EQ(lua.Eval<float>("G.CopyLevel(h, 3, h, 1)"), 1);

    // Arguments are converted before the widget is looked up.
    EXPECT_THAT(lua.ErrorOf("G.colorSet(h, 9, {1, 1, 1})"), HasSubstr("bad argument #3"));
    // The handle, the id and three numbers make five arguments, so the missing fourth number is
    // argument 6.
    EXPECT_THAT(lua.ErrorOf("G.areaSet(h, 9, 1, 2, 3)"), HasSubstr("bad argument #6"));
    EXPECT_FALSE(log.Contains("find error bind variable id"));
}

TEST_F(WidgetBridgeTest, EachFormToleratesItsOwnMissingTargets) {
    // The flags tell whether the call passes without an error when the instance is missing, and
    // when the component is missing.
    const std::tuple<std::string, bool, bool> forms[] = {{"Unchecked", false, false},
                                                         {"Checked", false, true},
                                                         {"BinderChecked", true, false},
                                                         {"FullyChecked", true, true}};
    for (const auto& [name, withoutBinder, withoutComponent] : forms) {
        EXPECT_EQ(lua.ErrorOf("G." + name + "(h + 1, 1, 5)").empty(), withoutBinder) << name;
        // Index 2 is bound to another type; the others have no binding, be it zero, negative or
        // large.
        for (const std::string index : {"2", "9", "0", "-1", "201"}) {
            EXPECT_EQ(lua.ErrorOf("G." + name + "(h, " + index + ", 5)").empty(), withoutComponent) << name << index;
        }
    }
    EXPECT_EQ(gauge->level, 0);
    EXPECT_THAT(lua.ErrorOf("G.area(h, 2)"), HasSubstr("has no Gauge at index 2"));
    runtime::Destroy(&gauge->GetNode());
    // The binding of a destroyed node reads like one that was not made.
    EXPECT_THAT(lua.ErrorOf("G.area(h, 1)"), HasSubstr("has no Gauge at index 1"));
}

TEST_F(WidgetBridgeTest, SceneNodeBridge) {
    auto* widget = instance->Add<LightQz::UIWidget>();
    widget->Setdepth(-123);
    lua.Run(R"(
        N.nameSet(h, -1, 'view')
        assert(N.name(h, 0) == 'view' and N.name(h + 1, 0) == nil and N.name(h, 9) == nil)
        assert(N.GetBoundsSize(h, 1).x == 100 and N.GetBoundsSize(h, 9).x == 0)
        N.SetActive(h + 1, 5, false)
        N.SetActive(h, 0, false)
        assert(N.activeSelf(h, 1) and not N.activeInHierarchy(h, 1))
        N.LayerIsShowInCamera(h, 0, false)
        N.SetRuleDepth(h, 9, 100)
    )");
    // The layer was changed at the root, index 0, and has to reach the nodes below it.
    EXPECT_EQ(gauge->GetNode().Layer(), 21);
    // The depth keeps its place within a step of 100: -123 lies 77 above -200. A step of 0 leaves
    // no such place and raises an error below.
    EXPECT_EQ(widget->depth(), 77);
    // At the root index a missing instance gives nil, but at a component index it is an error.
    EXPECT_NE(lua.ErrorOf("N.name(h + 1, 5)"), "");
    EXPECT_NE(lua.ErrorOf("N.SetRuleDepth(h, 0, 0)"), "");
}

TEST_F(WidgetBridgeTest, ComponentBridge) {
    const auto* collider = gauge->GetNode().Add<LightQz::BoxCollider2DQuick>();
    // A Transform is bound here so that SetColliderEnable meets a component it has to refuse.
    Bind(3, instance->Transform());
    // The last argument decides whether the collider follows the component. With false, it stays
    // enabled.
    lua.Run("C.enabledSet(h, 1, false, false); assert(not C.enabled(h, 1) and not C.isActiveAndEnabled(h, 1))");
    EXPECT_TRUE(collider->Enabled());
    lua.Run("C.enabledSet(h, 1, false, true)");
    EXPECT_FALSE(collider->Enabled());
    // IsObjectExist needs both the instance and the binding. IsTemplateBinderExist looks at the
    // handle alone, so index 9 makes no difference.
    lua.Run(R"(
        assert(C.IsObjectExist(h, -1) and C.IsObjectExist(h, 2) and not C.IsObjectExist(h, 9))
        assert(not C.IsObjectExist(h + 1, 2) and not C.IsTemplateBinderExist(h + 1, 0) and C.IsTemplateBinderExist(h, 9))
    )");
    EXPECT_NE(lua.ErrorOf("C.SetColliderEnable(h, 3, true)"), "");
}

}  // namespace
