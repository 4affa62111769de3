/*
 * Drives simulated touches, mouse moves and keys through UICamera and checks which nodes receive
 * which events. Recorder nodes append what they get to one shared string, which a test takes and
 * compares, so both the order and the absence of events are checked. Other tests cast single
 * pointers to see which node wins a spot. The rest cover selection, receivers that destroy things
 * or throw in the middle of an event, changes of the screen, and allocations. Targets reach 50
 * units from their centre, which most positions below rely on.
 */
#include <functional>

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "tests/support/Allocations.h"
#include "tests/support/UIInputFixture.h"
#include "ui/input/UIEventListener.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::ScopedAssign;
using UIEnum::eControlScheme;
namespace Key = runtime::Key;

/// Appends each UI event of its node to `events`, as "A.Press(True) ".
class EventRecorder : public StreamDataBehaviour {
public:
    // Registers one message per entry of kNames by expanding the index sequence, so a name added
    // there is handled without further code.
    static void Describe(runtime::TypeInfo<EventRecorder>& type) {
        type.Name("EventRecorder").Base<StreamDataBehaviour>();
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            (type.Message(std::string("On") + kNames[I], &EventRecorder::Record<I>), ...);
        }
        (std::make_index_sequence<std::size(kNames)>());
    }
    // Shared by the recorders so that events of different nodes keep their common order. It also
    // outlives a node destroyed in the middle of a test.
    static inline std::string events;
    // Runs once the event has been written, so the text is complete even if this destroys the node
    // or throws.
    std::function<void(std::string_view)> after;

private:
    static constexpr const char* kNames[] = {"Press",   "Click",     "DoubleClick", "LongPress", "Select",
                                             "Hover",   "DragStart", "Drag",        "DragOver",  "DragOut",
                                             "DragEnd", "Drop",      "Scroll",      "Tooltip",   "Navigate"};
    // The index picks the event name at compile time, since a message handler is not told which
    // event called it. An object argument is written as its name, a vector as its x alone, and an
    // empty argument without brackets.
    template <std::size_t I>
    void Record(const runtime::Value& argument) {
        std::string text = argument.AsObject() != nullptr ? argument.AsObject()->Name() : argument.ToText();
        if (const auto* delta = argument.If<runtime::Vec2>()) {
            text = runtime::ToText(delta->x);
        }
        events += GetNode().Name() + "." + kNames[I] + (text.empty() ? "" : "(" + text + ")") + " ";
        if (after) {
            after(kNames[I]);
        }
    }
};

class UICameraTest : public UIInputFixture {
protected:
    // The text is static, so whatever an earlier test left is dropped here.
    UICameraTest() { Take(); }
    Node* AddNamed(std::string_view name, runtime::Vec3 position = {}, int depth = 0, Node* parent = nullptr) {
        Node* node = AddTarget(position, depth, parent);
        node->SetName(name);
        node->Add<EventRecorder>();
        return node;
    }
    static std::string Take() { return std::exchange(EventRecorder::events, ""); }
    // The event is named without its "On" prefix. A node holds one action, so a second call
    // replaces the first.
    static void After(Node* node, std::string_view event, std::function<void()> action) {
        node->Get<EventRecorder>()->after = [=](std::string_view name) { name == event ? action() : void(); };
    }
    // Casts with a pointer record of its own, so no press or click comes of it. Hover events of
    // forced widgets can still result. A dash means that nothing but the fall-through node was
    // hit.
    static std::string HitAt(runtime::Vec2 position) {
        UICameraMouseOrTouch pointer;
        pointer.pos = OnScreen(position);
        UICamera::Raycast(pointer);
        return pointer.current == UICamera::fallThrough ? "-" : pointer.current->Name();
    }
    // Copies the main camera so that both see the same scene, and differs from it in depth alone.
    UICamera* AddEventCamera(float depth) {
        auto* second = Add<runtime::Camera>();
        second->CopyFrom(*camera);
        second->depth = depth;
        return second->GetNode().Add<UICamera>();
    }
};

TEST_F(UICameraTest, TapsClickAndHeldTouchesDoNot) {
    AddNamed("A");
    Tap();
    EXPECT_EQ(Take(), "A.Press(True) A.Select(True) A.Press(False) A.Click ");
    // A is still selected, so no second Select is sent, and the quick repeat adds a DoubleClick.
    Tap();
    EXPECT_EQ(Take(), "A.Press(True) A.Press(False) A.Click A.DoubleClick ");
    EXPECT_EQ(UICamera::lastClickPosition(), OnScreen({}));
    EXPECT_TRUE(UICamera::activeTouches().empty());

    Pause();
    Touch(Phase::Began, {});
    // Held this long, the press ends without a click although the finger never moved.
    Frames(16);
    Touch(Phase::Ended, {});
    EXPECT_EQ(Take(), "A.Press(True) A.Press(False) ");

    eventCamera->longPressTooltip = true;
    Touch(Phase::Began, {});
    // Thirty frames at 0.1 are long enough for the tooltip and then the long press, in that order.
    Frames(30, 0.1);
    EXPECT_EQ(Take(), "A.Press(True) A.Tooltip(True) A.LongPress ");
}

TEST_F(UICameraTest, DragsSendTheirEventsInOrder) {
    AddNamed("A");
    AddNamed("B", {120, 0, 0});
    // Drops the events of the press itself, so the result starts with the first move.
    const auto drag = [&](float from, float to) {
        Pause();
        Touch(Phase::Began, {from, 0});
        Take();
        Touch(Phase::Moved, {to, 0});
        Touch(Phase::Ended, {to, 0});
        return Take();
    };
    // A move of 39 units is still a click. At 50 it is a drag, and a release over the same node
    // drops A on itself.
    EXPECT_EQ(drag(-25, 14), "A.Press(False) A.Click ");
    EXPECT_EQ(drag(-25, 25), "A.DragStart A.DragOver(A) A.Drag(50) A.DragOut(A) A.DragEnd A.Press(False) A.Drop(A) ");
    // The change of node is reported before the movement, so B gets its DragOver ahead of A's
    // Drag. On release the drag closes before the drop is sent.
    EXPECT_EQ(drag(0, 120),
              "A.DragStart A.DragOver(A) A.DragOut(A) B.DragOver(A) A.Drag(120) "
              "B.DragOut(A) A.DragEnd A.Press(False) B.Drop(A) ");
    // Leaving the node within the thresholds is neither a click nor a drop.
    EXPECT_EQ(drag(45, 75),
              "A.DragStart A.DragOver(A) A.DragOut(A) B.DragOver(A) A.Drag(30) B.DragOut(A) A.DragEnd A.Press(False) ");
    // The 20 units now exceed the click threshold but do not start a drag, so only the release is
    // sent.
    eventCamera->touchClickThreshold = 10;
    EXPECT_EQ(drag(0, 20), "A.Press(False) ");
}

TEST_F(UICameraTest, AReleaseWhileEventsAreIgnoredEndsThePressWithoutAClick) {
    AddNamed("A");
    // Assigned its own value just to have the static flag restored when the test ends.
    const ScopedAssign ignores(UICamera::ignoreAllEvents, false);
    for (const bool isDragged : {false, true}) {
        Touch(Phase::Began, {});
        if (isDragged) {
            Touch(Phase::Moved, {45, 0});
        }
        Take();
        // The flag is raised in mid-press. The release must still close the press and a running
        // drag, or the node would stay pressed, but it sends neither Click nor Drop. A full tap
        // made under the flag sends nothing.
        UICamera::ignoreAllEvents = true;
        Touch(Phase::Ended, {isDragged ? 45.0f : 0.0f, 0});
        EXPECT_EQ(Take(), isDragged ? "A.DragEnd A.Press(False) " : "A.Press(False) ");
        Tap();
        EXPECT_EQ(Take(), "");
        UICamera::ignoreAllEvents = false;
    }
    Pause();
    Tap();
    EXPECT_EQ(Take(), "A.Press(True) A.Press(False) A.Click ");
}

TEST_F(UICameraTest, EachFingerHasItsOwnOverUIFlag) {
    Node* a = AddNamed("A");
    // This finger lies beside A and the next one on it, so the two flags must differ. Ids without
    // a touch, such as 8 and -1, count as not over the UI.
    Touch(Phase::Began, {300, 0}, 0);
    EXPECT_FALSE(UICamera::isOverUI());
    Touch(Phase::Began, {}, 1);
    EXPECT_TRUE(UICamera::isOverUI() && UICamera::IsOverUIFinger(1) && UICamera::IsPressed(a));
    EXPECT_FALSE(UICamera::IsOverUIFinger(0) || UICamera::IsOverUIFinger(8) || UICamera::IsOverUIFinger(-1));
    EXPECT_EQ(UICamera::touchCount(), 2);
    Touch(Phase::Ended, {}, 1);
    // The flag outlives the release until the next frame, so code that runs later in the same
    // frame can still ask.
    EXPECT_TRUE(UICamera::IsOverUIFinger(1));
    Frames();
    EXPECT_FALSE(UICamera::isOverUI() || UICamera::IsOverUIFinger(1));
    Touch(Phase::Ended, {300, 0}, 0);

    // Without multi-touch both fingers share one record: the second one sends no new press, yet a
    // query by its id still answers.
    eventCamera->allowMultiTouch = false;
    Take();
    Touch(Phase::Began, {}, 0);
    Touch(Phase::Began, {}, 1);
    EXPECT_EQ(Take(), "A.Press(True) ");
    EXPECT_TRUE(UICamera::IsOverUIFinger(1));
}

TEST_F(UICameraTest, TheHitIsTheTopmostNodeThatAcceptsIt) {
    Node* low = AddNamed("low");
    Node* high = AddNamed("high", {}, 1);
    EXPECT_EQ(HitAt({}), "high");
    // The edge is at 50, but a near miss of 4 units counts while the radius search is on. With the
    // flag off the test is exact.
    EXPECT_EQ(HitAt({54, 0}), "high");
    EXPECT_EQ(HitAt({56, 0}), "-");
    EXPECT_EQ(HitAt({5000, 0}), "-");
    {
        const ScopedAssign exact(GlobalConfig::s_bOpenSpeCamreaRay, false);
        EXPECT_EQ(HitAt({54, 0}), "-");
    }

    auto* widget = high->Get<UIWidget>();
    // Rejecting the left half lets the node below take the hit there.
    widget->hitCheck = [](runtime::Vec3 point) { return point.x > 0; };
    EXPECT_EQ(HitAt({-10, 0}) + HitAt({10, 0}), "lowhigh");
    widget->SetAlpha(0);
    // The hit test sees the new alpha only after a frame has run.
    Frames();
    EXPECT_EQ(HitAt({10, 0}), "low");
    // With high transparent and the layer of low masked out, nothing is left to hit.
    eventCamera->evtReceiverMask = ~(1 << low->Layer());
    EXPECT_EQ(HitAt({10, 0}), "-");
}

TEST_F(UICameraTest, ManyNodesOnOneSpotDoNotHideTheOneAboveThem) {
    // The window is added last, behind sixty colliders on the same spot, so a search that kept
    // just the first hits could miss it. Both search modes have to find it.
    for (int i = 0; i < 60; ++i) {
        AddCollider(AddQuad()->GetNode());
    }
    AddNamed("window", {}, 1);
    for (const bool withRadius : {true, false}) {
        const ScopedAssign mode(GlobalConfig::s_bOpenSpeCamreaRay, withRadius);
        EXPECT_EQ(HitAt({}), "window");
    }
}

TEST_F(UICameraTest, ACancelledTouchEndsThePressWithoutAClick) {
    AddNamed("A");
    Touch(Phase::Began, {});
    // Cancelling closes the press and removes the touch record, but sends no Click.
    Touch(Phase::Canceled, {});
    EXPECT_EQ(Take(), "A.Press(True) A.Select(True) A.Press(False) ");
    EXPECT_TRUE(UICamera::activeTouches().empty());
}

TEST_F(UICameraTest, TiesGoToPriorityAndThenToTheNearerCollider) {
    Node* left = AddNamed("left", {-52, 0, 0});
    AddNamed("right", {52, 0, 0});
    // The nodes end at -2 and 2, so a point at -1 is 1 away from left and 3 from right. The
    // priority flag then lets left win at 1 as well, where right is nearer.
    EXPECT_EQ(HitAt({-1, 0}) + HitAt({1, 0}), "leftright");
    left->Get<Collider2DQuick>()->isPriortyCollider = true;
    EXPECT_EQ(HitAt({1, 0}), "left");
}

TEST_F(UICameraTest, EnclosingPanelsClipHits) {
    auto* outer = Add<UIPanel>();
    outer->Setclipping(UIEnum::eClipping::eSoftClip);
    // The region reaches 20 units from its centre. A's own panel does not clip, so the miss at 40,
    // still inside A, comes from the outer panel.
    outer->SetbaseClipRegion({0, 0, 40, 40});
    AddNamed("A", {}, 0, &Add<UIPanel>(&outer->GetNode())->GetNode());
    EXPECT_EQ(HitAt({10, 0}) + HitAt({40, 0}), "A-");
}

TEST_F(UICameraTest, TheDeeperCameraIsAskedFirst) {
    AddNamed("A", {}, 5);
    AddNamed("B")->SetLayer(8);
    UICamera* second = AddEventCamera(camera->depth + 1);
    // This camera sees layer 8 alone. B wins although A has the higher widget depth, because the
    // order of cameras is decided before that of widgets.
    second->cachedCamera()->cullingMask = 1 << 8;
    EXPECT_EQ(UICamera::eventHandler(), second);
    EXPECT_EQ(HitAt({}), "B");
    second->SetEnabled(false);
    EXPECT_EQ(HitAt({}), "A");
}

TEST_F(UICameraTest, APassThroughColliderSharesPressAndClickDownToTheFirstSolidOne) {
    AddNamed("C", {}, 0);
    AddNamed("B", {}, 1);
    AddNamed("A", {}, 2)->Get<Collider2DQuick>()->isThrough = true;
    Touch(Phase::Began, {});
    // A lets the press through to B, and B, being solid, keeps it from C. B is sent a release
    // ahead of the press that it shares.
    EXPECT_EQ(Take(), "B.Press(False) A.Press(True) B.Press(True) A.Select(True) ");
    Touch(Phase::Ended, {});
    EXPECT_EQ(Take(), "A.Press(False) B.Press(False) A.Click B.Click ");
}

TEST_F(UICameraTest, AForcedWidgetIsHoveredThroughOtherNodes) {
    AddNamed("forced")->Get<UIWidget>()->isForceRayHit = true;
    AddNamed("top", {40, 0, 0}, 2);
    AddNamed("middle", {40, 0, 0}, 1);
    // The forced widget ends at 50 and top covers all four points. Each cast within forced repeats
    // Hover(True), while leaving sends a single Hover(False): 81 adds nothing after 80.
    for (const float x : {20.0f, 21.0f, 80.0f, 81.0f}) {
        EXPECT_EQ(HitAt({x, 0}), "top");
    }
    EXPECT_EQ(Take(), "forced.Hover(True) forced.Hover(True) forced.Hover(False) ");
}

TEST_F(UICameraTest, TheMouseHoversScrollsAndShowsTooltips) {
    Node* a = AddNamed("A");
    AddNamed("B", {120, 0, 0});
    EXPECT_EQ(UICamera::currentScheme(), eControlScheme::eTouch);
    MoveMouse({});
    EXPECT_EQ(UICamera::currentScheme(), eControlScheme::eMouse);
    EXPECT_EQ(UICamera::hoveredObject(), a);
    runtime::Input::ReportScroll(-1);
    // Resting for six frames of 0.2 brings up the tooltip, and moving on to B takes it down before
    // the hover changes.
    Frames(6, 0.2);
    Frames();
    MoveMouse({120, 0});
    EXPECT_EQ(Take(), "A.Hover(True) A.Scroll(-0.1) A.Tooltip(True) A.Tooltip(False) A.Hover(False) B.Hover(True) ");

    // The left button is a finger, so it clicks once. The right button goes through the mouse records.
    TypeKey(Key::Mouse0);
    Frames(3);
    EXPECT_EQ(Take(), "B.Press(True) B.Select(True) B.Press(False) B.Click ");
    int32_t clickedWith = 0;
    // The touch id is valid only while the event is delivered, so it is captured inside the
    // handler.
    UICamera::onClick = [&](Node*, int32_t) { clickedWith = UICamera::currentTouchID; };
    TypeKey(Key::Mouse0 + 1);
    EXPECT_EQ(Take(), "B.Press(True) B.Press(False) B.Hover(True) B.Click ");
    EXPECT_EQ(clickedWith, UICamera::kRightButton);
}

TEST_F(UICameraTest, WithoutTouchAShortMouseDragStillClicks) {
    // The left button now goes through the mouse records, where 7 units already start a drag. The
    // move is still short enough to click, so the release sends both DragEnd and Click.
    eventCamera->useTouch = false;
    AddNamed("A");
    MoveMouse({});
    SetKey(Key::Mouse0, true);
    Take();
    MoveMouse({7, 0});
    SetKey(Key::Mouse0, false);
    EXPECT_EQ(Take(),
              "A.DragStart A.DragOver(A) A.Drag(7) A.DragOut(A) A.DragEnd A.Press(False) A.Hover(True) A.Click ");
}

TEST_F(UICameraTest, TheControllerNavigatesAndSubmits) {
    const ScopedAssign visible(runtime::Device::Current().cursorVisible, true);
    const ScopedAssign locked(runtime::Device::Current().cursorLocked, false);
    // Keys go to the controller's current node, which is set directly here instead of by moving a
    // selection.
    UICamera::controller()->current = AddNamed("A", {100, 0, 0});
    int schemeChanges = 0;
    UICamera::RegistOnSchemeChange([&] { ++schemeChanges; });
    SetKey(Key::Left, true);
    // Holding the key repeats the navigation, which gives two events in twenty frames. The number
    // in the text is the key code of Left.
    Frames(20);
    SetKey(Key::Left, false);
    EXPECT_EQ(Take(), "A.Navigate(276) A.Navigate(276) ");
    EXPECT_FALSE(runtime::Device::Current().cursorVisible);
    TypeKey(Key::KeypadEnter);
    EXPECT_EQ(Take(), "A.Press(True) A.Select(True) A.Press(False) A.Click ");
    // Both keys belong to the controller, so the scheme changes once, away from touch.
    EXPECT_EQ(schemeChanges, 1);

    UICamera::ignoreControllerInput = true;
    TypeKey(Key::Joystick0);
    EXPECT_EQ(Take(), "");
}

TEST_F(UICameraTest, SelectingFromCodeBorrowsTheController) {
    Node* a = AddNamed("A");
    // No input is being processed here, so the controller stands in as the current touch while the
    // receiver runs. Both statics must be empty again afterwards.
    After(a, "Select", [&] {
        EXPECT_EQ(UICamera::currentTouch, UICamera::controller());
        EXPECT_EQ(UICamera::current.Get(), eventCamera);
    });
    UICamera::SetselectedObject(a);
    EXPECT_EQ(Take(), "A.Select(True) ");
    EXPECT_FALSE(UICamera::currentTouch || UICamera::current);
    // A node that is no longer active does not count as selected.
    a->SetActive(false);
    EXPECT_EQ(UICamera::selectedObject(), nullptr);
}

TEST_F(UICameraTest, DeliveryNestsElevenDeepAndReachesTheGenericHandler) {
    Node* a = AddNamed("A");
    int depth = 0;
    // Each delivery sends the same event again, so nothing but the nesting limit ends the
    // recursion. The outer call counts as the first of the eleven.
    After(a, "Click", [&] {
        ++depth;
        UICamera::Notify(a, "OnClick");
    });
    UICamera::Notify(a, "OnClick");
    EXPECT_EQ(depth, 11);

    // The generic handler gets the event after the node it was meant for.
    UICamera::SetgenericEventHandler(AddNamed("G", {300, 0, 0}));
    Take();
    UICamera::Notify(a, "OnDragEnd");
    EXPECT_EQ(Take(), "A.DragEnd G.DragEnd ");
}

TEST_F(UICameraTest, AReceiverMayDestroyAnythingOrThrowAtAnyEvent) {
    // Seven actions meet eight events, and each pair gets a fresh UI. The trace gives the event
    // and the index of the action, which identifies a failing pair.
    const std::function<void(Node*)> actions[] = {
        [](Node* node) { runtime::Destroy(node); },
        [](Node* node) { runtime::Destroy(node->Get<UIEventListener>()); },
        [](Node* node) { runtime::Destroy(&node->Root()); },
        [](Node*) { runtime::Destroy(UICamera::first()); },
        [](Node*) { UICamera::RemoveTouch(UICamera::currentTouchID); },
        [](Node*) {
            UICamera::_Raycast({400, 300, 0});
        },
        [](Node*) { throw runtime::ArgumentError("receiver"); },
    };
    for (const auto& action : actions) {
        for (const char* event : {"Hover", "Press", "Select", "Click", "DragStart", "Drag", "DragOut", "Drop"}) {
            SCOPED_TRACE(testing::Message() << event << " " << &action - actions);
            // The action may destroy these nodes, so they are held as references and not as raw
            // pointers.
            const runtime::Ref<Node> ui = root;
            const runtime::Ref<Node> a = AddNamed("A", {}, 1);
            // A forced node below a pass-through one makes single events reach two receivers, so
            // the first can destroy what the second delivery needs.
            AddNamed("B")->Get<UIWidget>()->isForceRayHit = true;
            a->Get<Collider2DQuick>()->isThrough = true;
            UIEventListener::Get(a.Get());
            int calls = 0;
            // Only the first call acts, since the same event can arrive again during the gestures
            // below.
            After(a.Get(), event, [&] { ++calls == 1 ? action(a.Get()) : void(); });

            // The mouse moves bring the hover, the tap the press, selection and click, and the 60
            // units of dragging the rest.
            for (const float x : {0.0f, 1.0f, 2.0f}) {
                MoveMouse({x, 0});
            }
            Tap();
            Touch(Phase::Began, {-30, 0});
            Touch(Phase::Moved, {30, 0});
            Touch(Phase::Ended, {30, 0});
            EXPECT_GT(calls, 0);
            // These statics describe the event in progress, so they have to be reset even when the
            // receiver threw or destroyed the camera.
            EXPECT_FALSE(UICamera::currentTouch || UICamera::current || UICamera::isDragging);

            // A new UI takes input as usual.
            runtime::Destroy(ui.Get());
            // Replaces the fixture's root, because the nodes added next are placed under it.
            root = &WgtTools::CreateUIRoot(false, Node::LayerNamed("UI"))->GetNode();
            Pause();
            Node* next = AddNamed("C");
            Take();
            Tap();
            EXPECT_EQ(Take(), "C.Press(True) C.Select(True) C.Press(False) C.Click ");
            runtime::Destroy(next);
            Pause();
            EXPECT_FALSE(UICamera::isOverUI());
        }
    }
}

TEST_F(UICameraTest, TheNextCameraDoesNotRepeatTheClickThatDestroyedTheFirst) {
    // The lower camera sees the same node. Without a guard it would treat the tap as new once the
    // first camera is gone, and the events would appear twice.
    AddEventCamera(camera->depth - 1);
    After(AddNamed("A"), "Click", [&] { runtime::Destroy(eventCamera); });
    Tap();
    EXPECT_EQ(Take(), "A.Press(True) A.Select(True) A.Press(False) A.Click ");
}

TEST_F(UICameraTest, TheCameraFollowsTheScreenAndItsSafeArea) {
    int resizes = 0;
    UICamera::RegistOnScreenResize([&] { ++resizes; });
    runtime::Screen::SetResolution(1920, 1080, false);
    // The area leaves 96 pixels free on each side of the 1920. The camera takes it as its viewport
    // and clears the change flag, and the resize is reported once although two frames run.
    const ScopedAssign area(GlobalConfig::s_PhoneSafeArea, {96, 0, 1728, 1080});
    const ScopedAssign hasArea(GlobalConfig::s_bHasPhoneSafeArea, true);
    const ScopedAssign changed(GlobalConfig::s_bPhoneSafeAreaChange, true);
    Frames(2);
    EXPECT_EQ(resizes, 1);
    EXPECT_NEAR(UICamera::s_touchFoucsRadius, 0.0093, 1e-4);
    EXPECT_EQ(camera->PixelViewport(), GlobalConfig::s_PhoneSafeArea);
    EXPECT_FALSE(GlobalConfig::s_bPhoneSafeAreaChange);
}

TEST_F(UICameraTest, IdleFramesAndClickDeliveryAllocateNothing) {
    Node* group = WgtTools::AddChildStepLayer(root);
    Node* target = AddTarget({}, 0, group);
    AddCollider(*group);
    int clicks = 0;
    UIEventListener::Get(target)->RegistonClick([&](Node*, int32_t) { ++clicks; });
    // The first ten frames let buffers grow to their working size, so only steady allocations are
    // counted.
    const auto allocationsOfIdleFrames = [] {
        Frames(10);
        const Allocations allocations;
        Frames(10);
        return allocations.Count();
    };
    EXPECT_EQ(allocationsOfIdleFrames(), 0);
    MoveMouse({});
    EXPECT_EQ(allocationsOfIdleFrames(), 0) << "with the mouse resting on two colliders";
    Touch(Phase::Began, {});
    EXPECT_EQ(allocationsOfIdleFrames(), 0) << "with a finger resting";

    // This first delivery stays outside the count for the same reason. The two clicks confirm that
    // the counted one arrived.
    UICamera::Notify(target, "OnClick");
    const Allocations allocations;
    UICamera::Notify(target, "OnClick");
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(clicks, 2);
}

TEST_F(UICameraTest, APressedNodeCountsForFocusAndDrags) {
    Node* target = AddTarget();
    Touch(Phase::Began, {});
    EXPECT_TRUE(UICamera::uiHasFocus() && UICamera::IsPressed(target));
    // A pressed touch counts as a drag before it has moved at all.
    EXPECT_EQ(UICamera::dragCount(), 1);
    Touch(Phase::Ended, {});
    EXPECT_FALSE(UICamera::uiHasFocus() || UICamera::IsPressed(target));
    EXPECT_EQ(UICamera::dragCount(), 0);
}

}  // namespace
