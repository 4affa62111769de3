/*
 * Exercises anchors, which tie the sides of a rectangle to a node, a panel or a camera. Most tests
 * build quads that start at 100 by 100, tie them with Anchor, let Frames evaluate the anchors and
 * read the result with Placement. The positions are local and belong to the pivot, which is the
 * centre unless a test changes it. Several tests repeat this below a layer or window whose scale
 * is nothing or that is hidden, where the numbers must come out as if it were shown.
 */
#include "tests/support/Bytes.h"
#include "tests/support/UIFixture.h"
#include "ui/facade/UIShowFacade.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;
using runtime::Vec4;
using UIEnum::eAnchorUpdate;

class UIRectTest : public UIFixture {
protected:
    /// Returns the local x and y, the width and the height.
    static Vec4 Placement(const UIWidget* widget) {
        const Vec3 position = widget->Transform().LocalPosition();
        return {position.x, position.y, static_cast<float>(widget->width()), static_cast<float>(widget->height())};
    }
    // A positive inset moves all four sides inwards, so the rectangle loses twice the inset in
    // both directions. A negative one makes it larger than the target.
    static void Anchor(UIRect* rect, Node* target, int inset = 0) {
        rect->UpdateAnchorPoint(AnchorType::Unified);
        rect->SetAnchorGoAbs(target, inset, inset, -inset, -inset);
    }
};

TEST_F(UIRectTest, ANodeWithoutCallbackIsDeliveredWithIdZero) {
    StreamDataBehaviour::s_DicClickID[root->Id()] = luaBridge::CallbackId(7);
    StreamDataBehaviour::SelectUserID(StreamDataBehaviour::s_DicClickID, *root);
    EXPECT_EQ(StreamDataBehaviour::s_UserID, 7);
    // The first lookup has left 7 in the static s_UserID, so the 0 shows that a lookup without an
    // entry overwrites the old value.
    StreamDataBehaviour::SelectUserID(StreamDataBehaviour::s_DicPressID, *root);
    EXPECT_EQ(StreamDataBehaviour::s_UserID, 0);
}

TEST_F(UIRectTest, AnAnchorPicksTheNearestSideAndRoundsHalvesUp) {
    AnchorPoint anchor;
    // The arguments are the offsets from the left, the centre and the right, and the smallest
    // magnitude wins. Here 2.5 is less than 4 and 5, so the left is taken and -2.5 rounds up to
    // -2.
    anchor.SetToNearestAbs(-2.5f, 5, 4);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(0.0f, -2));
    anchor.SetToNearestAbs(7, 2.5f, 4);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(0.5f, 3));
    // Offsets of equal size, here 2 and -2, rule each other out, and the right side is taken with
    // its 9.
    anchor.SetToNearestAbs(2, -2, 9);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(1.0f, 9));
}

TEST_F(UIRectTest, AStoredAnchorFindsItsTargetById) {
    // The stream holds the id of the target, the absolute offset and then the relative position.
    RuvoStream stream = Bytes().Int(7, -12).Float(0.5).Stream();
    AnchorPoint anchor;
    anchor.UnSerializable(stream);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(0.5f, -12));

    anchor.BuildRef({{7, &root->Transform()}});
    EXPECT_EQ(anchor.target, &root->Transform());
    // An id that is not in the map leaves the target as it was. An id that leads to an object of
    // another type clears it, as the next call shows.
    anchor.BuildRef({{8, root}});
    EXPECT_TRUE(anchor._HasTarget);
    anchor.BuildRef({{7, root}});  // This is no transform.
    EXPECT_FALSE(anchor._HasTarget);
}

TEST_F(UIRectTest, AWidgetFollowsTheScreenAPanelOrACamera) {
    QuadWidget* toPanel = AddQuad();
    QuadWidget* toCamera = AddQuad();
    toPanel->updateAnchors = toCamera->updateAnchors = eAnchorUpdate::eOnUpdate;
    // With an inset of 10 the screen of 800 by 600 leaves 780 by 580, and the later one of 1000 by
    // 400 leaves 980 by 380.
    Anchor(toPanel, root, 10);
    Anchor(toCamera, &camera->GetNode());
    Frames();
    EXPECT_EQ(Placement(toPanel), (Vec4{0, 0, 780, 580}));
    EXPECT_EQ(Placement(toCamera), (Vec4{0, 0, 800, 600}));

    runtime::Screen::SetResolution(1000, 400, false);
    Frames();
    EXPECT_EQ(Placement(toPanel), (Vec4{0, 0, 980, 380}));
}

TEST_F(UIRectTest, TheUpdateModeDecidesWhenAnchorsAreEvaluated) {
    // The numbers are the follower's widths after its target has grown from 100 to 200, first
    // after a frame and then after the follower was disabled and enabled.
    for (const auto& [mode, afterFrame, afterEnabling] : {std::tuple{eAnchorUpdate::eOnUpdate, 200, 200},
                                                          {eAnchorUpdate::eOnEnable, 100, 200},
                                                          {eAnchorUpdate::eOnStart, 100, 100}}) {
        QuadWidget* target = AddQuad();
        QuadWidget* follower = AddQuad();
        follower->updateAnchors = mode;
        Anchor(follower, &target->GetNode());
        // These frames let the follower start while the target is still 100 wide. Without them
        // even eOnStart would see 200.
        Frames();
        target->Setwidth(200);
        Frames();
        EXPECT_EQ(follower->width(), afterFrame);
        follower->SetEnabled(false);
        follower->SetEnabled(true);
        EXPECT_EQ(follower->width(), afterEnabling);
        // An explicit call evaluates the anchors whatever the mode is.
        follower->UpdateAnchors();
        EXPECT_EQ(follower->width(), 200);
    }
}

TEST_F(UIRectTest, AChainOfAnchorsSettlesInOneFrameAndACycleEnds) {
    QuadWidget* last = AddQuad();  // It is updated before the widgets that it depends on.
    QuadWidget* middle = AddQuad();
    QuadWidget* first = AddQuad();
    last->updateAnchors = middle->updateAnchors = first->updateAnchors = eAnchorUpdate::eOnUpdate;
    Anchor(last, &middle->GetNode(), 5);
    Anchor(middle, &first->GetNode(), 5);
    Frames();
    first->SetDimensions(300, 200);
    Frames();
    // Two links with an inset of 5 take off 10 each, so 300 by 200 becomes 280 by 180 without a
    // frame of delay.
    EXPECT_EQ(Placement(last), (Vec4{0, 0, 280, 180}));

    // This closes the ring. Each pass round it takes off another 20, until the sizes stop at the
    // smallest allowed one, which is 2.
    Anchor(first, &last->GetNode());
    Frames(20);
    EXPECT_EQ(last->height(), 2);
}

TEST_F(UIRectTest, ASideWithoutTargetStaysWhereItIs) {
    QuadWidget* target = AddQuad(root, {200, 0, 0});
    QuadWidget* widget = AddQuad(root, {0, 30, 0});
    widget->updateAnchors = eAnchorUpdate::eOnUpdate;
    widget->UpdateAnchorPoint(AnchorType::Advanced);
    // The target's left edge is at 200 - 50 = 150, so the right side goes to 140. The left side
    // stays at -50, which gives a width of 190 and a centre of 45.
    widget->rightAnchor.SetRelative(&target->Transform(), 0, -10);
    Frames();
    EXPECT_TRUE(widget->GetIsAnchoredHorizontally());
    EXPECT_FALSE(widget->GetIsAnchoredVertically());
    EXPECT_EQ(Placement(widget), (Vec4{45, 30, 190, 100}));

    // Once the target is gone the widget counts as unanchored, but it keeps the last rectangle
    // instead of going back to its old size.
    runtime::Destroy(&target->GetNode());
    Frames();
    EXPECT_FALSE(widget->GetIsAnchoredHorizontally());
    EXPECT_EQ(Placement(widget), (Vec4{45, 30, 190, 100}));
}

TEST_F(UIRectTest, AWidgetThatFollowsAPointHidesWhileThatIsBehindTheCamera) {
    Node* point = WgtTools::AddChildStepLayer(root);
    point->Transform().SetLocalPosition({40, 20, 5});
    QuadWidget* widget = AddQuad();
    widget->updateAnchors = eAnchorUpdate::eOnUpdate;
    widget->hideIfOffScreen = true;
    // The node has no size of its own, so the inset of -10 makes a square of 20 around it.
    Anchor(widget, point, -10);
    Frames();
    EXPECT_EQ(Placement(widget), (Vec4{40, 20, 20, 20}));
    EXPECT_TRUE(widget->isVisible());

    point->Transform().SetLocalPosition({40, 20, -5});
    Frames();
    EXPECT_EQ(widget->finalAlpha, 0);
    EXPECT_FALSE(widget->hasVertices());
}

TEST_F(UIRectTest, SetScreenRectNeedsAnchorsAndCountsFromTheTopLeft) {
    QuadWidget* widget = AddQuad();
    EXPECT_THROW(widget->SetScreenRect(10, 20, 100, 50), runtime::NullReferenceError);
    // The error comes before any anchor is given a target, so a failed call leaves the widget
    // unanchored.
    EXPECT_FALSE(widget->leftAnchor.target);

    widget->UpdateAnchorPoint(AnchorType::Unified);
    widget->SetScreenRect(10, 20, 100, 50);
    // The screen reaches from -400 to 400 and from -300 to 300. The centre is therefore at -400 +
    // 10 + 50 = -340 and at 300 - 20 - 25 = 255.
    EXPECT_EQ(Placement(widget), (Vec4{-340, 255, 100, 50}));

    widget->UpdateAnchorPoint(AnchorType::None);
    EXPECT_FALSE(widget->isAnchored());
    EXPECT_FALSE(widget->topAnchor.target);
    EXPECT_EQ(std::pair(widget->topAnchor.relative, widget->topAnchor.absolute), std::pair(1.0f, 0));
}

TEST_F(UIRectTest, ResizingOrMovingAnAnchoredWidgetMovesItsAnchors) {
    using enum UIEnum::ePivot;
    // With a centred pivot both sides move by the same whole number, so the change is rounded down
    // to an even one: 3 becomes 2 and -3 becomes -4. With a pivot at a side that side stays, and
    // the opposite one takes the whole change.
    for (const auto& [pivot, width, left, right] : {std::tuple{eCenter, 103, -1, 1},
                                                    {eCenter, 97, 2, -2},
                                                    {eCenter, 101, 0, 0},
                                                    {eLeft, 103, 0, 3},
                                                    {eTopRight, 97, 3, 0}}) {
        // Every case gets a fresh parent of 100 by 100, so the offsets start at 0.
        QuadWidget* widget = AddQuad(&AddQuad()->GetNode());
        widget->SetrawPivot(pivot);
        Anchor(widget, widget->GetNode().Parent());
        widget->Setwidth(width);
        widget->UpdateAnchors();
        EXPECT_EQ(std::pair(widget->leftAnchor.absolute, widget->rightAnchor.absolute), std::pair(left, right));
        EXPECT_EQ(widget->width(), 100 + right - left);
    }

    QuadWidget* widget = AddQuad();
    Anchor(widget, root);
    widget->SetRect(10, 20, 60, 40);
    // The rectangle has its centre at 40, 40. The move by 4.5 is rounded up to 5, which gives 45,
    // and -2 gives 38.
    WgtMath::MoveRect(*widget, 4.5f, -2);
    EXPECT_EQ(Placement(widget), (Vec4{45, 38, 60, 40}));

    // Without a target for the top the bottom edge stays at 38 - 20 = 18. The new height goes
    // upwards, and the centre is at 18 + 25 = 43.
    widget->topAnchor.SetTarget(nullptr);
    widget->Setheight(50);
    EXPECT_EQ(Placement(widget), (Vec4{45, 43, 60, 50}));
}

TEST_F(UIRectTest, AWidgetIsAnchoredExactlyWhileItsWindowGrowsFromNothing) {
    Node* window = WgtTools::AddChildStepLayer(root);
    window->Transform().SetLocalScale({});
    QuadWidget* frame = AddQuad(window);
    Node* group = WgtTools::AddChildStepLayer(&frame->GetNode());
    group->Transform().SetLocalPosition({30, 0, 0});
    QuadWidget* widget = AddQuad(group);
    // With a scale of 0 all world positions below the window coincide, so the result has to come
    // from the local positions. The group is 30 to the right of the frame, hence the -30.
    Anchor(widget, &frame->GetNode(), 10);
    Frames();
    EXPECT_EQ(Placement(widget), (Vec4{-30, 0, 80, 80}));
}

TEST_F(UIRectTest, AWidgetThatCoversTheScreenIsHiddenWithItsLayer) {
    Node* layer = WgtTools::AddChildStepLayer(root);
    auto* view = Add<UIPanel>(layer);
    for (const eAnchorUpdate mode : {eAnchorUpdate::eOnUpdate, eAnchorUpdate::eOnEnable}) {
        layer->Transform().SetLocalScale(luaBridge::UIShowFacade::HIDE_S);
        QuadWidget* widget = AddQuad(&view->GetNode());
        widget->updateAnchors = mode;
        Anchor(widget, &view->GetNode());
        Frames();
        EXPECT_EQ(Placement(widget), (Vec4{0, 0, 800, 600}));
        // The new width is set while the layer is hidden. It has to end up in the anchors, or
        // showing the layer would bring back 800.
        widget->Setwidth(700);
        Frames();
        layer->Transform().SetLocalScale({1, 1, 1});
        Frames();
        EXPECT_EQ(Placement(widget), (Vec4{0, 0, 700, 600}));
    }
}

TEST_F(UIRectTest, AMaskKeepsTheSizeOfTheScreenWhenItsWindowHasGrownFromNothing) {
    Node* window = WgtTools::AddChildStepLayer(root);
    window->Transform().SetLocalScale({});
    QuadWidget* mask = AddQuad(window);
    mask->updateAnchors = eAnchorUpdate::eOnEnable;
    Anchor(mask, root);
    // If the scale were taken literally, a mask in a window at 0.1 would need 8000 by 6000 to
    // cover the screen.
    for (const float scale : {0.0f, 0.1f, 1.0f}) {
        window->Transform().SetLocalScale({scale, scale, scale});
        Frames();
        EXPECT_EQ(Placement(mask), (Vec4{0, 0, 800, 600}));
    }
}

TEST_F(UIRectTest, ARectangleThatIsSetInAHiddenLayerIsThereWhenItIsShown) {
    Node* layer = WgtTools::AddChildStepLayer(root);
    QuadWidget* widget = AddQuad(layer);
    auto* list = Add<UIPanel>(layer);
    list->Setclipping(UIEnum::eClipping::eSoftClip);
    for (UIRect* rect : {static_cast<UIRect*>(widget), static_cast<UIRect*>(list)}) {
        rect->updateAnchors = eAnchorUpdate::eOnUpdate;
        Anchor(rect, root);
    }
    // The widget and the list have started before the layer is hidden. The widget named unseen is
    // created and given its rectangle without having had a frame.
    Frames();
    layer->Transform().SetLocalPosition(luaBridge::UIShowFacade::HIDE_POS);
    layer->Transform().SetLocalScale(luaBridge::UIShowFacade::HIDE_S);
    QuadWidget* free = AddQuad(layer, {30, 40, 0});
    // Moving the pivot to the top left corner takes the node from 30, 40 to 30 - 50 and 40 + 50,
    // also in a hidden layer.
    free->Setpivot(UIEnum::ePivot::eTopLeft);
    EXPECT_EQ(Placement(free), (Vec4{-20, 90, 100, 100}));
    widget->SetRect(-300, -100, 400, 240);
    list->SetRect(-300, -100, 400, 240);
    QuadWidget* unseen = AddQuad(layer);
    Anchor(unseen, root);
    unseen->SetRect(-300, -100, 400, 240);
    Frames();
    layer->Transform().SetLocalPosition({});
    layer->Transform().SetLocalScale({1, 1, 1});
    Frames();
    // The rectangle is given by its lower left corner, so its centre is at -300 + 200 and -100 +
    // 120.
    EXPECT_EQ(Placement(widget), (Vec4{-100, 20, 400, 240}));
    EXPECT_EQ(Placement(unseen), (Vec4{-100, 20, 400, 240}));
    const Vec4 region = list->baseClipRegion();
    EXPECT_EQ(WgtTools::Round({region.x, region.y, 0}), (Vec3{-100, 20, 0}));
    EXPECT_EQ(WgtTools::Round({region.z, region.w, 0}), (Vec3{400, 240, 0}));
}

TEST_F(UIRectTest, ACloneIsAnchoredWithinItsOwnTree) {
    QuadWidget* frame = AddQuad();
    Anchor(AddQuad(&frame->GetNode()), &frame->GetNode(), 10);
    Frames();

    Node* copy = WgtTools::AddChildTemplate(root, &frame->GetNode());
    copy->Get<UIWidget>()->SetDimensions(300, 200);
    Frames();
    // Had the child of the copy kept its anchors on the original frame, it would be 80 by 80.
    EXPECT_EQ(Placement(copy->ChildAt(0)->Get<UIWidget>()), (Vec4{0, 0, 280, 180}));
    EXPECT_EQ(panel->widgets.size(), 4u);
}

TEST_F(UIRectTest, ParentAndChildMaySwapPlaces) {
    QuadWidget* a = AddQuad();
    QuadWidget* b = AddQuad(&a->GetNode());
    Frames();
    EXPECT_EQ(b->parent(), a);
    EXPECT_EQ(b->root(), root->Get<UIRoot>());

    // The child is detached first, since a node cannot become the child of its own descendant. The
    // qualified calls run the version of UIRect and bypass any override.
    b->GetNode().SetParent(nullptr, runtime::Keep::Local);
    b->UIRect::ParentHasChanged();
    a->GetNode().SetParent(&b->GetNode(), runtime::Keep::Local);
    a->UIRect::ParentHasChanged();
    b->SetAlpha(0.5f);
    EXPECT_EQ(a->parent(), b);
    // No frame has passed, so the alpha arrives through the new link between parent and child.
    EXPECT_EQ(a->finalAlpha, 0.5f);
}

}  // namespace
