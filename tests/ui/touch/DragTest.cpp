/*
 * Plays scripted touches against the drag components and checks positions, parents and what a
 * release leaves behind. DragThrough puts the finger down and moves it but does not lift it, so a
 * test sends Phase::Ended itself when it wants a release. Coasting, springing back and holding
 * need Frames to run before they can be checked. The list behind Dragged is static, so a drag left
 * open in one step would be counted in the next.
 */
#include <gmock/gmock.h>

#include "kernel/app/CallTimer.h"
#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Scope.h"
#include "tests/support/Allocations.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/drag/UIDragCamera.h"
#include "ui/controls/drag/UIDragDropContainer.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/drag/UIDragObject.h"
#include "ui/controls/drag/UIDragResize.h"
#include "ui/controls/drag/UIDraggableCamera.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/drag/CommonDragDropItem.h"
#include "ui/facade/drag/Joystick.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec2;
using UIEnum::eRestriction;

class DragTest : public UIInputFixture {
protected:
    // The first point is recognised by its address, so a later point with equal coordinates still
    // counts as a move.
    static void DragThrough(std::initializer_list<Vec2> points) {
        for (const Vec2& point : points) {
            Touch(&point == points.begin() ? Phase::Began : Phase::Moved, point);
        }
    }
    // Ignores z and compares the local position, so the same call means another place once a drop
    // has changed the parent.
    static testing::AssertionResult IsAt(const Node& node, Vec2 expected, float tolerance = 0.01f) {
        const runtime::Vec3 position = node.Transform().LocalPosition();
        return Length(Vec2{position.x, position.y} - expected) <= tolerance
                   ? testing::AssertionSuccess()
                   : testing::AssertionFailure() << ToText(position);
    }
    template <class Item = UIDragDropItem>
    Item* AddItem(runtime::Vec3 position = {}) {
        Item* item = AddTarget(position, 5, home)->Add<Item>();
        Frames();
        return item;
    }
    static std::size_t Dragged() { return UIDragDropItem::draggedItems().size(); }

    Node* const dragRoot = &Add<UIDragDropRoot>()->GetNode();
    Node* const home = WgtTools::AddChildStepLayer(root);
};

TEST_F(DragTest, AnItemMovesToTheContainerAndBothGridsCloseUp) {
    home->Add<UIGrid>()->cellWidth = 150;
    Node& item = AddItem()->GetNode();
    Node* neighbour = AddTarget({150, 0, 0}, 0, home);
    Node& box = Add<UIDragDropContainer>(root, {-200, -200, 0})->GetNode();
    AddTarget({}, 0, &box);
    UIGrid* inner = Add<UIGrid>(&box);
    box.Get<UIDragDropContainer>()->reparentTarget = &inner->Transform();

    // The item ends up exactly under the finger, so the distance covered before the drag began is
    // not lost. UIDragObject below does lose it.
    DragThrough({{0, 0}, {-100, -100}, {-210, -190}});
    EXPECT_EQ(item.Parent(), dragRoot);
    EXPECT_TRUE(IsAt(item, {-210, -190}));
    // The gap closes while the finger is still down: the neighbour goes from 150, one cell width,
    // to 0.
    EXPECT_TRUE(IsAt(*neighbour, {0, 0}));
    Touch(Phase::Ended, {-210, -190});
    Frames();
    EXPECT_EQ(item.Parent(), &inner->GetNode());
    EXPECT_TRUE(IsAt(item, {0, 0}));
    EXPECT_TRUE(UICamera::HasCollider(&item));
    EXPECT_EQ(Dragged(), 0u);
}

TEST_F(DragTest, RestrictionsDecideWhenADragBegins) {
    UIDragDropItem* item = AddItem();
    // The finger goes 45 up and only 10 sideways, which counts as vertical. ePressAndHold refuses
    // it because the finger moves without waiting.
    for (const auto& [restriction, dragged] :
         {std::pair{eRestriction::eHorizontal, 0u}, {eRestriction::ePressAndHold, 0u}, {eRestriction::eVertical, 1u}}) {
        item->restriction = restriction;
        DragThrough({{0, 0}, {10, 45}});
        EXPECT_EQ(Dragged(), dragged);
        Touch(Phase::Ended, {10, 45});
        EXPECT_EQ(item->GetNode().Parent(), home);
    }

    // A held item is put down again even though the finger never moved.
    item->restriction = eRestriction::ePressAndHold;
    Touch(Phase::Began, {0, 20});
    Frames(4, 0.3);
    EXPECT_EQ(Dragged(), 1u);
    Touch(Phase::Ended, {0, 20});
    EXPECT_EQ(Dragged(), 0u);
    EXPECT_TRUE(UICamera::HasCollider(&item->GetNode()));
}

TEST_F(DragTest, AnInterruptedDragLeavesNothingBehind) {
    // Destroying home has to come last, because AddItem and the parent check of the earlier rounds
    // still use it.
    const std::function<void(Node&)> interruptions[] = {
        [](Node& node) { node.SetActive(false); }, [](Node& node) { runtime::Destroy(&node); },
        [](Node& node) { node.Get<UIDragDropItem>()->OnFocus(false); },
        [](Node& node) { node.Get<UIDragDropItem>()->interactable = false; },
        [this](Node&) { runtime::Destroy(home); }};
    for (const auto& interrupt : interruptions) {
        const runtime::Ref<Node> node = &AddItem()->GetNode();
        DragThrough({{0, 0}, {200, 0}});
        ASSERT_EQ(Dragged(), 1u);
        interrupt(*node);
        // The finger is still down after the interruption, so its remaining events must not revive
        // the drag or reach a destroyed item.
        Touch(Phase::Moved, {220, 0});
        Touch(Phase::Ended, {220, 0});
        EXPECT_EQ(Dragged(), 0u);
        EXPECT_EQ(dragRoot->ChildCount(), 0);
        EXPECT_TRUE(!node || node->Parent() == home);
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(DragTest, ACopyFollowsTheFingerAndIsDestroyedOnRelease) {
    UIDragDropItem* item = AddItem();
    item->cloneOnDrag = true;
    for (int round = 0; round < 2; ++round) {
        DragThrough({{0, 0}, {60, 0}, {200, 50}});
        ASSERT_EQ(dragRoot->ChildCount(), 1);
        const runtime::Ref<Node> copy = dragRoot->ChildAt(0);
        EXPECT_TRUE(IsAt(*copy, {200, 50}));
        EXPECT_TRUE(IsAt(item->GetNode(), {0, 0}));
        Touch(Phase::Ended, {200, 50});
        EXPECT_FALSE(copy);
    }
}

TEST_F(DragTest, TheScriptsItemWaitsForMovementOrATriggerAndReportsTheDrop) {
    auto* item = AddItem<CommonDragDropItem>();
    Node* target = AddTarget({200, 0, 0});
    item->cloneOnDrag = true;
    item->cloneTemplete = &Add<UISprite>(&item->GetNode())->GetNode();
    item->cloneTemplete->SetActive(false);  // Such as an icon that is hidden in this item of a list.
    item->LuaObjID = 7;
    std::vector<std::pair<int32_t, Node*>> drops;
    // Stores the id and not the pointer, because the copy need not outlive the release.
    item->OnDragCloneEndCallBack = [&](CommonDragDropItem* copy, Node* surface) {
        drops.emplace_back(copy->LuaObjID, surface);
    };

    item->restriction = eRestriction::ePressAndHold;
    item->SetPressDragDis(20);
    Touch(Phase::Began, {});
    // Holding alone is not enough here: after SetPressDragDis(20) the finger also has to move,
    // which the step to 21 does.
    Frames(4, 0.3);
    EXPECT_EQ(Dragged(), 0u);
    Touch(Phase::Moved, {21, 0});
    Frames();
    ASSERT_EQ(Dragged(), 1u);
    EXPECT_EQ(dragRoot->GetBelow<UISprite>()->GetAlpha(), 0.65f);
    Touch(Phase::Moved, {200, 0});
    EXPECT_TRUE(IsAt(*dragRoot->ChildAt(0), {200, 0}));
    Touch(Phase::Ended, {200, 0});
    EXPECT_THAT(drops, testing::ElementsAre(std::pair(7, target)));

    item->restriction = eRestriction::eNone;
    item->SetManualTrigger(true);
    // No finger is down yet, and this call is not remembered: the 45 units that follow start
    // nothing. The second Trigger works because it comes during the touch.
    item->Trigger();
    DragThrough({{0, 0}, {45, 0}});
    EXPECT_EQ(Dragged(), 0u);
    item->Trigger();
    EXPECT_EQ(Dragged(), 1u);
    Touch(Phase::Ended, {45, 0});
    EXPECT_EQ(drops.size(), 2u);
}

TEST_F(DragTest, ADraggedObjectCoastsAndStaysInItsPanel) {
    auto* area = Add<UIPanel>();
    area->Setclipping(UIEnum::eClipping::eConstrainButDontClip);
    area->SetbaseClipRegion({0, 0, 400, 400});
    Node& node = *AddTarget({}, 0, &area->GetNode());
    node.SetActive(false);
    auto* object = node.Add<UIDragObject>();
    object->target = &node.Transform();
    object->restrictWithinPanel = true;
    object->SetdragMovement({1, 0, 0});
    node.SetActive(true);
    Frames();

    // The move to 45 only starts the drag and is not applied. The next one, from 45 to 65, gives x
    // = 20, and its y is dropped because dragMovement is zero there.
    DragThrough({{0, 0}, {45, 0}, {65, 20}});
    EXPECT_TRUE(IsAt(node, {20, 0}));
    Touch(Phase::Ended, {65, 20});
    Frames(60);
    const float rest = node.Transform().LocalPosition().x;
    EXPECT_GT(rest, 22);

    // During the drag the node may leave the panel: rest + (380 - rest - 45) = 335. After the
    // release it springs back to 150, which is 50 short of the panel edge at 200.
    DragThrough({{rest, 0}, {rest + 45, 0}, {380, 0}});
    EXPECT_GT(node.Transform().LocalPosition().x, 300);
    Touch(Phase::Ended, {380, 0});
    Frames(100);
    EXPECT_TRUE(IsAt(node, {150, 0}, 1));

    // This effect allows no overshoot: 150 - 485 would be -335, but the node stops at -150 with
    // the finger still down.
    object->dragEffect = UIEnum::eDragEffect::eMomentum;
    DragThrough({{150, 0}, {105, 0}, {-380, 0}});
    EXPECT_TRUE(IsAt(node, {-150, 0}, 1));
}

TEST_F(DragTest, AHandleResizesWithinItsLimits) {
    QuadWidget* widget = AddQuad(root, {-100, 100, 0});
    AddTarget()->Add<UIDragResize>()->target = widget;
    // The first 50 units start the drag, so the width grows by 110 - 50 = 60 and the height by 40.
    // The left and top edges stay at -150 and 150, hence the centre moves by half the growth.
    DragThrough({{0, 0}, {50, 0}, {110, -40}});
    EXPECT_EQ(widget->width(), 160);
    EXPECT_EQ(widget->height(), 140);
    EXPECT_TRUE(IsAt(widget->GetNode(), {-70, 80}));
    // Counted the same way, the width would be 100 + (-200 - 50) = -150, so both sizes stop at
    // their lower limit of 100.
    Touch(Phase::Moved, {-200, 200});
    EXPECT_EQ(widget->width(), 100);
    EXPECT_EQ(widget->height(), 100);
}

TEST_F(DragTest, ADraggedCameraSpringsBackOverItsContent) {
    QuadWidget* map = AddQuad();
    map->SetDimensions(1000, 600);
    AddCollider(map->GetNode());
    auto* draggable = camera->GetNode().Add<UIDraggableCamera>();
    draggable->rootForBounds = &map->Transform();
    map->GetNode().Add<UIDragCamera>()->draggableCamera = draggable;
    Frames();

    // The camera moves against the finger: after the 50 units that start the drag, 300 to the left
    // take it 300 to the right.
    DragThrough({{0, 0}, {-50, 0}, {-350, 0}});
    EXPECT_TRUE(IsAt(camera->GetNode(), {300, 0}));
    Touch(Phase::Ended, {-350, 0});
    Frames(200);
    // The map ends at x = 500 and the view is 800 wide, so at 100 the edge of the view, 100 + 400,
    // meets the edge of the map.
    EXPECT_TRUE(IsAt(camera->GetNode(), {100, 0}, 1));
    DragThrough({{0, 0}, {-50, 0}, {-350, 0}});
    // No Ended follows, so switching off the handle must itself release the camera, which would
    // otherwise stay at 400.
    map->GetNode().Get<UIDragCamera>()->SetEnabled(false);
    Frames(200);
    EXPECT_TRUE(IsAt(camera->GetNode(), {100, 0}, 1)) << "also if its handle is switched off during a drag";

    auto* unbounded = Add<UIDraggableCamera>();
    Frames();
    EXPECT_FALSE(unbounded->Enabled());
    EXPECT_TRUE(log.Contains(" needs the Root For Bounds parameter to be set UIDraggableCamera"));
}

TEST_F(DragTest, TheJoystickFollowsItsFingerAndHidesOnlyWhenIdle) {
    Joystick::TouchDragProcess(1, 1, 0, 0);
    EXPECT_FALSE(Joystick::IsDragging());
    auto* stick = Add<Joystick>();
    stick->parentTrans = &root->Transform();
    stick->texArea = Add<UISprite>(&stick->GetNode());
    stick->texTouch = Add<UISprite>(&stick->GetNode());
    Frames();
    // Timers now see a huge elapsed time, so waitLong makes pending calls due without waiting. The
    // delegate is put back when the test ends.
    const runtime::ScopedAssign<runtime::Delegate<double()>> clock(ZUroz::IntervalTimer::getDistanceTime,
                                                                   [] { return 100000.0; });
    const auto waitLong = [] {
        for (int i = 0; i < 4; ++i) {
            ZUroz::CallTimer::SingletonUpdate(0, 0);
        }
    };

    // Two taps, each of which schedules the hiding.
    Joystick::ResetIfRelease(0);
    Joystick::ResetIfRelease(0);
    // Finger 2 owns the stick from here. Neither of the next moves starts a drag: one comes from
    // finger 1, the other lies at x = 801, just past the 800 wide screen.
    Joystick::ClickBegin(300, 200, 0, 2);
    Joystick::TouchDragProcess(310, 200, 0, 1);
    Joystick::TouchDragProcess(801, 200, 0, 2);
    EXPECT_FALSE(Joystick::IsDragging());
    // The stick stands where the finger went down: (300, 200) is (-100, -100) from the centre of
    // the 800 by 600 screen. The thumb follows up to a radius of 40, so an offset of 100 becomes
    // 40 while one of 20 stays. Angles run clockwise from up.
    for (const auto& [point, thumb, angle] :
         {std::tuple{Vec2{400, 200}, Vec2{40, 0}, -90}, {{300, 0}, {0, -40}, -180}, {{280, 200}, {-20, 0}, -270}}) {
        Joystick::TouchDragProcess(point.x, point.y, 0, 2);
        EXPECT_TRUE(IsAt(stick->GetNode(), {-100, -100}));
        EXPECT_TRUE(IsAt(stick->texTouch->GetNode(), thumb));
        EXPECT_NEAR(stick->texArea->Transform().LocalEuler().z, angle, 0.01);
    }
    // The hiding scheduled by the two taps comes due now but must not affect a stick in use, and
    // neither must the release of finger 1.
    waitLong();
    Joystick::ResetIfRelease(1);
    EXPECT_TRUE(stick->GetNode().Active());
    EXPECT_NEAR(Joystick::GetDirXY().x, -1, 1e-4);

    Joystick::ResetIfRelease(2);
    EXPECT_EQ(Joystick::GetDirXY(), Vec2{});
    // The rate is how far out the thumb was, 20 / 40, and outlasts the release, while the
    // direction is cleared.
    EXPECT_NEAR(Joystick::GetMoveRate(), 0.5, 1e-4);
    waitLong();
    EXPECT_FALSE(stick->GetNode().Active());
    Joystick::SetPos();
    EXPECT_TRUE(stick->GetNode().Active());
}

TEST_F(DragTest, TheWheelMovesAnObjectAndACamera) {
    Node& node = *AddTarget();
    auto* object = node.Add<UIDragObject>();
    object->target = &node.Transform();
    object->scrollMomentum = {0, 10, 0};
    auto* draggable = camera->GetNode().Add<UIDraggableCamera>();
    draggable->rootForBounds = &root->Transform();
    draggable->scrollWheelFactor = 1;
    node.Add<UIDragCamera>()->draggableCamera = draggable;
    Frames();
    // The wheel acts on what is under the mouse, so the mouse is placed first. One report moves
    // both, as both components sit on this node.
    MoveMouse({});
    runtime::Input::ReportScroll(1);
    Frames(3);
    EXPECT_GT(node.Transform().LocalPosition().y, 0);
    EXPECT_GT(camera->Transform().LocalPosition().y, 0);
}

TEST_F(DragTest, CoastingAllocatesNothing) {
    Node& node = *AddTarget();
    auto* object = node.Add<UIDragObject>();
    object->target = &node.Transform();
    object->restrictWithinPanel = true;
    QuadWidget* map = AddQuad(root, {0, -200, 0}, -1);
    AddCollider(map->GetNode());
    auto* draggable = camera->GetNode().Add<UIDraggableCamera>();
    draggable->rootForBounds = &map->Transform();
    map->GetNode().Add<UIDragCamera>()->draggableCamera = draggable;
    Frames();
    for (const Vec2 start : {Vec2{}, Vec2{0, -200}}) {
        DragThrough({start, start + Vec2{45, 0}, start + Vec2{90, 0}});
        Touch(Phase::Ended, start + Vec2{90, 0});
        // Keeps what the release itself may allocate out of the count, which covers only the
        // coasting.
        Frames(3);
        const Allocations allocations;
        Frames(5);
        EXPECT_EQ(allocations.Count(), 0);
        Frames(100);
    }
}

}  // namespace
