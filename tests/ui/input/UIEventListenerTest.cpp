/*
 * Exercises the callbacks of one listener through taps, messages sent to its node and direct
 * calls. Recorded handlers append their name, the id and a space to one shared string, so a single
 * comparison covers which handlers ran, in what order and with which id. The ids come from tables
 * keyed by the node's id, and a kind without an entry reports 0.
 */
#include "ui/input/UIEventListener.h"

#include "runtime/core/Numbers.h"
#include "tests/support/UIInputFixture.h"

namespace {

using namespace LightQz;
using runtime::Node;

class UIEventListenerTest : public UIInputFixture {
protected:
    /// Returns a handler that records its name and the callback id.
    VoidDelegate Recorder(std::string name) {
        return [this, name](Node*, int32_t id) { calls += name + std::to_string(id) + " "; };
    }

    Node* node = AddTarget();
    UIEventListener* listener = UIEventListener::Get(node);
    std::string calls;
};

TEST_F(UIEventListenerTest, ATapCallsEachKindWithItsOwnCallbackId) {
    StreamDataBehaviour::s_DicBeforeClickID[node->Id()] = luaBridge::CallbackId(1);
    StreamDataBehaviour::s_DicClickID[node->Id()] = luaBridge::CallbackId(2);
    // Kept in a variable because the same delegate is registered twice below. The tap still yields
    // click2 once, and the empty handler adds nothing.
    const VoidDelegate click = Recorder("click");
    listener->RegistonAfterClick(Recorder("after"));
    listener->RegistonClick(click);
    listener->RegistonClick(click);
    listener->RegistonClick({});
    listener->RegistonBeforeClick(Recorder("before"));
    Tap();
    EXPECT_EQ(calls, "before1 click2 after0 ");

    // An empty handler takes the click handler away but leaves those before and after it, so the
    // next click adds "before1 after0 ". After Clear a click adds nothing.
    listener->RemoveonClick({});
    listener->OnClick();
    listener->Clear();
    listener->OnClick();
    EXPECT_EQ(calls, "before1 click2 after0 before1 after0 ");
}

TEST_F(UIEventListenerTest, OnlyDragsPassADisabledCollider) {
    listener->RegistonClick(Recorder("click"));
    listener->RegistonDragOver(Recorder("over"));
    listener->RegistonDragStart(Recorder("start"));
    listener->RegistOnDrag([&](Node*, runtime::Vec2 delta, int32_t) { calls += runtime::ToText(delta.y); });
    // With the collider off, the click and the drag-over are dropped. The drag start still gives
    // "start0 " and the drag adds the y of {1, 2}, hence "start0 2".
    node->Get<Collider2DQuick>()->SetEnabled(false);
    for (const char* event : {"OnClick", "OnDragOver", "OnDragStart"}) {
        node->Send(event);
    }
    node->Send("OnDrag", runtime::Value::Pack(runtime::Vec2{1, 2}));
    EXPECT_EQ(calls, "start0 2");
}

TEST_F(UIEventListenerTest, ADeliveryKeepsItsHandlersAndItsIdWhateverTheyDo) {
    StreamDataBehaviour::s_DicClickID[node->Id()] = luaBridge::CallbackId(7);
    listener->RegistonSubmit(Recorder("nested"));
    // A delivery works with the handlers and the id it had when it began: "added" is not called,
    // and "second" still runs with id 7 after Clear and Destroy.
    listener->RegistonClick([&](Node*, int32_t) {
        listener->OnSubmit();
        listener->RegistonClick(Recorder("added"));
        listener->Clear();
        runtime::Destroy(node);
    });
    listener->RegistonClick(Recorder("second"));
    Tap();
    EXPECT_EQ(calls, "nested0 second7 ");
}

TEST_F(UIEventListenerTest, EventsWithAValuePassItOn) {
    listener->RegistonScroll([&](Node*, float delta, int32_t) { calls += "scroll" + runtime::ToText(delta) + " "; });
    listener->RegistonKey([&](Node*, int32_t key, int32_t) { calls += "key" + std::to_string(key) + " "; });
    listener->RegistonTooltip([&](Node*, bool show, int32_t) { calls += show ? "show " : "hide "; });
    node->Send("OnScroll", 0.5f);
    node->Send("OnKey", 65);
    UICamera::ShowTooltip(node);
    UICamera::HideTooltip();
    EXPECT_EQ(calls, "scroll0.5 key65 show hide ");
}

}  // namespace
