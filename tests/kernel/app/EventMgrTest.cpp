/*
 * Checks the order in which an event reaches listeners and the script hooks, and how the listener
 * list behaves when it changes. Both kinds of receiver write into `heard` through `Say`, so one
 * list shows the whole sequence. Tests that concern listeners alone call the base class's
 * `RaiseEvent`, which does not involve the hooks.
 */
#include "kernel/app/EventMgr.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace ZUroz {
namespace {

using testing::ElementsAre;

class Events : public testing::Test {
protected:
    Events() {
        // The hooks are static and capture this fixture, so the destructor has to clear them
        // before the object is gone.
        EventMgr::EventMgrRaiseEvent = [this](std::string_view name) { Say("lua", name); };
        EventMgr::EventMgrRaiseEventBool = [this](std::string_view name, bool e) { Say("lua", name, e); };
        EventMgr::EventMgrRaiseEventInt = [this](std::string_view name, int32_t e) { Say("lua", name, e); };
    }
    ~Events() override {
        EventMgr::EventMgrRaiseEvent = nullptr;
        EventMgr::EventMgrRaiseEventBool = nullptr;
        EventMgr::EventMgrRaiseEventInt = nullptr;
    }

    void Say(std::string_view who, std::string_view name, const runtime::Value& e = {}) {
        // Empty parts keep their spaces: a listener passes no name and gives "a  7", and a hook
        // without a value gives "lua hit ".
        heard.push_back(std::string(who) + " " + std::string(name) + " " + e.ToText());
    }
    NotifyStandardDelegate Listener(std::string who) {
        return [this, who](const runtime::Value& e) { Say(who, "", e); };
    }

    EventMgr events;
    std::vector<std::string> heard;
};

TEST_F(Events, ReachListenersFirstAndScriptsAfterThem) {
    events.AddEventHandler("hit", Listener("a"));
    events.RaiseEvent("hit", 7);
    events.RaiseEventInt("hit", 8);
    events.RaiseEventBool("hit", true);
    events.RaiseEvent("missed", 9);
    // The plain event hands its value to listeners only, while the script hook gets just the name.
    // Scripts are also told of an event that has no listener.
    EXPECT_THAT(heard, ElementsAre("a  7", "lua hit ", "a  8", "lua hit 8", "a  True", "lua hit True", "lua missed "));
}

TEST_F(Events, KeepOneEntryForEachListenerAndTheNameForGood) {
    const NotifyStandardDelegate a = Listener("a"), b = Listener("b"), c = Listener("c");
    EXPECT_FALSE(events.HasEvent("hit"));
    for (const auto& listener : {a, b, a, c}) {
        events.AddEventHandler("hit", listener);
    }
    events.RemoveEventHandler("hit", b);
    // Removing a listener twice, or from an unknown name, does nothing; in particular it does not
    // register the name "missed".
    events.RemoveEventHandler("hit", b);
    events.RemoveEventHandler("missed", b);
    events.Notifier::RaiseEvent("hit", {});
    events.RemoveAllEventHandler("hit");
    events.Notifier::RaiseEvent("hit", {});
    EXPECT_THAT(heard, ElementsAre("a  ", "c  "));
    EXPECT_TRUE(events.HasEvent("hit"));
    EXPECT_FALSE(events.HasEvent("missed"));
}

TEST_F(Events, ListenersMayComeAndGoDuringARaise) {
    NotifyStandardDelegate self;
    // The 50 characters are too long for a string's usual inline buffer, so reading `who` after
    // the removal shows that the running callback is kept alive.
    self = [&, who = std::string(50, 's')](const runtime::Value&) {
        events.RemoveEventHandler("hit", self);
        for (int i = 0; i < 20; ++i) {
            events.AddEventHandler("hit", Listener("late"));
        }
        Say(who.substr(0, 1), "");
    };
    events.AddEventHandler("hit", self);
    events.AddEventHandler("hit", Listener("shifted"));  // takes the removed listener's index, so it is skipped
    events.Notifier::RaiseEvent("hit", {});
    // One call comes from `self` and twenty from the listeners it added, which are reached in the
    // same raise.
    EXPECT_EQ(heard.size(), 21u);
    EXPECT_EQ(heard[1], "late  ");
}

TEST_F(Events, AFailingListenerStopsTheEvent) {
    events.AddEventHandler("hit", [](const runtime::Value&) { throw runtime::ArgumentError("broken"); });
    events.AddEventHandler("hit", Listener("a"));
    EXPECT_THROW(events.RaiseEvent("hit", {}), runtime::ArgumentError);
    // The exception passes through to the caller, and neither the second listener nor the script
    // hook is called.
    EXPECT_TRUE(heard.empty());
}

}  // namespace
}  // namespace ZUroz
