/*
 * Checks the Lua bridges for transforms, the UI root, colliders and the camera against the scene
 * nodes they act on. Scripts name a node by instance handle and bound index; the tests also pass
 * unknown handles and indexes, because some calls answer those quietly and others raise an error.
 * The remaining tests look at effects beyond the called node, such as a new panel after a move, a
 * rescaled root or a changed hit test.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "components/collision/Collider2DQuick.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/effect/UIEffectClip.h"
#include "ui/facade/effect/UILayer.h"
#include "ui/input/UICamera.h"

namespace {

using BasicBridgesTest = WidgetBridgeFixture;

TEST_F(BasicBridgesTest, SetParentKeepsOrResetsThePositionAndRefusesAMissingNode) {
    runtime::Node& child = Bind<LightQz::UIWidget>(1)->GetNode();
    runtime::Node& parent = Bind<LightQz::UIWidget>(2)->GetNode();
    // The two nodes are 20 apart, so the tests below can tell a kept position from a reset one.
    lua.Run("T = UI.TransformBridge; T.SetLocalPosition(h, 1, 30, 0, 0); T.SetLocalPosition(h, 2, 10, 0, 0)");
    // `h + 1` names no instance, so the call returns false and the child stays where it was.
    EXPECT_FALSE(lua.Eval<bool>("T.SetParent(h, 1, h + 1, 2, false)"));
    EXPECT_EQ(child.Parent(), instance);

    // False as the last argument keeps the place on screen: 30 seen from a parent at 10 is 20.
    EXPECT_TRUE(lua.Eval<bool>("T.SetParent(h, 1, h, 2, false)"));
    EXPECT_EQ(child.Parent(), &parent);
    EXPECT_NEAR(lua.Eval<float>("T.GetLocalPosition(h, 1).x"), 20, 0.001);
    // Index -1 stands for the instance itself as the parent, and true resets the local position to
    // 0.
    lua.Run("T.SetParent(h, 1, h, -1, true)");
    EXPECT_EQ(child.Parent(), instance);
    EXPECT_EQ(lua.Eval<float>("T.GetLocalPosition(h, 1).x"), 0);
    EXPECT_EQ(instance->ChildAt(1), &child);
    lua.Run("T.SetParent(h, 2, h, -1, false)");
    EXPECT_EQ(instance->ChildAt(1), &parent) << "A child that is put below the same parent again becomes the last.";

    // Index 0 addresses the instance node, which is detached from its parent here.
    lua.Run("T.RemoveParent(h, 0)");
    EXPECT_EQ(instance->Parent(), nullptr);
    EXPECT_EQ(lua.Eval<float>("T.WorldToLocalMatrixMultiplyPoint3x4InHeadPanel(1, 2, 3, 13).y"), 0);
    EXPECT_NE(lua.ErrorOf("T.GetPosition(h, 9)"), "");
}

TEST_F(BasicBridgesTest, PositionsInAHiddenLayerAreThoseWithTheLayerShown) {
    // Widget 1 lies in a layer that is moved away and shrunk as the facade does to hide it; widget
    // 2 lies outside it.
    runtime::Node* layer = LightQz::WgtTools::AddChildStepLayer(root);
    layer->Transform().SetLocalPosition(luaBridge::UIShowFacade::HIDE_POS);
    layer->Transform().SetLocalScale(luaBridge::UIShowFacade::HIDE_S);
    Bind<LightQz::UIWidget>(1, layer);
    Bind<LightQz::UIWidget>(2);
    lua.Run("T = UI.TransformBridge; T.SetLocalPosition(h, 2, 123, 45, 0)");
    // The position is read from the visible widget, written to the hidden one and read back. Both
    // must then agree on the local x of 123, so the bridge has to leave the hiding offset and
    // scale out in both directions.
    lua.Run("p = T.GetPosition(h, 2); T.SetPosition(h, 1, p.x, p.y, p.z); p = T.GetPosition(h, 1)");
    EXPECT_NEAR(lua.Eval<float>("T.GetLocalPosition(h, 1).x"), 123, 0.01);
    EXPECT_NEAR(lua.Eval<float>("T.InverseTransformPoint(h, 2, p.x, p.y, p.z).y"), 0, 0.01);

    lua.Run("T.SetLocalScale(h, 2, 0.00001, 0.00001, 0.00001); q = T.GetPosition(h, 2)");
    EXPECT_NEAR(lua.Eval<float>("q.x - p.x"), 0, 1e-4) << "A script may hide a single widget where it is.";
}

TEST_F(BasicBridgesTest, MovedContentJoinsThePanelAndTheClipOfItsNewParent) {
    auto* list = Bind<LightQz::UIPanel>(1);
    list->Setclipping(LightQz::UIEnum::eClipping::eSoftClip);
    list->GetNode().Add<LightQz::UIEffectClip>();
    list->GetNode().Add<LightQz::UILayer>();
    // The row starts outside the list and runs for two frames there, so the move has to replace a
    // panel that is already set.
    auto* row = Bind<QuadWidget>(2);
    row->SetMaterial(material.Get());
    auto* effect = Add<runtime::MeshRenderer>(&row->GetNode());
    effect->SetSharedMaterial(material.Get());
    Frames(2);
    lua.Run("UI.TransformBridge.SetParent(h, 2, h, 1, true)");
    Frames();
    EXPECT_EQ(row->panel, list);
    // A clip range other than zero shows that the list's clip has reached the effect's own
    // material.
    EXPECT_NE(effect->OwnMaterial()->Vector(runtime::Shader::Id("_ClipRange0")), runtime::Vec4{});
    EXPECT_EQ(effect->OwnMaterial()->Queue(), 3500);
}

TEST_F(BasicBridgesTest, ANodeMovesOnlyToALayerThatExists) {
    Bind<LightQz::UIWidget>(1);
    // Neither call finds a node to move, so the missing layer 8 is not reported. With an index
    // other than 0, the unknown instance is itself an error, as the last line checks.
    lua.Run("T = UI.TransformBridge; T.SetParentToLayer(h, 9, 8); T.SetParentToLayer(h + 1, 0, 8)");
    EXPECT_THAT(lua.ErrorOf("T.SetParentToLayer(h, 1, 8)"), testing::HasSubstr("no layer 8"));
    EXPECT_NE(lua.ErrorOf("T.SetParentToLayer(h + 1, 1, 8)"), "");
}

/// Keeps what the last message said.
struct Hearer : runtime::Component {
    void Hear(float value) { heard = value; }
    // Messages are sent by name from Lua, so the method has to be registered under the text that
    // the script uses.
    static void Describe(runtime::TypeInfo<Hearer>& type) { type.Name("Test.Hearer").Message("Hear", &Hearer::Hear); }

    float heard = 0;
};

TEST_F(BasicBridgesTest, AUIRootRescalesOnRequestAndPassesMessagesDown) {
    Bind(1, *root->Get<LightQz::UIRoot>());
    const Hearer* hearer = instance->Add<Hearer>();
    // The root is scaled by 2 / height, so the inverse gives the height in UI pixels. Rounding
    // removes the float error.
    const auto pixelsHigh = [this] { return std::round(2 / root->Transform().LocalScale().y); };
    // The screen is 600 high, so a minimum of 900 gives a pixel size of 900 / 600 = 1.5, and 900 /
    // 450 = 2 for a height of 450.
    lua.Run(R"(
        R = UI.UIRootBridge
        R.minimumHeightSet(h, 1, 900)
        assert(R.minimumHeight(h, 1) == 900 and R.activeHeight(h, 1) == 900)
        assert(R.pixelSizeAdjustment(h, 1) == 1.5 and R.GetPixelSizeAdjustment(h, 1, 450) == 2)
    )");
    // The setter alone changes only the computed height. The scale follows when `UpdateScale` is
    // called.
    EXPECT_EQ(pixelsHigh(), 600);
    lua.Run("R.UpdateScale(h, 1, true)");
    EXPECT_EQ(pixelsHigh(), 900);

    // A maximum of 500 now cuts the 600 of the screen down, and the broadcast finds `UpdateScale`
    // by its name.
    lua.Run("R.maximumHeightSet(h, 1, 500); R.minimumHeightSet(h, 1, 100); R.Broadcast('UpdateScale')");
    EXPECT_EQ(pixelsHigh(), 500);
    lua.Run("R.BroadcastParam('Hear', 0.5)");
    EXPECT_EQ(hearer->heard, 0.5f);
    EXPECT_NE(lua.ErrorOf("R.activeHeight(h, 2)"), "");
}

TEST_F(BasicBridgesTest, AColliderLeavesTheHitTestsWithoutBeingDisabled) {
    auto* collider = Bind<LightQz::BoxCollider2DQuick>(1);
    // The tested point must stay inside the 40 by 40 box that is set below.
    const auto isHit = [this] { return lua.Eval<bool>("UI.UICameraBridge._Raycast(410, 300, 0)"); };
    Add<LightQz::UIWidget>(&collider->GetNode());
    LightQz::UICamera::first()->eventType = LightQz::UIEnum::eUICameraEventType::eUI_2D;
    lua.Run("UI.BoxCollider2DQuickBridge.sizeSet(h, 1, 40, 40)");
    Frames(1);
    EXPECT_TRUE(isHit());
    lua.Run("UI.BoxCollider2DQuickBridge.SetIsEnabled(h, 1, false)");
    EXPECT_FALSE(isHit());
    // The component still counts as enabled, so `Enabled()` does not tell whether a collider can
    // be hit.
    EXPECT_TRUE(collider->Enabled());
    lua.Run("UI.BoxCollider2DQuickBridge.SetIsEnabled(h, 1, true)");
    EXPECT_TRUE(isHit());
}

TEST_F(BasicBridgesTest, AHoverCallbackMayRemoveItselfWhileTheListIsCalled) {
    lua.Run(R"(
        local C = UI.UICameraBridge
        called = ""
        function LuaCallBackMgr.CallBoolDelegate(id)
            called = called .. id
            C.RemoveOnHover(id)
        end
        C.RegistOnHover(1); C.RegistOnHover(1); C.RegistOnHover(2)
        C.CallOnHover(0, true)
        C.CallOnHover(0, true)
    )");
    // The result is what a walk by index gives. From 1, 1, 2 the first call reports 1 and removes
    // one entry, then goes on to 2 and removes that. The 1 that is left is reported by the second
    // call.
    EXPECT_EQ(lua.Eval<std::string>("called"), "121");
}

}  // namespace
