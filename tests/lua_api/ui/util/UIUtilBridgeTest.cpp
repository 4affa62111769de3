/*
 * Calls the Lua utility bridge and the panel bridge on nodes bound to small numbers, and checks
 * the geometry, tweens, parents and grey states that follow. A test binds its widgets first, so
 * that a script can reach each one as the pair of h and its number, then steps frames wherever an
 * effect takes time. The button tests call the facade directly instead, because they are about two
 * owners of one colour: the grey state and the button's own reaction to touch or disabling.
 */
#include <gmock/gmock.h>

#include "runtime/particles/ParticleSystem.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/layout/AutoPlacement.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::HasSubstr;

class UIUtilBridgeTest : public WidgetBridgeFixture {
protected:
    UIUtilBridgeTest() { lua.Run("Util = luaBridge.utils.UIUtilBridge"); }

    // The position is local to the parent, so with a parent given it is not the place on the
    // screen.
    QuadWidget* BindQuad(int32_t id, Vec3 position, Node* parent = nullptr) {
        QuadWidget* quad = Bind<QuadWidget>(id, parent);
        quad->Transform().SetLocalPosition(position);
        return quad;
    }
    // Measured in world space, so nodes under different parents can be compared.
    static float Distance(const Component& a, const Component& b) {
        return Length(a.Transform().Position() - b.Transform().Position());
    }
    // The flying copies become children of this node, which lets a test count them.
    Node& AddDragRoot() { return Add<UIDragDropRoot>()->GetNode(); }
};

TEST_F(UIUtilBridgeTest, ComputesAnglesLengthsAndPositions) {
    BindQuad(1, {});
    // AngleOffset measures against the reverse of the second vector, so (1, 0) and (-1, 0) give 0.
    // A move of exactly 5 is not yet a change. The text length leaves out the tags and counts
    // characters, not bytes. The mouse is given from the middle of the screen: 0 - 800 / 2 = -400.
    // Number 99 is not bound, and the position is then 0.
    for (const char* truth :
         {"Util.AngleOffset(1, 0, -1, 0) == 0", "Util.AngleOffset(1, 0, 0, -1) == 90",
          "not Util.IsLocChange(0, 0, 5, 5)", "Util.IsLocChange(0, 0, 5.01, 0)", "Util.GetScreenWidth() == 800",
          "Util.GetBoxCollider2DSize(h, 1)[2] == 0", "Util.CalculateTextValidLength('[b]中文[/b]') == 2",
          "Util.WorldPosToLayoutLocalPos(1, 2, h, 1, 99).x == 0", "Util.Vector3Rotate(0, 0, 1, 0, 1, 0, 90).x > 0.999",
          "math.abs(Util.GetRelateMousePiont(h, 1).x + 400) < 0.1"}) {
        EXPECT_TRUE(lua.Eval<bool>(truth)) << truth;
    }
}

TEST_F(UIUtilBridgeTest, CopiesGatherWaitFlyToTheTargetAndVanish) {
    Node& flying = AddDragRoot();
    BindQuad(1, {100, 0, 0});
    QuadWidget* target = BindQuad(2, {-200, 100, 0});
    lua.Run("Util.FlyToPosTweenArrClone({h, h, h}, {1, 1, 1}, h, 2)");
    ASSERT_EQ(flying.ChildCount(), 3);
    const auto* first = flying.ChildAt(0)->Get<QuadWidget>();
    // Frame 60 falls into that wait, so the copy must be at the panel's centre.
    Frames(60);  // It arrives after 0.5 seconds and waits for 0.8.
    EXPECT_NEAR(Distance(*first, *panel), 0, 1e-4f);
    // By now the copy has reached the target and faded to 0.1; it is destroyed soon after, so
    // first must not be used beyond the next frames.
    Frames(54);
    EXPECT_LT(Distance(*first, *target), 0.1f);
    EXPECT_NEAR(first->GetAlpha(), 0.1f, 1e-4f);
    Frames(25);
    EXPECT_EQ(flying.ChildCount(), 0);

    const std::string copyBoth = "Util.FlyToPosTweenArrClone({h}, {1}, h, 2); Util.FlyToPosTweenClone(h, 1, h, 2)";
    lua.Run("UI.SceneNodeBridge.SetActive(h, 1, false); " + copyBoth);
    EXPECT_EQ(flying.ChildCount(), 0) << "The copy of a hidden node would never arrive.";
    lua.Run("UI.SceneNodeBridge.SetActive(h, 1, true); " + copyBoth);
    // The target disappears in mid-flight, and the copies still have to end. The call without
    // Clone flies the bound node itself, and at its end the whole instance is gone.
    Destroy(&target->GetNode());
    lua.Run("Util.FlyToPosTween(h, 1, 0.5, 0.5)");
    Frames(45);
    EXPECT_EQ(flying.ChildCount(), 0);
    EXPECT_EQ(luaBridge::UIResFacade::GetObjByFindId(handle), nullptr);
    // The handle is dead by now, so the lengths of the arrays have to be compared before any node
    // is looked up.
    EXPECT_THAT(lua.ErrorOf("Util.FlyToPosTweenArrClone({h, h}, {1}, h, 2)"), HasSubstr("fewer"));
}

TEST_F(UIUtilBridgeTest, AShakenNodeReturnsToItsSize) {
    const Transform& transform = BindQuad(1, {})->Transform();
    lua.Run("Util.ShakeGo(h, 1, 1)");
    Frames(10);
    EXPECT_GT(transform.LocalScale().x, 1.2f);
    Frames(50);
    EXPECT_NEAR(transform.LocalScale().x, 1, 1e-3f);
    // A shake of no length must leave the size alone at once, without waiting for a frame.
    lua.Run("Util.ShakeGo(h, 1, 0)");
    EXPECT_EQ(transform.LocalScale().x, 1);
}

TEST_F(UIUtilBridgeTest, AShakenNodeStillReportsTheEndOfItsOwnTween) {
    auto* own = BindQuad(1, {})->GetNode().Add<TweenScale>();
    // The tween is off during the shake and is started only afterwards. If the shake borrowed it,
    // its end value or its listener would be lost, or the end of the shake would be counted too.
    own->SetEnabled(false);
    own->to = {2, 2, 2};
    int ends = 0;
    own->SetOnFinished([&](int32_t) { ++ends; });
    lua.Run("Util.ShakeGo(h, 1, 0.5)");
    Frames(30);
    own->PlayForward();
    Frames(60);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(own->value().x, 2);
}

TEST_F(UIUtilBridgeTest, AGuideIsStackedAboveItsTargetAndCanBePinned) {
    auto* list = Bind<UIPanel>(1);
    list->Setdepth(10);
    QuadWidget* target = BindQuad(2, {30, -250, 0}, &list->GetNode());
    auto* guide = Bind<UIPanel>(3);
    auto* inner = Add<UIPanel>(&guide->GetNode());
    guide->GetNode().Add<luaBridge::AutoUpdatePosition>();
    lua.Run("Util.SetGuidePanelParent(h, 3, h, 2, true)");
    EXPECT_EQ(guide->GetNode().Parent(), &list->GetNode());
    // The guide goes 50 above the list, 10 + 50 = 60, and the panel inside it keeps its place one
    // higher.
    EXPECT_EQ(std::pair(guide->depth(), inner->depth()), std::pair(60, 61));
    EXPECT_NEAR(Distance(*guide, *target), 0, 1e-5f);

    // Scrolling the item at -250 with an offset of 50 gives a clip offset of -200 and moves the
    // list up by 200. The pinned guide keeps its place on the screen, so its local y drops from
    // -250 to -450. It has to be pinned before the list moves.
    lua.Run("Util.SetGuideFixedPositionState(h, 3, true); Util.SetPanelOffsetByItem(h, 1, h, 2, 50)");
    Frames();
    EXPECT_NEAR(list->clipOffset().y, -200, 0.01f);
    EXPECT_NEAR(list->Transform().LocalPosition().y, 200, 0.01f);
    EXPECT_NEAR(guide->Transform().LocalPosition().y, -450, 0.01f);
}

TEST_F(UIUtilBridgeTest, AMovedNodeStaysTiedToItsFormerParent) {
    Node& former = BindQuad(1, {})->GetNode();
    const Ref<Node> moved = &BindQuad(2, {10, 0, 0}, &former)->GetNode();
    const Ref<Node> other = &BindQuad(3, {}, &former)->GetNode();
    lua.Run("Util.BindActiveAndChangeParent(h, 2, h, 0, false)");
    // The value set here is the node's own wish. It is shown only if both this value and the
    // former parent are active, so node 3 stays hidden later on.
    lua.Run("Util.BindActiveAndChangeParent(h, 3, h, 0, false); Util.BindActiveSetValue(h, 3, false)");
    EXPECT_EQ(moved->Parent(), instance);
    former.SetActive(false);
    lua.Run("Util.BindActiveSetValue(h, 2, true)");
    EXPECT_FALSE(moved->Active());
    // The parent moves while it is hidden. The offset of 10 from before the change of parent still
    // holds when it returns: 100 + 10 = 110.
    former.Transform().SetLocalPosition({100, 0, 0});
    former.SetActive(true);
    EXPECT_TRUE(moved->Active());
    EXPECT_NEAR(moved->Transform().LocalPosition().x, 110, 0.01f);
    EXPECT_FALSE(other->Active());

    // A destroyed node among those tied to the parent must not stop the others from following it.
    Destroy(other.Get());
    const Ref<Node> later = &BindQuad(4, {}, &former)->GetNode();
    lua.Run("Util.BindActiveAndChangeParent(h, 4, h, 0, false)");
    former.SetActive(false);
    former.SetActive(true);
    EXPECT_TRUE(moved->Active() && later->Active());
    // The tie includes the end: nodes that now live elsewhere are destroyed with their former
    // parent, and their Refs become empty.
    Destroy(&former);
    EXPECT_FALSE(moved || later);
}

TEST_F(UIUtilBridgeTest, AGreyedButtonStaysGreyWhenItIsTouched) {
    // The first pass has the image on the button's own node; the second has it on a child, which
    // greying reaches only through includeChild.
    for (const bool includeChild : {false, true}) {
        auto* sprite = Add<UITexture>(instance);
        Node& buttonNode = includeChild ? Add<UIWidgetContainer>(instance)->GetNode() : sprite->GetNode();
        auto* button = buttonNode.Add<UIButtonColor>();
        button->tweenTarget = &sprite->GetNode();
        sprite->GetNode().SetParent(includeChild ? &buttonNode : instance, Keep::World);
        Frames();
        luaBridge::UIUtilsFacade::makeGoGrayByGO(&buttonNode, true, includeChild, false);
        // Hovering in and out makes the button write its colours again, which must neither lift
        // the grey nor bring it back after it was removed.
        button->OnDragOver();
        button->OnDragOut();
        EXPECT_TRUE(sprite->grayState());
        luaBridge::UIUtilsFacade::makeGoGrayByGO(&buttonNode, false, includeChild, false);
        button->OnDragOver();
        button->OnDragOut();
        EXPECT_FALSE(sprite->grayState());
    }
}

TEST_F(UIUtilBridgeTest, AGreyedAndDisabledButtonHasItsColoursAgainWhenItIsEnabled) {
    for (const bool greyFirst : {true, false}) {
        auto* sprite = Add<UITexture>(instance);
        Node& node = sprite->GetNode();
        node.Add<BoxCollider2DQuick>();
        auto* button = node.Add<UIButton>();
        button->tweenTarget = &node;
        Frames();
        const auto grey = [&] { luaBridge::UIUtilsFacade::makeGoGrayByGO(&node, true, false, false); };
        greyFirst ? grey() : button->SetIsEnabled(false);
        greyFirst ? button->SetIsEnabled(false) : grey();
        // The later call wins: disabling after greying replaces the grey state with the button's
        // own disabled look, while greying a disabled button stays. Enabling clears both.
        EXPECT_EQ(sprite->grayState(), !greyFirst);
        button->SetIsEnabled(true);
        EXPECT_FALSE(sprite->grayState());
    }
}

TEST_F(UIUtilBridgeTest, ADisabledButtonWithADurationKeepsTheGreyFromBeforeItsFirstFrame) {
    auto* sprite = Add<UITexture>(instance);
    Node& node = sprite->GetNode();
    // The node is inactive, so the button is greyed before its first frame. Only the collider is
    // switched off, and the button takes its disabled state from that when it starts.
    node.SetActive(false);
    node.Add<BoxCollider2DQuick>()->SetEnabled(false);
    auto* button = node.Add<UIButton>();
    button->tweenTarget = &node;
    button->duration = 0.2f;
    luaBridge::UIUtilsFacade::makeGoGrayByGO(&node, true, false, false);
    node.SetActive(true);
    Frames();
    EXPECT_EQ(button->state(), UIEnum::eState::eDisabled);
    EXPECT_TRUE(sprite->grayState());
}

TEST_F(UIUtilBridgeTest, ThePanelBridgeReadsAndWritesAPanel) {
    Bind<UIPanel>(1)->Setclipping(UIEnum::eClipping::eSoftClip);
    Frames();
    lua.Run("P = UI.UIPanelBridge; P.depthSet(h, 1, 10); P.SetAlpha(h, 1, 1.5); P.clipOffsetSet(h, 1, 5, 0)");
    // A setter ignores the unknown handle h + 1, while the getter below raises an error for it.
    lua.Run("P.clipOffsetSet(h + 1, 1, 9, 9); P.clipSoftnessSet(h, 1, 0, 0)");
    // The alpha of 1.5 is cut to 1. The clip region reaches from its centre at 5 to 5 + 150 = 155,
    // so a box that ends at 165 has to move by 155 - 165 = -10.
    for (const char* truth : {"P.nextUnusedDepth() == 11", "P.GetAlpha(h, 1) == 1", "P.finalClipRegion(h, 1).x == 5",
                              "P.GetLocalCorners(h, 1)[3].x == 155", "not P.IsVisibleWorldPos(h, 1, 1, 0, 0)",
                              "P.IsVisible(h, 1, {0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0})",
                              "P.CalculateConstrainOffset(h, 1, {150, 0}, {165, 10}).x == -10"}) {
        EXPECT_TRUE(lua.Eval<bool>(truth)) << truth;
    }
    EXPECT_NE(lua.ErrorOf("P.clipOffset(h + 1, 1)"), "");
    EXPECT_NE(lua.ErrorOf("P.IsVisible(h, 1, {0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0})"), "");
}

TEST_F(UIUtilBridgeTest, RestartsTheParticleSystemsBelowANode) {
    ParticleSystem& system = ParticleSystem::AddTo(*Node::Create("sparks", &BindQuad(1, {})->GetNode()));
    system.Stop();
    // An unknown number is ignored. With a known one the system is found although it sits on a
    // child node.
    lua.Run("Util.ResetParticleSystem(h, 99)");
    EXPECT_FALSE(system.IsPlaying());
    lua.Run("Util.ResetParticleSystem(h, 1)");
    EXPECT_TRUE(system.IsPlaying());
}

}  // namespace
